/**
 * The karaoke studio's sound: a track's four stems side by side, or its file with the centre cancelled. It has an audio
 * context of its own, so the player's equalizer and everything that moves with the player's music stay out of it.
 */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { API_BASE, route } from '../../core/request';
import { authToken } from '../../core/session';
import { openAudioContext } from '../sound/lasting-context';

/** In the order of the mixer's strips. */
export const stemParts = ['vocals', 'drums', 'bass', 'other'] as const;
export type StemPart = (typeof stemParts)[number];
export type Levels = Record<StemPart, number>;

interface Stem {
  audio: HTMLAudioElement;
  gain: GainNode;
  analyser: AnalyserNode;
}

interface StemsSound {
  mode: 'stems';
  output: GainNode;
  /** The track's position is that of "other", which the three others follow. */
  leader: HTMLAudioElement;
  stems: Record<StemPart, Stem>;
}

interface SimpleSound {
  mode: 'simple';
  output: GainNode;
  leader: HTMLAudioElement;
  /** The unchanged track, and the one without its centre. */
  dry: GainNode;
  wet: GainNode;
  analyser: AnalyserNode;
}

export interface KaraokeEngine {
  /** Made by the first sound, then kept. It rests while there is none. */
  context: AudioContext | null;
  sound: StemsSound | SimpleSound | null;
  /** From 0.75 to 1.25. */
  rate: number;
  /** From 0 to 1.5; 1 leaves a part as it is. */
  levels: Levels;
  muted: Set<StemPart>;
  solo: StemPart | null;
  onEnded: () => void;
}

export const engine: KaraokeEngine = {
  context: null,
  sound: null,
  rate: 1,
  levels: { vocals: 0, drums: 1, bass: 1, other: 1 },
  muted: new Set(),
  solo: null,
  onEnded() {},
};

const READY_LIMIT = 20_000;
const SYNC_PACE = 250;
/** In seconds: stems closer together are left alone, and one that is further off jumps instead of catching up. */
const TOLERATED_DRIFT = 0.015;
const LARGEST_DRIFT = 0.25;
const CORRECTION = 0.03;
const GAIN_TIME = 0.03;
/** Below this pitch a voice has nothing, and bass and bass drum sit in the centre with it. */
const KEPT_BASS = 170;

let syncing: Poll | undefined;
/** Whether what loads is to play when it is there. */
let playsWhenReady = false;

const elementsOf = (sound: KaraokeEngine['sound']): HTMLAudioElement[] =>
  sound?.mode === 'stems' ? stemParts.map((part) => sound.stems[part].audio) : sound ? [sound.leader] : [];

const createAnalyser = (context: AudioContext) => new AnalyserNode(context, { fftSize: 256 });

function createAudio(path: string): HTMLAudioElement {
  const audio = new Audio();
  audio.crossOrigin = 'anonymous';
  audio.preload = 'auto';
  audio.preservesPitch = true;
  audio.src = API_BASE + path;
  return audio;
}

function openOutput(): { context: AudioContext; output: GainNode } {
  stopEngine();
  engine.context ??= openAudioContext(isPlaying);
  const { context } = engine;
  void context.resume();
  const output = new GainNode(context, { gain: state.audioEl.volume });
  output.connect(context.destination);
  return { context, output };
}

function waitReady(elements: readonly HTMLAudioElement[]): Promise<unknown> {
  const ready = elements.map(
    (audio) =>
      new Promise<void>((resolve, reject) => {
        if (audio.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA) resolve();
        audio.addEventListener('canplay', () => resolve(), { once: true });
        audio.addEventListener('error', () => reject(new Error(audio.error?.message)), { once: true });
      }),
  );
  const late = new Promise((_, reject) => {
    setTimeout(() => reject(new Error('The sound did not load in time')), READY_LIMIT);
  });
  return Promise.race([Promise.all(ready), late]);
}

/**
 * Plays the sound once it has loaded, unless another one, or silence, has taken its place by then. One that fails stays,
 * and tells where and whether the user would hear it by now.
 */
async function begin(sound: StemsSound | SimpleSound, start: number, play: boolean): Promise<void> {
  engine.sound = sound;
  playsWhenReady = play;
  applyGains();
  // Before anything has loaded, this has the loading begin there.
  seek(start);
  try {
    await waitReady(elementsOf(sound));
  } catch (failure) {
    if (engine.sound !== sound) return;
    throw failure;
  }
  if (engine.sound !== sound) return;
  sound.leader.addEventListener('ended', () => {
    if (engine.sound === sound) engine.onEnded();
  });
  setRate(engine.rate);
  if (sound.mode === 'stems') syncing = startPoll(syncStems, { every: SYNC_PACE });
  if (playsWhenReady) playAll();
  playsWhenReady = false;
}

/** Fails when a stem doesn't load. */
export function startStems(track: TrackName, start: number, play: boolean): Promise<void> {
  const { context, output } = openOutput();
  const createStem = (part: StemPart): Stem => {
    const audio = createAudio(route`/api/stems/file?track=${track}&part=${part}&token=${authToken()}`);
    const gain = new GainNode(context);
    const analyser = createAnalyser(context);
    context.createMediaElementSource(audio).connect(gain).connect(analyser).connect(output);
    return { audio, gain, analyser };
  };
  const stems = {
    vocals: createStem('vocals'),
    drums: createStem('drums'),
    bass: createStem('bass'),
    other: createStem('other'),
  };
  return begin({ mode: 'stems', output, leader: stems.other.audio, stems }, start, play);
}

/** Left minus right cancels whatever sits in the middle, as voices do; the bass is put back. */
export function startSimple(track: TrackName, start: number, play: boolean): Promise<void> {
  const { context, output } = openOutput();
  const leader = createAudio(route`/api/library/file/${track}?token=${authToken()}`);
  const source = context.createMediaElementSource(leader);
  const dry = new GainNode(context);
  const wet = new GainNode(context);
  const analyser = createAnalyser(context);
  analyser.connect(output);
  source.connect(dry).connect(analyser);

  const channels = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  const side = new GainNode(context);
  source.connect(channels);
  channels.connect(new GainNode(context, { gain: 1 }), 0).connect(side);
  channels.connect(new GainNode(context, { gain: -1 }), 1).connect(side);
  side.connect(wet);
  source.connect(new BiquadFilterNode(context, { type: 'lowpass', frequency: KEPT_BASS })).connect(wet);
  wet.connect(analyser);
  return begin({ mode: 'simple', output, leader, dry, wet, analyser }, start, play);
}

export function stopEngine(): void {
  syncing?.stop();
  const { sound } = engine;
  engine.sound = null;
  playsWhenReady = false;
  sound?.output.disconnect();
  // While it runs, and also once it is closed, it keeps all nodes that it ever had.
  void engine.context?.suspend();
  for (const audio of elementsOf(sound)) {
    audio.pause();
    audio.removeAttribute('src');
    // Lets go of the stream.
    audio.load();
  }
}

/** Keeps the stems together by playing a little faster or slower, which nobody hears. */
function syncStems(): void {
  const { sound, rate } = engine;
  if (sound?.mode !== 'stems') return;
  const { leader } = sound;
  const elements = elementsOf(sound);
  const times = elements.map(({ currentTime }) => currentTime);
  const areApart = Math.max(...times) - Math.min(...times) > TOLERATED_DRIFT;
  for (const audio of elements) {
    if (audio === leader) continue;
    if (leader.paused) {
      audio.pause();
      continue;
    }
    if (audio.paused && !leader.ended) void audio.play().catch(() => {});
    const drift = audio.currentTime - leader.currentTime;
    if (Math.abs(drift) > LARGEST_DRIFT) {
      audio.currentTime = leader.currentTime;
      audio.playbackRate = rate;
      continue;
    }
    // Two stems on either side of the leader are apart by the sum of their drifts.
    const corrects = areApart && Math.abs(drift) > TOLERATED_DRIFT / 2;
    audio.playbackRate = corrects ? rate * (1 - Math.sign(drift) * CORRECTION) : rate;
  }
}

/** Brings the levels, mutes and the solo to the ear. */
export function applyGains(): void {
  const { context, sound, levels, muted, solo } = engine;
  if (!context || !sound) return;
  const move = ({ gain }: GainNode, target: number) =>
    gain.setTargetAtTime(target, context.currentTime, GAIN_TIME);
  if (sound.mode === 'stems') {
    for (const part of stemParts) {
      const silent = muted.has(part) || (solo !== null && solo !== part);
      move(sound.stems[part].gain, silent ? 0 : levels[part]);
    }
  } else {
    const voice = levels.vocals >= 0.99 ? 1 : levels.vocals;
    move(sound.dry, voice);
    move(sound.wet, (1 - voice) * 0.95);
  }
}

export const position = (): number => engine.sound?.leader.currentTime ?? 0;
export const duration = (): number => engine.sound?.leader.duration || 0;
/** Also while what is to play still loads. */
export const isPlaying = (): boolean => playsWhenReady || engine.sound?.leader.paused === false;

export const isLoading = (): boolean =>
  elementsOf(engine.sound).some(({ readyState }) => readyState < HTMLMediaElement.HAVE_FUTURE_DATA);

const samples = new Uint8Array(128);

/** The loudest moment that an analyser has just heard, from 0 to 1. */
export function peakOf(analyser: AnalyserNode): number {
  analyser.getByteTimeDomainData(samples);
  return samples.reduce((most, sample) => Math.max(most, Math.abs(sample - 128)), 0) / 128;
}

export function loudness(): number {
  const { sound } = engine;
  if (!sound) return 0;
  if (sound.mode === 'simple') return peakOf(sound.analyser);
  return Math.min(
    1,
    stemParts.reduce((sum, part) => sum + peakOf(sound.stems[part].analyser), 0),
  );
}

export function playAll(): void {
  void engine.context?.resume();
  const elements = elementsOf(engine.sound);
  const start = position();
  for (const audio of elements) {
    // Each jump takes its own time, so stems that are together already would part by it.
    if (Math.abs(audio.currentTime - start) > TOLERATED_DRIFT / 2) audio.currentTime = start;
  }
  for (const audio of elements) void audio.play().catch(() => {});
}

export function pause(): void {
  playsWhenReady = false;
  for (const audio of elementsOf(engine.sound)) audio.pause();
}

export function seek(seconds: number): void {
  for (const audio of elementsOf(engine.sound)) audio.currentTime = seconds;
}

export function setRate(rate: number): void {
  engine.rate = rate;
  for (const audio of elementsOf(engine.sound)) audio.playbackRate = rate;
}
