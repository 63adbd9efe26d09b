/** The user's Echo speakers, as the server knows them since it is linked with the Amazon account. */
import type { TrackName } from '../../../../shared/records';
import { perUser } from '../../../core/session';
import type { ConnectDevice, ConnectState } from '../../../facades/account';
import type { RepeatMode } from '../../../server/player-operations';
import { connect } from '../connect-state';
import { readState } from '../read-devices';

/** What an Echo doesn't have, the server leaves out or gives as null. */
export interface EchoEntry {
  id: string;
  name: string;
  online: boolean;
  /** The server is starting music on it. */
  pending: boolean;
  playing: boolean;
  track?: TrackName | null;
  position_ms?: number;
  duration_ms?: number;
  queue?: readonly TrackName[];
  index?: number;
  shuffle?: boolean;
  repeat?: RepeatMode;
  /** From 0 to 100. */
  volume?: number | null;
  /** Unix seconds. */
  updated_at: number;
}

export interface AlexaStatus {
  ok: boolean;
  /** Missing on servers that only hand the music over to Alexa. */
  amazon_linked?: boolean;
  amazon_error?: string;
  echos?: readonly EchoEntry[];
  /** What Alexa plays, on such a server, and whether it begins by itself. */
  playing?: boolean;
  track?: TrackName;
  trigger_linked?: boolean;
}

export const echos = perUser(() => ({
  /** Null until the server has answered, and when it doesn't. */
  status: null as AlexaStatus | null,
  /** What the device menu and the account's card say of the link. */
  message: '',
  /** The user is signing in to Amazon. */
  isLinking: false,
  /** When the user last left an Echo, in Unix seconds: what played before doesn't come back by itself. */
  leftAt: 0,
}));

export const listedEchos = () => echos().status?.echos ?? [];

/** Milliseconds until the last action shows in an Echo's state. */
export const ECHO_SETTLE_TIME = 7000;

/** What the user asked for just before still changes the Echo, and the server's clock may be ahead of this one. */
export function leaveEcho(): void {
  const changes = listedEchos().map(({ updated_at: at }) => at || 0);
  echos().leftAt = Math.max((connect.lastCmdAt + ECHO_SETTLE_TIME) / 1000, Date.now() / 1000, ...changes);
}

const stateOf = ({ track, queue, index, volume, ...playback }: EchoEntry): ConnectState =>
  readState({
    ...playback,
    track_name: track,
    queue: queue ?? (track ? [track] : []),
    queue_index: index,
    volume: (volume ?? 50) / 100,
  });

export const deviceId = (echo: string) => `echo:${echo}`;

/** An Echo as one of the user's devices. */
export const deviceOf = (echo: EchoEntry): ConnectDevice => ({
  device_id: deviceId(echo.id),
  name: echo.name,
  platform: 'echo',
  echo: echo.id,
  state: stateOf(echo),
});
