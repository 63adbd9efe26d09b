/** What the user's devices play, and which of them this one steers: the record that all of Connect shares. */
import type { TrackName } from '../../../shared/records';
import { readText, writeText } from '../../core/storage';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import type { RepeatMode } from '../../server/player-operations';

const ID_KEY = 'kavoron_connect_device_id';
const ID_LENGTH = 20;

/** The steered device's state, as the player here shows it. */
export interface RemoteState extends ConnectState {
  /** Where the music was at the time `at`, in Unix milliseconds. */
  position_now_ms: number;
  at: number;
}

/** What the player here held before it began to show another device's music. */
interface SavedQueue {
  queue: readonly TrackName[];
  index: number;
  track: TrackName | null;
  base: readonly TrackName[];
  shuffle: boolean;
  repeat: RepeatMode;
  /** What the now-playing loop knows of the track, so that its play still counts, and counts once. */
  known: object;
}

interface ConnectModuleState {
  /** The same for every window of the program. */
  readonly deviceId: string;
  name: string;
  readonly platform: 'windows' | 'web';
  devices: readonly ConnectDevice[];
  /** The device whose music the server takes for the user's, now and at the last decision about control. */
  activeId: string | null;
  lastActiveId: string | null;
  controlling: ConnectDevice | null;
  remote: RemoteState | null;
  /** When the user last asked the steered device for something, in Unix milliseconds. */
  lastCmdAt: number;
  /** The user has left a device: it isn't steered again by itself. */
  userDetached: boolean;
  /** False while the server doesn't know Connect. */
  available: boolean;
  saved: SavedQueue | null;
  menuOpen: boolean;
}

function readDeviceId(): string {
  const stored = readText(ID_KEY);
  if (stored) return stored;
  const id = crypto.randomUUID().replaceAll('-', '').slice(0, ID_LENGTH);
  return writeText(ID_KEY, id) ? id : `pc${Date.now()}`;
}

const isDesktop = window.DesktopBridge !== undefined;

export const connect: ConnectModuleState = {
  deviceId: readDeviceId(),
  name: isDesktop ? 'Windows-PC' : 'Browser',
  platform: isDesktop ? 'windows' : 'web',
  devices: [],
  activeId: null,
  lastActiveId: null,
  controlling: null,
  remote: null,
  lastCmdAt: 0,
  userDetached: false,
  available: true,
  saved: null,
  menuOpen: false,
};

const listeners: (() => void)[] = [];

/** Calls back when devices, or what is known of them, have changed. */
export function onConnectChange(listener: () => void): void {
  listeners.push(listener);
}

export function tellConnectChange(): void {
  for (const listener of listeners) listener();
}
