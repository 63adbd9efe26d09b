/** Goes on with music that a server out of reach has stopped: by itself for a while, and whenever the user asks for it. */
import { API, page, state } from '../../core/page';
import { t } from '../../core/text';

/** Milliseconds before each new attempt; after the last one the user has to ask. */
const WAITS = [1000, 2000, 4000, 8000, 15_000];

/** Whether the file may still come; one that came and can't be read stays as it is. */
export function isOutOfReach({ error }: HTMLMediaElement): boolean {
  return error !== null && !/demux|decod/i.test(error.message);
}

/** Asks for the file anew, from where the music stopped. */
export function loadAgain(audio: HTMLMediaElement): void {
  const { currentTime } = audio;
  audio.load();
  audio.currentTime = currentTime;
}

export function startRecovery(): void {
  const { audioEl } = state;
  let attempts = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const forget = () => {
    attempts = 0;
  };
  audioEl.addEventListener('playing', forget);
  audioEl.addEventListener('pause', forget);

  audioEl.addEventListener('error', () => {
    clearTimeout(timer);
    const wait = isOutOfReach(audioEl) ? WAITS[attempts] : undefined;
    if (wait === undefined) {
      audioEl.pause();
      return;
    }
    if (attempts === 0) page.showToast(t('Server kurz nicht erreichbar – Kavoron versucht es weiter.'));
    attempts++;
    timer = setTimeout(() => {
      if (audioEl.error && !audioEl.paused) void API.resume().catch(() => {});
    }, wait);
  });
}
