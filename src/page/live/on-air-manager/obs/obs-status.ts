/**
 * What the server knows of the broadcast that OBS sends for the user, and what the program tells it of the song. Both go
 * on while the manager is closed.
 */
import { assign } from '../../../../shared/assign';
import { page, state } from '../../../core/page';
import { type Poll, startPoll } from '../../../core/poll';
import { type Reply, type RequestOptions, requestQuietly } from '../../../core/request';
import { isSeen } from '../../../core/seen';
import { onSignInChange } from '../../../core/session';
import { t } from '../../../core/text';
import { byId } from '../../../ui/markup/elements';
import { loadDirectory } from '../../on-air/directory';
import { askOnAir } from '../../on-air/on-air-request';
import { isManagerOn } from '../../on-air/on-air-tabs';
import { setObsBroadcasting } from '../../on-air/own-broadcast';
import { tellManager } from '../manager-events';
import { cfg } from '../manager-settings';
import { manager } from '../manager-state';
import { curTrack } from '../shown-track';

export interface ObsBroadcast {
  /** In Unix seconds by the server's clock. */
  started: number;
  /** OBS's connection broke, and the server waits. */
  reconnecting: boolean;
  /** Viewers can see it. */
  ready: boolean;
  viewers: number;
  /** Such as "h264 1920×1080 60 fps". */
  video?: string;
  audio?: string;
  /** The server has to convert the picture. */
  transcode: boolean;
  /** Megabits a second that come in. */
  mbit?: number;
  /** Seconds of a piece of the stream, which follows OBS's key frames. */
  segment?: number;
}

export interface ObsStatusReply {
  /** Where OBS sends to. */
  server: string;
  /** With it, anybody can send in the user's name. */
  key: string;
  /** The server can receive. */
  ready: boolean;
  /** The user is live from the studio, perhaps on another device. */
  busy: boolean;
  server_now: number;
  live: ObsBroadcast | null;
}

const nothing = {
  /** The last good answer. */
  d: null as Partial<ObsStatusReply> | null,
  /** Why there is none. */
  err: '',
  /** Seconds by which the server's clock is ahead. */
  skew: 0,
};
export const obs = { ...nothing };

/** In milliseconds. */
const BEAT = 1000;
const SONG_LASTS = 15_000;

const isOpen = () => byId('view-onairmgr').classList.contains('active') && isSeen();
const pace = () => (isOpen() ? 3000 : obs.d?.live ? 5000 : 30_000);

let polledAt = Number.NEGATIVE_INFINITY;
/** The newest question that is still under way. Answers to older ones may name a stream key that no longer works. */
let asking: symbol | undefined;
let reportedAt = 0;
let reported = '';

/** Tells viewers the song that plays, when it has changed or was told a while ago; `again` in any case. */
export function obsMeta(again = false): void {
  if (!obs.d?.live) return;
  const { name, pos, dur, playing } =
    cfg.obsSong === false ? { name: null, pos: 0, dur: 0, playing: true } : curTrack();
  const { title } = cfg;
  const report = [name, playing, title].join('|');
  const now = Date.now();
  if (!again && report === reported && now - reportedAt < SONG_LASTS) return;
  [reported, reportedAt] = [report, now];
  const json = { track: name, playing, position_ms: pos, duration_ms: dur, screen: true, cam: false, title };
  void requestQuietly('/api/onair/meta', { json });
}

/** Takes over what the server says; the manager hears when the broadcast has begun or ended. */
function takeStatus(reply: Partial<ObsStatusReply>): void {
  const wasLive = Boolean(obs.d?.live);
  const isLive = Boolean(reply.live);
  obs.d = reply;
  obs.err = '';
  setObsBroadcasting(isLive);
  if (reply.server_now) obs.skew = reply.server_now - Date.now() / 1000;
  if (isLive !== wasLive) {
    tellManager('onAir', isLive);
    if (!isLive) void loadDirectory();
    else if (isOpen()) page.showToast(t('Du bist über OBS live!'));
  }
  obsMeta(isLive && !wasLive);
  tellManager('obs');
}

/** Asks at once, whatever is under way. Undefined when something newer was asked meanwhile, or the user has gone. */
export async function askStatus(options?: RequestOptions): Promise<Reply<ObsStatusReply> | undefined> {
  const mine = Symbol('status');
  asking = mine;
  const reply = await askOnAir<ObsStatusReply>('/api/onair/obs', options);
  if (asking !== mine) return undefined;
  asking = undefined;
  polledAt = Date.now();
  if (reply.ok) takeStatus(reply);
  return reply;
}

export async function obsPoll(): Promise<void> {
  if (!state.currentAuthUser || asking) return;
  const reply = await askStatus();
  if (!reply || reply.ok || obs.d) return;
  obs.err = reply.error ?? 'Server-Update nötig (kavoron_onair)';
  tellManager('obs');
}

async function beat(): Promise<void> {
  if (!state.currentAuthUser || !isManagerOn() || manager.sid !== null || manager.starting) return;
  // A broadcast from OBS goes on though the manager shows the studio.
  if (cfg.mode !== 'obs' && !obs.d?.live) return;
  if (Date.now() - polledAt >= pace()) await obsPoll();
  else obsMeta();
}

let watch: Poll | undefined;

/** Runs for the page's life; called again it does nothing. */
export function startObsWatch(): void {
  if (watch) return;
  watch = startPoll(beat, { every: BEAT });
  onSignInChange(() => {
    assign(obs, nothing);
    setObsBroadcasting(false);
    asking = undefined;
    polledAt = Number.NEGATIVE_INFINITY;
    tellManager('obs');
  });
}
