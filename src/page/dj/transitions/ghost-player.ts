/**
 * The ghost player: a second element that plays the old song's end, while the player's own one goes on to the next song.
 * It sounds through filters, a gain and an echo of its own, and then through the equalizer like everything else.
 */
import { wait } from '../../../shared/wait';
import { state } from '../../core/page';
import { joinChain } from '../../player/sound/audio-chain';
import { audioTime, moveTo } from './gain-curves';
import { OPEN } from './loudness';

/** In seconds. */
const QUICK_FADE = 0.25;

export interface EchoSettings {
  delay: number;
  feedback: number;
}

export interface GhostPlayer {
  readonly audio: HTMLAudioElement;
  /** Missing where the page has no chain. */
  readonly chain: GhostChain | undefined;
  /** Ends all that it waits for and listens to. */
  readonly signal: AbortSignal;
  /** Whether it sounds in the player's place. */
  sounds: boolean;
  later(seconds: number, work: () => void): void;
  /** Silences it for good, at once or within a moment. */
  release(quickly: boolean): void;
}

interface GhostChain {
  /** Holds it back until it lies on the player's sound to the sample. */
  delay: DelayNode;
  highPass: BiquadFilterNode;
  lowPass: BiquadFilterNode;
  gain: GainNode;
  /** What goes into the echo. */
  echo: GainNode | undefined;
}

export function createGhost(echo?: EchoSettings): GhostPlayer {
  const { audioEl } = state;
  const audio = new Audio();
  audio.crossOrigin = 'anonymous';
  audio.preload = 'auto';
  const { chain, disconnect } = connect(audio, echo);
  const life = new AbortController();
  const { signal } = life;

  const takeVolume = () => {
    audio.volume = audioEl.volume;
    audio.muted = audioEl.muted;
  };
  takeVolume();
  if (chain) audioEl.addEventListener('volumechange', takeVolume, { signal });
  audio.playbackRate = audio.defaultPlaybackRate = audioEl.playbackRate;
  audio.src = audioEl.currentSrc;

  function end(): void {
    audio.pause();
    audio.removeAttribute('src');
    audio.load();
    disconnect();
  }
  return {
    audio,
    chain,
    signal,
    sounds: false,
    later(seconds, work) {
      const timer = setTimeout(work, seconds * 1000);
      signal.addEventListener('abort', () => clearTimeout(timer));
    },
    release(quickly) {
      life.abort();
      if (!quickly || !chain) return end();
      moveTo(chain.gain.gain, 0, QUICK_FADE);
      if (chain.echo) moveTo(chain.echo.gain, 0, QUICK_FADE);
      setTimeout(end, QUICK_FADE * 1000 + 50);
    },
  };
}

function connect(audio: HTMLAudioElement, echo?: EchoSettings) {
  const { audioCtx: context, eqPreampGain: preamp } = state;
  if (!context || !preamp) return { chain: undefined, disconnect() {} };
  const highPass = new BiquadFilterNode(context, { type: 'highpass', frequency: OPEN, Q: 0.7 });
  const lowPass = new BiquadFilterNode(context, { type: 'lowpass', frequency: 20_000, Q: 0.7 });
  const delay = new DelayNode(context, { maxDelayTime: 0.1 });
  const gain = new GainNode(context, { gain: 0 });
  const source = joinChain(audio, highPass);
  highPass.connect(lowPass).connect(delay).connect(gain).connect(preamp);
  const echoNodes = echo ? connectEcho(highPass, preamp, echo) : [];
  const [send] = echoNodes;
  return {
    chain: { highPass, lowPass, delay, gain, echo: send instanceof GainNode ? send : undefined },
    disconnect() {
      for (const node of [source, highPass, lowPass, delay, gain, ...echoNodes]) node?.disconnect();
    },
  };
}

/** Each repeat is darker than the one before. */
function connectEcho(from: AudioNode, to: AudioNode, { delay, feedback }: EchoSettings): AudioNode[] {
  const { context } = from;
  const send = new GainNode(context, { gain: 0 });
  const line = new DelayNode(context, { maxDelayTime: 2, delayTime: delay });
  const tone = new BiquadFilterNode(context, { type: 'lowpass', frequency: 3200, Q: 0.5 });
  const back = new GainNode(context, { gain: feedback });
  const output = new GainNode(context, { gain: 0.85 });
  from.connect(send).connect(line).connect(tone).connect(output).connect(to);
  tone.connect(back).connect(line);
  return [send, line, tone, back, output];
}

/** When, on the audio clock, an element was at its very beginning, or would have been. */
export async function startOnClock(audio: HTMLAudioElement): Promise<number> {
  const starts: number[] = [];
  // Both clocks advance in steps.
  while (starts.length < 7) {
    starts.push(audioTime() - audio.currentTime / audio.playbackRate);
    await wait(7);
  }
  return starts.sort((a, b) => a - b)[3] ?? 0;
}
