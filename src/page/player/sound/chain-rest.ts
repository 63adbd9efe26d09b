/** The chain rests while nothing sounds: an audio context that runs works for silence as it does for music. */
import { state } from '../../core/page';

/** By then an echo has faded, and the analyser reads silence. */
const REST_AFTER = 5000;

let holders = 0;
let resting: ReturnType<typeof setTimeout> | undefined;

export const isHeld = () => holders > 0;

/**
 * Keeps the chain's audio context running until the returned function is called. For whoever works in it without an
 * element that has joined: a microphone's mixer, an effect with a sound of its own.
 */
export function holdChain(): () => void {
  clearTimeout(resting);
  // Also while it runs: it may be about to stop.
  void state.audioCtx?.resume();
  holders++;
  let holds = true;
  return () => {
    if (!holds) return;
    holds = false;
    holders--;
    if (holders > 0) return;
    clearTimeout(resting);
    resting = setTimeout(() => void state.audioCtx?.suspend(), REST_AFTER);
  };
}

/** Wakes the chain for a moment, in which somebody may begin to need it. */
export const wakeChain = () => holdChain()();

export function holdWhilePlaying(element: HTMLMediaElement): void {
  let release = element.paused ? () => {} : holdChain();
  element.addEventListener('play', () => {
    const former = release;
    release = holdChain();
    former();
  });
  for (const type of ['pause', 'ended', 'emptied']) element.addEventListener(type, () => release());
}
