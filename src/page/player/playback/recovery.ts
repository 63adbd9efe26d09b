/**
 * Keeps the music going when a song doesn't come: it is asked for again while the server is away, and the next one
 * follows when the file is gone or nobody can read it. What went wrong is said in plain words.
 */

import { stripExt } from '../../../shared/track-name';
import { API, page, state } from '../../core/page';
import { t, tf } from '../../core/text';

/** Milliseconds before each new attempt at a song. */
const WAITS = [1000, 2000, 4000, 8000, 15_000];
/** After so many songs in a row without a sound the user has to choose. */
const MOST_SKIPPED = 3;

/** Why a song doesn't play. */
type Trouble = 'away' | 'missing' | 'unreadable';

/** Asks for the file anew, from where the music stopped. */
export function loadAgain(audio: HTMLMediaElement): void {
  const { currentTime } = audio;
  audio.load();
  audio.currentTime = currentTime;
}

/** The element only says that it failed; the address tells more. */
async function findTrouble({ src, error, currentTime }: HTMLMediaElement): Promise<Trouble> {
  // What has sounded already can be read: its connection broke.
  if (error?.code === MediaError.MEDIA_ERR_NETWORK || currentTime > 0) return 'away';
  try {
    const reply = await fetch(src, { headers: { Range: 'bytes=0-0' }, cache: 'no-store' });
    await reply.body?.cancel();
    if (reply.ok) return 'unreadable';
    return reply.status === 404 || reply.status === 410 ? 'missing' : 'away';
  } catch {
    return 'away';
  }
}

const TEXTS: Record<Trouble, string> = {
  away: '„{0}“ kommt gerade nicht vom Server.',
  missing: '„{0}“ gibt es auf dem Server nicht mehr.',
  unreadable: '„{0}“ lässt sich nicht abspielen.',
};

/** Has the program's cache fetch the file once more, in case it kept a broken one. */
function askAnew(audio: HTMLMediaElement): boolean {
  if (!audio.src.startsWith('kavoron-media:') || audio.src.includes('&anew=')) return false;
  audio.src = `${audio.src}&anew=1`;
  void audio.play().catch(() => {});
  return true;
}

export function startRecovery(): void {
  const { audioEl } = state;
  /** The song that the attempts are for. */
  let song: string | null = null;
  let attempts = 0;
  let skipped = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  audioEl.addEventListener('playing', () => {
    attempts = skipped = 0;
  });
  audioEl.addEventListener('pause', () => {
    attempts = 0;
  });

  function goOn(trouble: Trouble): void {
    const text = tf(TEXTS[trouble], stripExt(song ?? ''));
    const { currentQueue, currentIndex, repeatMode } = state;
    const hasNext =
      currentQueue.length > 1 && (repeatMode === 'all' || currentIndex < currentQueue.length - 1);
    if (!hasNext || ++skipped >= MOST_SKIPPED) {
      skipped = 0;
      audioEl.pause();
      page.showToast(text);
      void page.renderNowPlaying();
      return;
    }
    page.showToast(`${text} ${t('Weiter mit dem nächsten Song.')}`);
    void page.playNextInQueue();
  }

  audioEl.addEventListener('error', async () => {
    clearTimeout(timer);
    if (state.currentTrackName !== song) {
      song = state.currentTrackName;
      attempts = 0;
    }
    const failure = audioEl.error;
    const trouble = await findTrouble(audioEl);
    // Somebody may have gone on to another song, or paused, meanwhile.
    if (!failure || audioEl.error !== failure || audioEl.paused) return;
    if (trouble === 'unreadable' && askAnew(audioEl)) return;
    const wait = trouble === 'away' ? WAITS[attempts] : undefined;
    if (wait === undefined) {
      goOn(trouble);
      return;
    }
    if (attempts === 0) page.showToast(t('Server kurz nicht erreichbar – Kavoron versucht es weiter.'));
    attempts++;
    timer = setTimeout(() => {
      if (audioEl.error && !audioEl.paused) void API.resume().catch(() => {});
    }, wait);
  });
}
