/** The user's Echo speakers, as the server knows them since it is linked with the Amazon account. */
import type { TrackName } from '../../../shared/records';
import { perUser } from '../../core/session';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import type { RepeatMode } from '../../server/player-operations';

export interface EchoEntry {
  id: string;
  name: string;
  online: boolean;
  /** The server is starting music on it. */
  pending: boolean;
  playing: boolean;
  track?: TrackName;
  position_ms?: number;
  duration_ms?: number;
  queue?: readonly TrackName[];
  index?: number;
  shuffle?: boolean;
  repeat?: RepeatMode;
  /** From 0 to 100. */
  volume?: number;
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
  /** When the user last left an Echo, in Unix seconds: what played before doesn't come back by itself. */
  leftAt: 0,
}));

export const listedEchos = () => echos().status?.echos ?? [];

export const leaveEcho = () => {
  echos().leftAt = Date.now() / 1000;
};

function stateOf(echo: EchoEntry): ConnectState {
  const { track = '', queue, index = 0, volume = 50 } = echo;
  return {
    track_name: track,
    position_ms: echo.position_ms ?? 0,
    position_now_ms: echo.position_ms ?? 0,
    duration_ms: echo.duration_ms ?? 0,
    playing: Boolean(echo.playing),
    queue: queue ?? (track ? [track] : []),
    queue_index: index,
    shuffle: Boolean(echo.shuffle),
    repeat: echo.repeat ?? 'off',
    volume: volume / 100,
  };
}

/** An Echo as one of the user's devices. */
export const deviceOf = (echo: EchoEntry): ConnectDevice => ({
  ...{ device_id: `echo:${echo.id}`, name: echo.name, platform: 'echo', echo: echo.id, state: stateOf(echo) },
});
