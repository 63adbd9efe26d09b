/** Only the main window plays: the other windows' commands go there, and what it plays comes back to them. */
import type { NowPlayingReport } from '../../shared/bridge';
import type { NowPlayingRecord, TrackName } from '../../shared/records';
import { hear, safeSend } from '../page-bridge';
import { getEqualizerWindow } from './equalizer-window';
import { getMainWindow, onMainWindowClosed } from './main-window';
import { getMiniWindow } from './mini-window';

let queue: TrackName[] = [];

/** Leaves nothing out, so that the mini-player need not test what it draws. */
function completeRecord(report: NowPlayingReport): NowPlayingRecord {
  queue = report.queue ?? queue;
  return {
    title: report.title || null,
    artist: report.artist || null,
    art_url: report.art_url || null,
    next_title: report.next_title || null,
    next_artist: report.next_artist || null,
    playing: Boolean(report.playing),
    loading: Boolean(report.loading),
    live: Boolean(report.live),
    position_ms: report.position_ms ?? 0,
    duration_ms: report.duration_ms ?? 0,
    bpm: report.bpm || null,
    queue,
    queueIndex: report.queueIndex,
    volume: report.volume,
  };
}

const listeners = new Set<(record: NowPlayingRecord) => void>();

/** Calls back with every report of what plays; with an empty one when the main window has closed. */
export function onNowPlaying(listener: (record: NowPlayingRecord) => void): void {
  listeners.add(listener);
}

function relayNowPlaying(report: NowPlayingReport): void {
  const record = completeRecord(report);
  for (const listener of listeners) listener(record);
  safeSend(getMiniWindow(), 'onNowPlayingSync', record);
}

export function startWindowRelays(): void {
  hear('sendMiniControl', ([command]) => safeSend(getMainWindow(), 'onMiniControl', command));
  hear('sendEqCommand', ([command]) => safeSend(getMainWindow(), 'onEqCommand', command));
  hear('requestEqState', () => safeSend(getMainWindow(), 'onEqStateRequest'));
  hear('sendEqStateResponse', ([info]) => safeSend(getEqualizerWindow(), 'onEqStateResponse', info));
  hear('reportNowPlaying', ([report]) => relayNowPlaying(report));
  onMainWindowClosed(() => relayNowPlaying({ queue: [], queueIndex: -1, volume: 0 }));
}
