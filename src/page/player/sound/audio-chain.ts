/**
 * The chain through which this window's music sounds: source → fade → mix filter → preamp → equalizer → limiter, with
 * an analyser beside the limiter. It is built when something first needs it and stays for the page's life. Other
 * elements join it at the preamp.
 */
import { assign } from '../../../shared/assign';
import { provide, state } from '../../core/page';
import { holdWhilePlaying, isHeld, wakeChain } from './chain-rest';
import { restoreEqualizer } from './equalizer-state';
import { openAudioContext } from './lasting-context';

declare module '../../core/page' {
  interface PageState {
    /** Plays the user's tracks; only the main window's is ever heard. */
    readonly audioEl: HTMLAudioElement;
    /** Rests while nothing sounds; `holdChain` keeps it running. */
    audioCtx: AudioContext | null;
    /** Moved by transitions between tracks. */
    mainFadeGain: GainNode | null;
    mainMixFilter: BiquadFilterNode | null;
    eqPreampGain: GainNode | null;
    masterLimiter: DynamicsCompressorNode | null;
    /** The music's spectrum after the equalizer, for everything that moves with it. */
    pcAnalyser: AnalyserNode | null;
    pcAnalyserData: Uint8Array<ArrayBuffer>;
  }
}
provide(state, {
  audioEl: assign(new Audio(), { crossOrigin: 'anonymous' }),
  audioCtx: null,
  mainFadeGain: null,
  mainMixFilter: null,
  eqPreampGain: null,
  masterLimiter: null,
  pcAnalyser: null,
  pcAnalyserData: new Uint8Array(0),
});

export const EQ_FREQS = [32, 64, 125, 250, 500, 1000, 2000, 4000, 8000, 16_000] as const;
/** How narrow each band is. */
export const EQ_Q = 1.4;

export function ensureAudioGraph(): void {
  openChain();
  if (state.radioAudioEl) joinChain(state.radioAudioEl);
}

function openChain(): void {
  if (!state.audioCtx && 'AudioContext' in window) buildChain(openAudioContext(isHeld));
  wakeChain();
}

function buildChain(context: AudioContext): void {
  const fade = new GainNode(context);
  const mix = new BiquadFilterNode(context, { type: 'highpass', frequency: 10, Q: 0.7 });
  const preamp = new GainNode(context);
  const filters = EQ_FREQS.map(
    (frequency) => new BiquadFilterNode(context, { type: 'peaking', frequency, Q: EQ_Q }),
  );
  const limiter = new DynamicsCompressorNode(context, {
    threshold: -3,
    knee: 2,
    ratio: 20,
    attack: 0.002,
    release: 0.18,
  });
  const analyser = new AnalyserNode(context, { fftSize: 1024, smoothingTimeConstant: 0.6 });

  const equalized = [fade, mix, preamp, ...filters].reduce<AudioNode>(
    (before, node) => before.connect(node),
    context.createMediaElementSource(state.audioEl),
  );
  equalized.connect(limiter).connect(context.destination);
  equalized.connect(analyser);

  state.audioCtx = context;
  state.mainFadeGain = fade;
  state.mainMixFilter = mix;
  state.eqPreampGain = preamp;
  state.masterLimiter = limiter;
  state.pcAnalyser = analyser;
  state.pcAnalyserData = new Uint8Array(analyser.frequencyBinCount);
  holdWhilePlaying(state.audioEl);
  restoreEqualizer(filters);
}

/** The nodes of elements that have joined, which they can do only once. */
const joined = new WeakMap<HTMLMediaElement, AudioNode>();

/**
 * Has an element sound through the equalizer, or at first through nodes of its own that lead there. Call it before the
 * element gets its address: the chain hears only silence of a file that was asked for without cross-origin mode.
 * Undefined where there is no chain, or the element belongs to another one.
 */
export function joinChain(element: HTMLMediaElement, through?: AudioNode): AudioNode | undefined {
  element.crossOrigin ??= 'anonymous';
  openChain();
  const { audioCtx, eqPreampGain } = state;
  const place = through ?? eqPreampGain;
  if (!audioCtx || !place || joined.has(element)) return joined.get(element);
  try {
    const source = audioCtx.createMediaElementSource(element);
    source.connect(place);
    holdWhilePlaying(element);
    joined.set(element, source);
    return source;
  } catch (failure) {
    console.warn('[Kavoron]', failure);
    return undefined;
  }
}

/** About the lowest 260 Hz. */
const BASS_BINS = 6;

/** The bass of what sounds, from 0 to 1. */
export function heardBass(): number {
  const { pcAnalyser, pcAnalyserData } = state;
  pcAnalyser?.getByteFrequencyData(pcAnalyserData);
  const bass = pcAnalyserData.subarray(0, BASS_BINS);
  return bass.length ? bass.reduce((sum, bin) => sum + bin, 0) / bass.length / 255 : 0;
}
