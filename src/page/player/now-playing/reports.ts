/** Tells the main process and the server what plays: at once on a change, else every two seconds. */
import type { NowPlayingReport } from '../../../shared/bridge';
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { authToken } from '../../core/session';
import { readText } from '../../core/storage';
import { ensureQueueArt } from '../playback/current-cover';
import { isRunning, type PlayingState, servedSource } from '../playback/sources';

const PACE = 2000;
const ALLOW_LISTENERS_KEY = 'kavoron_allow_listeners';

let lastReportAt = 0;
let lastSignature = '';
/** What the server takes for what the user hears. */
let ownQueue: PlayingState | undefined;

/** Changes with the track, with play and pause, and when the sound is there: only then its length is known. */
export const signatureOf = ({ current, playing, loading }: PlayingState) =>
  `${current}|${loading ? 'loading' : playing}`;

function parts(name: string | undefined): [title: string | null, artist: string | null] {
  const { artist, title } = splitArtistTitle(name);
  return [title || null, artist || null];
}

function tempoOf(name: string): number | null {
  const { bpm = 0, confidence = 0 } = window.KavoronMixAnalyzer?.get(name) ?? {};
  return bpm && confidence >= 0.5 ? Math.round(bpm) : null;
}

/** The main process keeps it: a long one takes the page a moment to send. */
let toldQueue: readonly TrackName[] | undefined;

async function reportToMainProcess(now: PlayingState, isOwnQueue: boolean): Promise<void> {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  const { currentQueue: queue, currentIndex: queueIndex } = state;
  const following = isOwnQueue && queue.length > 1 ? queue[(queueIndex + 1) % queue.length] : undefined;
  const [title, artist] = parts(now.current);
  const [next_title, next_artist] = parts(following === now.current ? undefined : following);
  const record: NowPlayingReport = {
    title,
    artist,
    art_url: now.current ? await ensureQueueArt(now.current) : null,
    playing: now.playing,
    loading: now.loading ?? false,
    live: now.live ?? false,
    position_ms: now.position_ms || 0,
    duration_ms: now.duration_ms || 0,
    queueIndex,
    volume: state.currentVolumeLevel,
    next_title,
    next_artist,
    bpm: tempoOf(now.current),
  };
  if (queue !== toldQueue) record.queue = queue;
  toldQueue = queue;
  bridge.reportNowPlaying(record);
}

/** Friends see what plays only with the user's permission, and never what another friend plays. */
function listenReport(now: PlayingState) {
  const along = isRunning('along');
  if (along || readText(ALLOW_LISTENERS_KEY) === '0') {
    return { track_name: null, playing: now.playing, position_ms: 0, duration_ms: 0, private: true, along };
  }
  return {
    track_name: now.current || null,
    playing: now.playing,
    position_ms: now.position_ms || 0,
    duration_ms: now.duration_ms || 0,
  };
}

/**
 * The server hears only of the own queue; other sources tell it themselves what they have to. When one of them begins,
 * who listens along must not go on hearing a song that has stopped here.
 */
export async function reportNowPlayingToServer(now: PlayingState, force = false): Promise<void> {
  const signature = signatureOf(now);
  if (!force && signature === lastSignature && Date.now() - lastReportAt < PACE) return;
  lastReportAt = Date.now();
  lastSignature = signature;
  const isOwnQueue = !servedSource()?.now;
  const news = isOwnQueue ? now : ownQueue && { ...ownQueue, playing: false };
  // Nor is a friend's song the user's own as soon as something else has taken its place.
  const heard = isRunning('along') ? { ...now, current: '', position_ms: 0, duration_ms: 0 } : now;
  ownQueue = isOwnQueue ? heard : undefined;
  // Reports are best effort: the next one follows soon.
  await Promise.allSettled([
    reportToMainProcess(now, isOwnQueue),
    news && authToken() !== '' && page.request('/api/listen/report', { json: listenReport(news) }),
  ]);
}
