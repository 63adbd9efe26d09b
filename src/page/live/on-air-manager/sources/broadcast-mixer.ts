/**
 * The broadcast's sound: the player's music as it leaves the limiter, the microphone, the PC's sound and an audio input,
 * each with a level of its own, meet before a limiter that keeps the sum from clipping.
 */
import { state } from '../../../core/page';
import { ensureAudioGraph } from '../../../player/sound/audio-chain';
import { holdChain } from '../../../player/sound/chain-rest';
import { openAudioContext } from '../../../player/sound/lasting-context';
import { cfg } from '../manager-settings';
import { type CapturedKind, manager, screenLoopback } from '../manager-state';

export const CHANNELS = ['music', 'mic', 'scr', 'line'] as const;
export type Channel = (typeof CHANNELS)[number];
/** What is measured: each channel behind its level, and the sum before and behind the limiter. */
type Measured = Channel | 'pre' | 'master';
type SourceNode = 'srcMic' | 'srcScr' | 'srcPc' | 'srcLine';

export interface Mixer
  extends Record<`${Channel}Gain`, GainNode>,
    Record<SourceNode, MediaStreamAudioSourceNode | null> {
  ctx: AudioContext;
  /** Its stream's track is what the audience hears. */
  dest: MediaStreamAudioDestinationNode;
  sum: GainNode;
  limiter: DynamicsCompressorNode;
  an: Record<Measured, AnalyserNode>;
  /** Whether the player's music is connected. */
  music: boolean;
}

declare module '../manager-state' {
  interface ManagerState {
    /** Missing until it is needed for the first time. */
    mix?: Mixer;
  }
}

/** Where the sound of a capture goes. The shared screen's and the PC's own share a level. */
const WAYS = {
  mic: ['srcMic', 'micGain'],
  screen: ['srcScr', 'scrGain'],
  pc: ['srcPc', 'scrGain'],
  line: ['srcLine', 'lineGain'],
} as const;
type SoundKind = keyof typeof WAYS;
const SOUND_KINDS = Object.keys(WAYS) as SoundKind[];
export const hasSound = (kind: CapturedKind): kind is SoundKind => kind in WAYS;

export function isChannelOn(channel: Channel): boolean {
  if (channel === 'music') return cfg.musicOn && !screenLoopback();
  return channel === 'scr' ? screenLoopback() : manager[channel] !== null;
}

/** Only the music is muted while it is off: the other channels are silent then by themselves. */
const levelOf = (channel: Channel): number =>
  channel === 'music' && !isChannelOn(channel) ? 0 : cfg[`${channel}Vol`];

/** The limiter raises everything by 0.57 decibels, as browsers do for these settings; songs shall pass unchanged. */
const UNRAISED = 10 ** (-0.57 / 20);

/** How fast a level follows, in seconds, so that no change clicks. */
const GLIDE = 0.05;

export function applyMix(): void {
  const { mix } = manager;
  if (!mix) return;
  for (const channel of CHANNELS) {
    mix[`${channel}Gain`].gain.setTargetAtTime(levelOf(channel), mix.ctx.currentTime, GLIDE);
  }
}

/**
 * The mixer, which is made at the first call. One that had to do without the player's music is made anew as soon as
 * there is some, but not under a running broadcast.
 */
export function setupMix(): Mixer {
  try {
    ensureAudioGraph();
  } catch (failure) {
    console.warn('[Kavoron]', failure);
  }
  const former = manager.mix;
  if (former && (former.music || !state.masterLimiter || manager.sid !== null)) return former;
  const mix = buildMix(state.audioCtx ?? former?.ctx ?? openAudioContext(() => true));
  manager.mix = mix;
  for (const kind of SOUND_KINDS) connectCapture(mix, kind);
  if (former) {
    for (const kind of SOUND_KINDS) former[WAYS[kind][0]]?.disconnect();
    if (former.ctx !== mix.ctx) void former.ctx.close();
  }
  return mix;
}

function buildMix(ctx: AudioContext): Mixer {
  const channel = (name: Channel) => new GainNode(ctx, { gain: levelOf(name) });
  const analyser = () => new AnalyserNode(ctx, { fftSize: 1024, smoothingTimeConstant: 0 });
  const mix: Mixer = {
    ctx,
    dest: new MediaStreamAudioDestinationNode(ctx),
    musicGain: channel('music'),
    micGain: channel('mic'),
    scrGain: channel('scr'),
    lineGain: channel('line'),
    sum: new GainNode(ctx),
    limiter: new DynamicsCompressorNode(ctx, {
      threshold: -1,
      knee: 0,
      ratio: 20,
      attack: 0.001,
      release: 0.08,
    }),
    an: {
      music: analyser(),
      mic: analyser(),
      scr: analyser(),
      line: analyser(),
      pre: analyser(),
      master: analyser(),
    },
    srcMic: null,
    srcScr: null,
    srcPc: null,
    srcLine: null,
    music: false,
  };
  const output = new GainNode(ctx, { gain: UNRAISED });
  mix.sum.connect(mix.limiter).connect(output).connect(mix.dest);
  for (const name of CHANNELS) {
    mix[`${name}Gain`].connect(mix.sum);
    mix[`${name}Gain`].connect(mix.an[name]);
  }
  mix.sum.connect(mix.an.pre);
  output.connect(mix.an.master);
  if (state.masterLimiter && state.audioCtx === ctx) {
    state.masterLimiter.connect(mix.musicGain);
    mix.music = true;
  }
  if (ctx !== state.audioCtx) void ctx.resume();
  return mix;
}

/** Gives the chain's rest back; undefined while no captured sound runs. */
let release: (() => void) | undefined;

function holdWhileCapturing(mix: Mixer): void {
  if (SOUND_KINDS.some((kind) => mix[WAYS[kind][0]])) release ??= holdChain();
  else {
    release?.();
    release = undefined;
  }
}

/** Lets a running capture be heard, if it has a sound. */
export const joinMix = (kind: SoundKind): void => connectCapture(setupMix(), kind);

function connectCapture(mix: Mixer, kind: SoundKind): void {
  const stream = manager[kind];
  const [node, channel] = WAYS[kind];
  if (!stream?.getAudioTracks().length || mix[node]) return;
  mix[node] = new MediaStreamAudioSourceNode(mix.ctx, { mediaStream: stream });
  mix[node].connect(mix[channel]);
  holdWhileCapturing(mix);
}

export function leaveMix(kind: SoundKind): void {
  const { mix } = manager;
  if (!mix) return;
  const [node] = WAYS[kind];
  mix[node]?.disconnect();
  mix[node] = null;
  holdWhileCapturing(mix);
}
