/** What the main window last reported, and how far the song has come since then. */
import type { NowPlayingRecord } from '../../../shared/records';
import { formatTime } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { syncLyricsHighlight } from '../lyrics/lyrics';

export let miniSyncData: NowPlayingRecord | null = null;
let miniSyncAt = 0;

export function takeRecord(record: NowPlayingRecord): void {
  miniSyncData = record;
  miniSyncAt = Date.now();
}

export function renderMiniProgress(): void {
  if (!miniSyncData) return;
  const { position_ms, duration_ms: duration, playing } = miniSyncData;
  const run = position_ms + (playing ? Date.now() - miniSyncAt : 0);
  const position = duration ? Math.min(run, duration) : run;
  window.KavoronSeek?.meta(duration, playing);
  byId('mpSeekFill').style.width = `${duration ? (position / duration) * 100 : 0}%`;
  // Both times change at the same moment.
  const played = position - (position % 1000);
  byId('mpTimeCurrent').textContent = formatTime(played);
  byId('mpTimeTotal').textContent = duration ? `-${formatTime(duration - played)}` : formatTime(0);
  syncLyricsHighlight(position);
}

/** Goes on from there without waiting for the main window's next report. */
export async function seekMainWindow(share: number): Promise<void> {
  window.DesktopBridge?.sendMiniControl({ type: 'seekPct', pct: share });
  if (miniSyncData) takeRecord({ ...miniSyncData, position_ms: miniSyncData.duration_ms * share });
}
