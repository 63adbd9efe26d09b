/**
 * Audio contexts that outlast a failure of the sound output. The browser stops them then, and leaves it at that; the
 * elements that play in them wait, and count as playing.
 */

/** Milliseconds from a failure to the next try. */
const PAUSE = 1000;

/** Use it in place of `new AudioContext`. `isNeeded` says whether something is to sound in it now. */
export function openAudioContext(isNeeded: () => boolean, options?: AudioContextOptions): AudioContext {
  const context = new AudioContext(options);
  let next: ReturnType<typeof setTimeout> | undefined;
  function tryAgain(): void {
    // An interrupted one goes on by itself.
    if (context.state !== 'suspended') return;
    // A start that has failed counts as one on its way, behind which no other begins.
    void context.suspend();
    // It is refused when the context is closed before the output is back.
    if (isNeeded()) context.resume().catch(() => {});
  }
  // Each start that fails is told as an error, whoever has asked for it; the state doesn't change by that.
  for (const type of ['statechange', 'error']) {
    context.addEventListener(type, () => {
      clearTimeout(next);
      next = setTimeout(tryAgain, PAUSE);
    });
  }
  return context;
}
