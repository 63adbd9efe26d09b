/** How loud a broadcast is, and its spectrum before the volume, so that the ring also moves while it is muted. */
import { readText, writeText } from '../../core/storage';
import { openAudioContext } from '../../player/sound/lasting-context';
import { playsHlsItself } from './hls-stream';

const KEY = 'kavoron_onair_vol';
const USUAL = 0.9;
const SILENCE = 0.001;

export interface LiveSound {
  volume(): number;
  isMuted(): boolean;
  setVolume(volume: number): void;
  toggleMute(): void;
  /** Browsers keep sound back until the user has pressed something. */
  wake(): void;
  /** From low to high, each from 0 to 255; undefined where the browser plays the stream by itself. */
  spectrum(): Uint8Array | undefined;
}

function storedVolume(): number {
  const stored = Number.parseFloat(readText(KEY) ?? '');
  return stored >= 0 && stored <= 1 ? stored : USUAL;
}

let volume = storedVolume();
/** Where unmuting leads back to. */
let beforeMute = volume > SILENCE ? volume : USUAL;

function buildGraph(video: HTMLVideoElement, closed: AbortSignal) {
  if (playsHlsItself(video)) return undefined;
  try {
    const context = openAudioContext(() => !video.paused, { latencyHint: 'playback' });
    const analyser = new AnalyserNode(context, { fftSize: 256, smoothingTimeConstant: 0.7 });
    const gain = new GainNode(context);
    context.createMediaElementSource(video).connect(analyser).connect(gain).connect(context.destination);
    closed.addEventListener('abort', () => void context.close());
    return { context, analyser, gain, bins: new Uint8Array(analyser.frequencyBinCount) };
  } catch (failure) {
    console.warn('[Kavoron]', failure);
    return undefined;
  }
}

/** `isQuiet` keeps this one silent until the user wants to hear it. */
export function openSound(video: HTMLVideoElement, closed: AbortSignal, isQuiet: boolean): LiveSound {
  const graph = buildGraph(video, closed);

  const sound: LiveSound = {
    volume: () => (isQuiet ? 0 : volume),
    isMuted: () => sound.volume() <= SILENCE,
    setVolume(wanted) {
      isQuiet = false;
      volume = wanted;
      if (!sound.isMuted()) beforeMute = volume;
      writeText(KEY, String(volume));
      apply();
    },
    toggleMute: () => sound.setVolume(sound.isMuted() ? beforeMute : 0),
    wake() {
      if (graph?.context.state === 'suspended') graph.context.resume().catch(() => {});
    },
    spectrum() {
      graph?.analyser.getByteFrequencyData(graph.bins);
      return graph?.bins;
    },
  };
  function apply(): void {
    if (graph) graph.gain.gain.value = sound.volume();
    else video.volume = sound.volume();
    sound.wake();
  }
  apply();
  // While nothing plays, a sound output that has failed isn't waited for.
  video.addEventListener('play', sound.wake);
  return sound;
}
