/** Tells the main process and the server what plays: at once on a change, else every two seconds. */
import type { NowPlayingRecord } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { readText } from '../../core/storage';
import type { PlayerStateRecord } from '../../server/player-operations';
import { isRunning } from '../playback/sources';

const PACE = 2000;
const ALLOW_LISTENERS_KEY = 'kavoron_allow_listeners';

let lastReportAt = 0;
let lastSignature = '';

/** Changes with the track and with play and pause. */
export const signatureOf = ({ current, playing }: PlayerStateRecord) => `${current}|${playing ? 1 : 0}`;

function parts(name: string | undefined): [title: string | null, artist: string | null] {
  const { artist, title } = splitArtistTitle(name);
  return [title || null, artist || null];
}

function tempoOf(name: string): number | null {
  const { bpm = 0, confidence = 0 } = window.KavoronMixAnalyzer?.get(name) ?? {};
  return bpm && confidence >= 0.5 ? Math.round(bpm) : null;
}

async function reportToMainProcess(now: PlayerStateRecord): Promise<void> {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  const { currentQueue: queue, currentIndex: queueIndex } = state;
  const following = queue.length > 1 ? queue[(queueIndex + 1) % queue.length] : undefined;
  const [title, artist] = parts(now.current);
  const [next_title, next_artist] = parts(following === now.current ? undefined : following);
  const record: NowPlayingRecord = {
    title,
    artist,
    art_url: now.current ? await page.ensureQueueArt(now.current) : null,
    playing: now.playing,
    position_ms: now.position_ms || 0,
    duration_ms: now.duration_ms || 0,
    queue,
    queueIndex,
    volume: state.currentVolumeLevel,
    next_title,
    next_artist,
    bpm: tempoOf(now.current),
  };
  bridge.reportNowPlaying(record);
}

/** Friends see what plays only with the user's permission, and never what another friend plays. */
function listenReport(now: PlayerStateRecord) {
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

export async function reportNowPlayingToServer(now: PlayerStateRecord, force = false): Promise<void> {
  const signature = signatureOf(now);
  if (!force && signature === lastSignature && Date.now() - lastReportAt < PACE) return;
  lastReportAt = Date.now();
  lastSignature = signature;
  // Reports are best effort: the next one follows soon.
  await Promise.allSettled([
    reportToMainProcess(now),
    page.request('/api/listen/report', { json: listenReport(now) }),
  ]);
}
