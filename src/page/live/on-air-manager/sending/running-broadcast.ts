/** The broadcast that runs from the studio: what the server is told of it while it runs, and how it ends. */
import { assign } from '../../../../shared/assign';
import { API, type ApiOperations, page, wrap } from '../../../core/page';
import { type Poll, startPoll } from '../../../core/poll';
import { API_BASE, authHeader } from '../../../core/request';
import { authToken, onSignInChange } from '../../../core/session';
import { t } from '../../../core/text';
import { holdChain } from '../../../player/sound/chain-rest';
import { byId } from '../../../ui/markup/elements';
import type { UploadReport } from '../../live-stream/piece-upload';
import { startUploader, type Uploader } from '../../live-stream/uploader';
import type { EncoderReport } from '../../live-stream/worker-encoder';
import { loadDirectory } from '../../on-air/directory';
import { askOnAir } from '../../on-air/on-air-request';
import { setBroadcasting } from '../../on-air/own-broadcast';
import { renderBar } from '../frame/status-bar';
import { onManager, tellManager } from '../manager-events';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { perf } from '../picture/page-picture';
import { shownTrack } from '../shown-track';
import { BroadcastHealth } from './broadcast-health';
import { insistOnStop, type OpenBroadcast, stopOnServer } from './broadcast-stop';

interface Broadcast extends OpenBroadcast {
  health: BroadcastHealth;
  /** The picture worker's encoder, and how it keeps up. */
  encoder: { label: string; fps: number; drops: number } | undefined;
  /** Ends the encoding, the upload, and whatever else runs for it. */
  stop(): void;
}

let running: Broadcast | undefined;
/** Tells the server which song plays. */
let songs: Poll | undefined;

/** The browser's recorder has no more to record. */
export const INTERRUPTED = 'Die Aufnahme wurde unterbrochen.';
const OVER = 'Die Übertragung wurde beendet.';
/** In milliseconds. */
const REPORT_PACE = 5000;

let lastTrack: string | null = null;
let lastPlaying = false;

async function sendMeta(): Promise<void> {
  const broadcast = running;
  if (!broadcast) return;
  const { name: track, playing, pos, dur } = shownTrack();
  [lastTrack, lastPlaying] = [track, playing];
  const reply = await askOnAir<{ ended: boolean; ready: boolean; viewers: number }>('/api/onair/meta', {
    json: {
      track,
      playing,
      position_ms: pos,
      duration_ms: dur,
      title: cfg.title,
      screen: manager.screen !== null,
      cam: manager.cam !== null,
    },
    timeLimit: 2 * REPORT_PACE,
  });
  if (broadcast !== running) return;
  if (reply.ended) {
    void endLive(t(OVER), true);
    return;
  }
  if (!reply.ok) return;
  manager.ready = reply.ready === true;
  countViewers(reply.viewers);
}

function countViewers(viewers: unknown): void {
  if (typeof viewers !== 'number') return;
  manager.viewers = viewers;
  manager.peak = Math.max(manager.peak, viewers);
}

function hearUpload(health: BroadcastHealth, report: UploadReport): void {
  if (health !== running?.health) return;
  if (report.t === 'ok') {
    health.arrived(report.bytes, report.ms, report.d);
    countViewers(report.d.viewers);
  } else if (report.t === 'lag') health.waits(report.lag);
  else if (report.t === 'fail') health.lost();
  else void endLive(t(report.error ?? OVER), true);
}

function hearEncoder(report: EncoderReport): void {
  if (report.t === 'encwarn') console.warn('On Air Encoder:', report.msg);
  const encoder = running?.encoder;
  if (report.t === 'enc' && encoder) assign(encoder, { fps: report.fps, drops: report.drops });
  if (report.t !== 'encerr') return;
  const advice =
    'Der Grafikkarten-Encoder ist ausgefallen – stell unter „Geräte“ den Encoder auf „Kompatibel“.';
  void endLive(encoder ? `${t(advice)} (${report.msg})` : t(INTERRUPTED));
}

/** Browsers stop a mixer whose sound card fails for a moment, and the broadcast would stay silent. */
function keepSounding(): void {
  const { mix } = manager;
  if (mix && mix.ctx.state !== 'running') mix.ctx.resume().catch(() => {});
}

/** Twice a second. */
function followBroadcast(): void {
  if (!running) return;
  keepSounding();
  const { encoder, health } = running;
  const pictures = encoder ?? { label: 'Studio', fps: perf.fps, drops: 0 };
  manager.upload = health.check({ ...pictures, busy: perf.lag });
  manager.warn = t(health.warning);
  renderBar();
  const { name, playing } = shownTrack();
  if (name !== lastTrack || playing !== lastPlaying) songs?.now();
}

/**
 * Sends a broadcast. `send` begins the encoding and answers what ends it; when it fails, so does this, and the server
 * still has to be told. `label` names the picture worker's encoder where that is used.
 */
export async function runBroadcast(
  { sid, token }: OpenBroadcast,
  label: string | undefined,
  send: (uploader: Uploader) => () => void,
): Promise<void> {
  const health = new BroadcastHealth();
  const target = { sid, base: API_BASE, hdr: authHeader() };
  const uploader = await startUploader(target, (report) => hearUpload(health, report));
  // What sounds in the mixer needs the chain, also while no song plays.
  const release = holdChain();
  const clear = () => {
    uploader.stop();
    release();
  };
  let stopSending: () => void;
  try {
    if (authToken() !== token) throw new Error('Somebody else is here by now');
    stopSending = send(uploader);
  } catch (failure) {
    clear();
    throw failure;
  }
  const now = { sid, started: Date.now(), viewers: 0, peak: 0, ready: false };
  Object.assign(manager, now, { warn: '', upload: '', err: '' });
  const stop = () => {
    stopSending();
    clear();
  };
  const encoder = label === undefined ? undefined : { label, fps: 0, drops: 0 };
  running = { sid, token, health, encoder, stop };
  songs = startPoll(sendMeta, { every: REPORT_PACE });
  setBroadcasting(true);
  tellManager('onAir', true);
}

/** Without a reason, the DJ has ended it. One that the server has ended needn't be told of it. */
export async function endLive(reason = '', byServer = false): Promise<void> {
  if (!running) return;
  const { sid, token, stop } = running;
  running = undefined;
  songs?.stop();
  stop();
  manager.sid = null;
  manager.err = reason;
  setBroadcasting(false);
  tellManager('onAir', false);
  if (reason && !byId('view-onairmgr').classList.contains('active')) page.showToast(reason);
  if (!byServer && !(await stopOnServer(token, sid))) void insistOnStop({ token, sid });
  void loadDirectory();
}

export function startRunningBroadcast(): void {
  onManager('beat', followBroadcast);
  onManager('encoder', hearEncoder);
  onManager('source', () => songs?.now());
  onManager('title', () => songs?.now());
  // Once signed out, the server would no longer listen.
  const signOut: ApiOperations['authLogout'] = wrap(API, 'authLogout', async () => {
    await endLive();
    return signOut();
  });
  onSignInChange(() => void endLive());
}
