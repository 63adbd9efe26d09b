/**
 * One transition. The ghost player is laid on the player's own element and takes its place, unheard; then the player
 * goes on to the next song, which is brought in step while it is silent, and both follow the mix's curves. Where the
 * next song comes late, the old one plays on until it is there.
 */
import type { TrackName } from '../../../shared/records';
import { wait } from '../../../shared/wait';
import { page, state } from '../../core/page';
import { ensureAudioGraph } from '../../player/sound/audio-chain';
import { audioTime, follow } from './gain-curves';
import { createGhost, type EchoSettings, type GhostPlayer, startOnClock } from './ghost-player';
import { bringInStep, LEAST_STRETCH, once, SLOWEST } from './in-step';
import { noteMix } from './last-mix';
import { levelBeside, levelTarget, resetMainChain, setLevel } from './loudness';
import { isCut, type MixShape, newCurves, oldCurves } from './mix-curves';
import type { SmartPlan } from './plan-mix';
import { soundAhead } from './same-sound';
import { brake, holdTempo, startGlide } from './tempo-change';
import { settings } from './transition-settings';
import { dropPlan, engine, ownStep } from './transition-state';
import { repeatsBars, songToMix } from './what-follows';

/** Seconds of the old song before the mix: for the ghost player to get ready, and then for the next song. */
export const PREPARATION = 4;
const HAND_OVER = 2;
/** Longer than this after its time, the ghost player no longer comes. */
const LATEST_GHOST = 2;
/** Seconds that the next song needs to get in step. */
const GETTING_IN_STEP = 0.7;
const LAYING_ON = 0.5;
const SWAP = 0.03;
/** In seconds: how far the ghost player runs ahead, so that a delay can lay its sound exactly on the player's. */
const AHEAD = 0.005;
/** Its sound is further ahead than its position: by some milliseconds more with each change of its rate. */
const FARTHEST_AHEAD = 0.04;
/** In seconds: beats that lie further apart are heard as two. */
const SAME_BEAT = 0.002;
const OUT_OF_STEP = 0.012;
const LOST = 0.06;
/**
 * In seconds, as measured: how long before its position says so a song is heard that is stretched to a slower or faster
 * tempo. The old one has come to its tempo little by little, and lies elsewhere than the new one.
 */
const HEARD_EARLY = {
  old: { slower: 0.036, faster: -0.014 },
  new: { slower: 0.026, faster: 0.016 },
};
function heardEarly(song: keyof typeof HEARD_EARLY, rate: number): number {
  if (Math.abs(rate - 1) < LEAST_STRETCH) return 0;
  return HEARD_EARLY[song][rate < 1 ? 'slower' : 'faster'];
}
/** At a rate of exactly 1, an element would click when its pitch begins to change. */
const BENDABLE = 1.000001;
const FIRST_BEAT_CHECK = 0.45;
const BEAT_CHECK_PACE = 1.75;

/** Where a mix lies in the old song, and where the new one stands at some time of the old one. */
interface Course {
  start: number;
  end: number;
  meets: { old: number; new: number };
}

interface Transition {
  ghost: GhostPlayer;
  plan: SmartPlan | null;
  from: TrackName;
  to: TrackName;
  /** As planned, in seconds of the old song. */
  start: number;
  length: number;
}

/** A plain crossfade ends with the file. */
export const plainLength = () => (settings.mode === 'crossfade' ? settings.seconds : 6);

export async function startTransition(plan: SmartPlan | null): Promise<void> {
  const { audioEl, currentTrackName: from } = state;
  const to = songToMix();
  if (!from || to === undefined || !audioEl.currentSrc) return;
  engine.trackFor = from;
  ensureAudioGraph();
  // Without a chain nothing could be mixed: the songs follow one another.
  if (!state.audioCtx) return;
  holdTempo();
  engine.active = true;
  const ghost = createGhost(echoFor(plan));
  engine.ghost = ghost;
  const length = plan?.L ?? plainLength();
  const start = plan?.start ?? audioEl.duration - length;
  const transition = { ghost, plan, from, to, start, length };

  ghost.audio.addEventListener('ended', () => endWithoutNext(ghost), { signal: ghost.signal });
  if (!(await layGhostOn(transition))) return;
  await untilHandOver(transition);
  if (ghost.signal.aborted) return;
  // The user may want something else by now.
  if (songToMix() !== to || repeatsBars()) {
    killGhost();
    engine.trackFor = null;
    return;
  }
  await takeItsPlace(ghost);
  if (ghost.signal.aborted) return;
  await goOn(transition);
  if (!ghost.signal.aborted) await mix(withSongThatCame(transition));
}

function echoFor(plan: SmartPlan | null): EchoSettings | undefined {
  if (!plan?.fx || plan.kind === 'fade') return undefined;
  const beats = plan.kind === 'build' ? 0.25 : plan.kind === 'echo' || plan.kind === 'cut' ? 0.75 : 0.5;
  return { delay: Math.min(1.5, (plan.beatO || 0.5) * beats), feedback: plan.kind === 'build' ? 0.72 : 0.48 };
}

/** False when it doesn't come in time: the old song plays to its end then. */
async function layGhostOn({ ghost: { audio, signal, later }, plan, start }: Transition): Promise<boolean> {
  const { audioEl } = state;
  let plays = false;
  const timeLeft = Math.max(0, start - HAND_OVER - audioEl.currentTime);
  later(timeLeft + LATEST_GHOST, () => {
    if (!plays) killGhost();
  });
  if (audio.readyState === 0) await once(audio, 'loadedmetadata', signal);
  if (signal.aborted) return false;
  audio.currentTime = audioEl.currentTime + 0.03;
  // One that is refused is given up with its time.
  await audio.play().catch(() => once(audio, 'playing', signal));
  plays = true;
  await wait(100);
  await layOn({ audio, signal }, plan);
  return !signal.aborted;
}

function layOn(
  { audio, signal }: Pick<GhostPlayer, 'audio' | 'signal'>,
  plan: SmartPlan | null,
): Promise<void> {
  const { audioEl } = state;
  const aheadBy = () => audio.currentTime - audioEl.currentTime - AHEAD;
  const bends = plan?.kind === 'brake';
  const rate = audioEl.playbackRate * (bends ? BENDABLE : 1);
  return bringInStep(audio, aheadBy, { rate, close: SAME_BEAT, silent: true, bends, signal });
}

async function untilHandOver({ ghost, plan, start }: Transition): Promise<void> {
  const { audioEl } = state;
  const timeLeft = () => start - HAND_OVER - LAYING_ON - audioEl.currentTime;
  while (timeLeft() > 0 && !ghost.signal.aborted) await wait(Math.min(250, timeLeft() * 1000));
  // Either may have waited for its file meanwhile.
  await layOn(ghost, plan);
  const { chain } = ghost;
  if (!chain || !state.mainMixFilter || ghost.signal.aborted) return;
  chain.delay.delayTime.value =
    (await soundAhead(chain.lowPass, state.mainMixFilter, FARTHEST_AHEAD)) ?? AHEAD;
  // The delay moves there within some samples.
  await wait(100);
}

/** The same sound from another place. */
async function takeItsPlace(ghost: GhostPlayer): Promise<void> {
  const level = state.mainFadeGain?.gain.value ?? 1;
  const now = audioTime() + 0.01;
  follow(ghost.chain?.gain.gain, now, [
    [0, 0],
    [SWAP, level, 'evenly'],
  ]);
  follow(state.mainFadeGain?.gain, now, [
    [0, level],
    [SWAP, 0, 'evenly'],
  ]);
  ghost.sounds = true;
  await wait(SWAP * 1000 + 30);
}

/** Completes when the next song runs, still silent. */
async function goOn({ ghost, plan, from, to }: Transition): Promise<void> {
  engine.fadedTracks.add(from);
  engine.expectIncoming = true;
  engine.heardAt = Number.POSITIVE_INFINITY;
  const runs = once(state.audioEl, 'playing', ghost.signal);
  // It needn't sound first where it isn't to begin.
  const entry = plan?.inOffset ?? 0;
  once(state.audioEl, 'loadedmetadata', ghost.signal).then(() => {
    const isPlanned = state.currentTrackName === to && !ghost.signal.aborted;
    if (isPlanned && entry > HAND_OVER) seek(entry - 0.5);
  });
  ownStep(() => page.playNextInQueue()).catch(() => {});
  engine.active = false;
  engine.trackFor = engine.rampFor = null;
  dropPlan();
  // Of two copies of a song, the player reports one play.
  if (from === to) engine.fadedTracks.delete(from);
  await runs;
}

/** The planned song may be gone. The one that came instead fades in plainly, until the old one was to end. */
function withSongThatCame(transition: Transition): Transition {
  const { currentTrackName: to } = state;
  if (to === null || to === transition.to) return transition;
  const length = plainLength();
  return { ...transition, plan: null, to, start: transition.start + transition.length - length, length };
}

async function mix(transition: Transition): Promise<void> {
  const { ghost, plan, from, to } = transition;
  const { audio, signal, chain } = ghost;
  const { audioEl } = state;
  const rateOut = audio.playbackRate;
  const rateIn = plan?.beatmatch ? plan.rateIn : 1;
  const clockStart = await startOnClock(audio);
  if (signal.aborted) return;

  const course = courseOf(transition);
  if (course.end - course.start < 0.3) {
    endWithoutNext(ghost);
    return;
  }
  const clockOf = (oldTime: number) => clockStart + oldTime / rateOut;
  const [start, end] = [clockOf(course.start), clockOf(course.end)];
  const kind = plan?.kind ?? 'plain';
  const level = levelTarget();
  const shape: MixShape = {
    kind,
    length: end - start,
    mashup: Boolean(plan?.mashBars),
    swap: plan?.swap ?? 0.5,
    beat: Math.min(0.25, plan?.beatO || 0.5),
    fx: plan?.fx ?? false,
    out: chain?.gain.gain.value ?? 1,
    in: levelBeside(chain?.gain.gain.value ?? level, from, to),
  };
  const old = oldCurves(shape);
  follow(chain?.gain.gain, start, old.gain);
  if (old.highPass) follow(chain?.highPass.frequency, start, old.highPass);
  if (old.lowPass) follow(chain?.lowPass.frequency, start, old.lowPass);
  if (old.echo) follow(chain?.echo?.gain, start, old.echo);
  const next = newCurves(shape);
  follow(state.mainFadeGain?.gain, start, next.gain);
  if (next.filter) follow(state.mainMixFilter?.frequency, start, next.filter);
  setLevel(to, shape.in);
  engine.heardAt = isCut(kind) ? end : start;

  const left = end - audioTime();
  noteMix(from, to, plan, left);
  document.body.classList.add('kav-mixing');
  ghost.later(left, () => document.body.classList.remove('kav-mixing'));
  if (kind === 'brake') ghost.later(start - audioTime(), () => brake(ghost, shape.length));
  ghost.later(left + 0.3, () => startGlide(rateIn, kind === 'bridge' ? 0.001 : 0.0015));
  const tail = plan && kind !== 'fade' ? 3.2 : 0.6;
  ghost.later(left + tail, () => killGhost());

  const early = heardEarly('new', rateIn) - heardEarly('old', rateOut);
  // A brake slows the old song's own clock.
  const oldTime = () => (kind === 'brake' ? (audioTime() - clockStart) * rateOut : audio.currentTime);
  const place = () => course.meets.new + ((oldTime() - course.meets.old) * rateIn) / rateOut;
  const aheadBy = () => audioEl.currentTime + early - place();
  const inStep = plan?.beatmatch ?? false;
  await enter(aheadBy, { rate: rateIn, inStep, signal });
  const during = AbortSignal.any([signal, AbortSignal.timeout(1000 * Math.max(0, end - audioTime()))]);
  if (inStep) keepInStep(ghost, aheadBy, { rate: rateIn, signal: during });
}

function courseOf({ ghost: { audio }, plan, start, length }: Transition): Course {
  const { duration } = audio;
  const soonest = audio.currentTime + GETTING_IN_STEP * audio.playbackRate;
  const newSong = plan?.inOffset ?? 0;
  if (plan && isCut(plan.kind)) {
    let end = start + length;
    // What comes late is cut in on a later bar's first beat.
    while (end < soonest) end += 4 * plan.beatO || 1;
    end = Math.min(end, duration - 0.1);
    const meets = { old: end, new: onBeat(newSong, plan) };
    return { start: Math.max(audio.currentTime, end - length), end, meets };
  }
  const from = Math.max(start, soonest);
  // A short song is heard by itself, too.
  const longest = (state.audioEl.duration - newSong) / 2 || length;
  if (plan?.beatmatch && start + length - from > 4 * plan.beatO) {
    const end = Math.min(start + length, duration, from + longest);
    return { start: from, end, meets: { old: start, new: inBars(start, newSong, plan) } };
  }
  return {
    start: from,
    end: Math.min(from + length, duration, from + longest),
    meets: { old: from, new: newSong },
  };
}

/** The nearest beat: the old song's last one is followed by none that comes too early or late. */
function onBeat(time: number, { beatI, inc }: SmartPlan): number {
  if (!inc.bpm || !beatI) return time;
  const beat = inc.beatOffset + Math.round((time - inc.beatOffset) / beatI) * beatI;
  return beat < 0 ? beat + beatI : beat;
}

/** The time of the new song near the given one at which its bar is as far as the old one's. */
function inBars(old: number, time: number, { beatO, beatI, o, inc }: SmartPlan): number {
  const bars = (old - o.beatOffset) / (4 * beatO) - (time - inc.beatOffset) / (4 * beatI);
  return time + (bars - Math.round(bars)) * 4 * beatI;
}

/** The place that the engine itself has sent the player's element to. */
let ownSeek = Number.NaN;

/** Whether a jump in the song is the engine's, and not the user's; ask once for each. */
export function wasOwnSeek(): boolean {
  const isOwn = Math.abs(state.audioEl.currentTime - ownSeek) < 0.05;
  ownSeek = Number.NaN;
  return isOwn;
}

function seek(time: number): void {
  ownSeek = time;
  state.audioEl.currentTime = time;
}

/** Brings the new song to its place before it is heard. */
async function enter(
  aheadBy: () => number,
  { rate, inStep, signal }: { rate: number; inStep: boolean; signal: AbortSignal },
): Promise<void> {
  const { audioEl } = state;
  const place = () => audioEl.currentTime - aheadBy();
  if (place() < 0) {
    // It is not to begin yet, and waits at its beginning, all but standing still.
    audioEl.preservesPitch = false;
    audioEl.playbackRate = SLOWEST;
    while (place() < -0.15 && !signal.aborted) await wait(Math.min(250, (-place() - 0.14) * 1000));
    if (signal.aborted) return;
    seek(0);
    await once(audioEl, 'seeked', signal);
    await wait((1000 * aheadBy()) / (rate - SLOWEST));
    if (signal.aborted) return;
    audioEl.playbackRate = rate;
    audioEl.preservesPitch = true;
    // It may be heard by now, and changes its rate only where beats have to meet.
    if (!inStep) return;
    await wait(60);
    await bringInStep(audioEl, aheadBy, { rate, close: SAME_BEAT, silent: true, signal });
    return;
  }
  if (Math.abs(aheadBy()) > 0.1) {
    seek(place() + 0.03);
    await once(audioEl, 'seeked', signal);
    await wait(60);
  }
  await bringInStep(audioEl, aheadBy, { rate, close: SAME_BEAT, silent: true, signal });
  if (!signal.aborted) audioEl.playbackRate = rate;
}

function keepInStep(
  { later, audio }: GhostPlayer,
  aheadBy: () => number,
  { rate, signal }: { rate: number; signal: AbortSignal },
): void {
  const check = async () => {
    if (audio.paused || signal.aborted) return;
    // A busy computer may have let it slip so far that running after it would take half the mix.
    if (Math.abs(aheadBy()) > LOST) {
      seek(Math.max(0, state.audioEl.currentTime - aheadBy() + 0.03));
      await once(state.audioEl, 'seeked', signal);
      await wait(60);
    }
    if (Math.abs(aheadBy()) > OUT_OF_STEP) {
      await bringInStep(state.audioEl, aheadBy, { rate, close: SAME_BEAT, silent: false, signal });
    }
    later(BEAT_CHECK_PACE, check);
  };
  later(FIRST_BEAT_CHECK, check);
}

/** The old song is over, and the next one isn't there: it starts by itself when it comes. */
function endWithoutNext(ghost: GhostPlayer): void {
  if (engine.ghost !== ghost || Number.isFinite(engine.heardAt ?? 0)) return;
  killGhost();
  resetMainChain();
}

/** Releases the ghost player: within a moment when the user has cut it short, else at once. */
export function killGhost(quickly = false): void {
  const { ghost } = engine;
  engine.ghost = null;
  engine.active = false;
  engine.expectIncoming = false;
  engine.heardAt = null;
  document.body.classList.remove('kav-mixing');
  ghost?.release(quickly);
  if (quickly && ghost?.sounds) window.dispatchEvent(new Event('kavoron-mix-cancel'));
}
