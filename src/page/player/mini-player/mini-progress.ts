/** What the main window last reported, and how far the song has come since then. */
import type { NowPlayingRecord } from '../../../shared/records';
import { formatTime } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { lengthText } from '../bars/progress';
import { prepareFills } from '../bars/seek-motion';
import { syncLyricsHighlight } from '../lyrics/lyrics';

export let miniSyncData: NowPlayingRecord | null = null;
let miniSyncAt = 0;

export function takeRecord(record: NowPlayingRecord): void {
  miniSyncData = record;
  miniSyncAt = Date.now();
}

export function renderMiniProgress(): void {
  if (!miniSyncData) return;
  const { position_ms, duration_ms: duration, playing, loading, live } = miniSyncData;
  const runs = playing && !loading;
  const run = position_ms + (runs ? Date.now() - miniSyncAt : 0);
  const position = duration ? Math.min(run, duration) : run;
  prepareFills(duration, runs);
  byId('mpSeek').classList.toggle('live-seek', live);
  byId('mpSeekFill').style.width = `${live ? 100 : duration ? (position / duration) * 100 : 0}%`;
  // Both times change at the same moment.
  const played = position - (position % 1000);
  const left = duration ? `-${formatTime(duration - played)}` : lengthText(0, loading);
  byId('mpTimeCurrent').textContent = live ? '' : formatTime(played);
  byId('mpTimeTotal').textContent = live ? 'LIVE' : left;
  syncLyricsHighlight(position);
}

/** Goes on from there without waiting for the main window's next report. */
export async function seekMainWindow(share: number): Promise<void> {
  window.DesktopBridge?.sendMiniControl({ type: 'seekPct', pct: share });
  if (miniSyncData?.duration_ms)
    takeRecord({ ...miniSyncData, position_ms: miniSyncData.duration_ms * share });
}
