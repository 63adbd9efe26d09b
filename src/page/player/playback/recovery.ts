/**
 * Goes on with music that has stopped by itself. While the server is away it asks again and again; a song whose file is
 * gone or broken it leaves for the next one, but not a whole queue of them.
 */
import { stripExt } from '../../../shared/track-name';
import { trackAddress } from '../../core/addresses';
import { page, provide, state } from '../../core/page';
import { t, tf } from '../../core/text';
import { findTrouble, type Trouble } from './find-trouble';
import { isRunning, servedSource } from './sources';
import { sameChoice } from './transport';

declare module '../../core/page' {
  interface PageOperations {
    /** Leaves a song that can't be played: for the next one, or the music ends here. */
    leaveSong(goesOn: boolean): Promise<void>;
  }
}
provide(page, {
  async leaveSong(goesOn) {
    if (goesOn) await page.playNextInQueue();
    else state.audioEl.pause();
  },
});

/** Milliseconds before each new attempt; the last one also before all that follow. */
const WAITS = [300, 2000, 4000, 8000, 10_000];

/** Milliseconds before the attempt with this number, which counts from 1. */
export const waitBefore = (attempt: number) => WAITS[attempt - 1] ?? WAITS.at(-1);

/** An outage is waited out for a quarter of an hour: nobody expects the music any more after that. */
export const ATTEMPTS: Readonly<Record<Trouble, number>> = {
  away: 90,
  cut: 5,
  missing: 1,
  refused: 1,
  unreadable: 1,
};
/** Without a single byte for so long, a connection is dead, though nobody says so. */
const LONGEST_SILENCE = 30_000;
/** In seconds: a song that came so much further had recovered. */
const PROGRESS = 5;
const MOST_BAD_FILES = 3;
/** In milliseconds: similar songs that come later after the music's end don't begin by themselves. */
export const LONGEST_GAP = 60_000;

const WHAT_IS_WRONG: Readonly<Record<Exclude<Trouble, 'away'>, string>> = {
  cut: 'Die Verbindung zu „{0}“ bricht immer wieder ab',
  missing: '„{0}“ gibt es auf dem Server nicht mehr',
  refused: 'Der Server gibt „{0}“ nicht heraus',
  unreadable: '„{0}“ ist beschädigt und lässt sich nicht abspielen',
};

interface Break {
  address: string;
  /** In seconds. */
  position: number;
  trouble: Trouble;
  attempts: number;
}

/** Whether there is no sound to play yet, or none any more. */
export const isLoading = ({ error, readyState }: HTMLMediaElement) =>
  error !== null || readyState < HTMLMediaElement.HAVE_FUTURE_DATA;

/** Asks for the file anew, from where the music stopped. */
export function loadAgain(audio: HTMLMediaElement, address?: string): void {
  const { currentTime } = audio;
  if (address) audio.src = address;
  else audio.load();
  audio.currentTime = currentTime;
}

/** The song may have been renamed while it played. */
const addressByNow = () =>
  state.currentTrackName && !isRunning('along') ? trackAddress(state.currentTrackName) : undefined;

const somethingFollows = () =>
  !servedSource() && (state.repeatMode === 'all' || state.currentIndex < state.currentQueue.length - 1);

/** Whether the music has just ended with a last song that failed, and the user has done nothing since. */
let isCutOff = () => false;

/** Call it when songs have come behind the last one: they play if the music would have gone on with them. */
export async function goOnIfCutOff(): Promise<void> {
  if (isCutOff() && somethingFollows()) await page.playNextInQueue();
}

export const tellOutage = () =>
  page.showToast(t('Der Server antwortet nicht – die Musik geht weiter, sobald er wieder da ist'));

/** Nobody waits for the music any more. */
export const tellLongOutage = () =>
  page.showToast(t('Der Server ist nicht erreichbar – mit ▶ geht es weiter, sobald er wieder da ist'));

export function startRecovery(): void {
  const { audioEl } = state;
  let last: Break | undefined;
  /** Since a song sounded. */
  let badFiles = 0;
  let attempt: ReturnType<typeof setTimeout> | undefined;
  let silence: ReturnType<typeof setTimeout> | undefined;

  const waitsForSound = () => !audioEl.paused && isLoading(audioEl);

  async function recover(): Promise<void> {
    clearTimeout(attempt);
    clearTimeout(silence);
    const { src: address, currentTime: position } = audioEl;
    const trouble = await findTrouble(audioEl);
    if (audioEl.src !== address || !waitsForSound()) return;
    const goesOn =
      last?.address === address && last.trouble === trouble && Math.abs(position - last.position) < PROGRESS;
    last = { address, position, trouble, attempts: goesOn && last ? last.attempts + 1 : 1 };
    if (last.attempts > ATTEMPTS[trouble]) {
      await giveUp(trouble);
      return;
    }
    if (trouble === 'away' && last.attempts === 1) tellOutage();
    attempt = setTimeout(tryAgain, waitBefore(last.attempts));
  }

  function tryAgain(): void {
    clearTimeout(attempt);
    if (!waitsForSound()) return;
    const { src } = audioEl;
    const isCached = src.startsWith('kavoron-media:') && !src.includes('&anew=');
    // The program may have kept a broken file: it fetches a new one.
    if (last?.trouble === 'unreadable' && isCached) loadAgain(audioEl, `${src}&anew=1`);
    else loadAgain(audioEl, last?.trouble === 'missing' ? addressByNow() : undefined);
    // What fails ends here again.
    audioEl.play().catch(() => {});
  }

  function waitForMore(): void {
    const [isSame, endedAt] = [sameChoice(), Date.now()];
    isCutOff = () => isSame() && state.currentTrackName !== null && Date.now() - endedAt < LONGEST_GAP;
    audioEl.addEventListener('play', () => (isCutOff = () => false), { once: true });
  }

  async function giveUp(trouble: Trouble): Promise<void> {
    if (trouble === 'away') {
      audioEl.pause();
      tellLongOutage();
      return;
    }
    // A friend's song is asked for again by who follows them, or has been left behind by then.
    if (isRunning('along')) {
      audioEl.pause();
      return;
    }
    badFiles++;
    const what = tf(WHAT_IS_WRONG[trouble], stripExt(state.currentTrackName ?? ''));
    const mayGoOn = badFiles < MOST_BAD_FILES;
    const goesOn = mayGoOn && somethingFollows();
    if (goesOn) page.showToast(`${what} – ${t('weiter mit dem nächsten Song')}`);
    else if (mayGoOn) page.showToast(what);
    else page.showToast(t('Mehrere Songs lassen sich nicht abspielen – die Musik hält an'));
    await page.leaveSong(goesOn);
    if (mayGoOn && !goesOn && audioEl.paused) waitForMore();
  }

  function listenForBytes(): void {
    clearTimeout(silence);
    if (waitsForSound() && !audioEl.error) silence = setTimeout(recover, LONGEST_SILENCE);
  }

  audioEl.addEventListener('error', () => void recover());
  for (const type of ['waiting', 'progress', 'playing']) audioEl.addEventListener(type, listenForBytes);
  audioEl.addEventListener('playing', () => {
    badFiles = 0;
    // Chosen again later, the song that had failed has all its attempts.
    if (last?.address !== audioEl.src) last = undefined;
  });
  audioEl.addEventListener('pause', () => {
    clearTimeout(attempt);
    last = undefined;
    badFiles = 0;
  });
  window.addEventListener('online', () => {
    if (audioEl.error) tryAgain();
  });
}
