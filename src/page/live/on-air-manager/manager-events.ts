/**
 * How the manager's parts meet: each has files of its own, and `on-air-manager.ts` starts it. There it adds what its
 * buttons do, by the names in their markup, and hears what happens elsewhere in the manager:
 *
 *     addManagerActions({ nettest: () => void netTest(true) });
 *     onManager('size', compSize);
 */
import type { Action } from '../../ui/markup/actions';
import type { EncoderReport } from '../live-stream/worker-encoder';
import type { CapturedKind } from './manager-state';

interface ManagerEvents {
  /** The view was called up, and the server has said who the user is as a DJ, or has failed to. */
  opened: [];
  /** A source was switched on, and waits for the system or the user. */
  starting: [];
  /** A source runs now, or no longer, or couldn't start. */
  source: [kind: CapturedKind | 'music'];
  /** The lists of cameras and audio inputs were read. */
  devices: [];
  /** Something of the picture's layout was chosen. */
  layout: [];
  /** Another quality or frame rate was chosen. */
  size: [];
  /** The user wants the quality to follow the connection. */
  auto: [];
  /** The set has another title. */
  title: [];
  /** Twice a second while the view shows or a broadcast runs, also when nobody sees the page. */
  beat: [];
  /** The user's broadcast has begun or ended, whether the studio or OBS sends it. */
  onAir: [isLive: boolean];
  /** The picture worker's encoder has something to say. */
  encoder: [report: EncoderReport];
  /** The server has said how the broadcast from OBS is doing. */
  obs: [];
}

type Listener<Name extends keyof ManagerEvents> = (...args: ManagerEvents[Name]) => void;

const listeners: { [Name in keyof ManagerEvents]: Listener<Name>[] } = {
  opened: [],
  starting: [],
  source: [],
  devices: [],
  layout: [],
  size: [],
  auto: [],
  title: [],
  beat: [],
  onAir: [],
  encoder: [],
  obs: [],
};

export function onManager<Name extends keyof ManagerEvents>(name: Name, listener: Listener<Name>): void {
  listeners[name].push(listener);
}

export function tellManager<Name extends keyof ManagerEvents>(
  name: Name,
  ...args: ManagerEvents[Name]
): void {
  for (const listener of listeners[name]) listener(...args);
}

const actions = new Map<string, Action>();

export function addManagerActions(added: Readonly<Record<string, Action>>): void {
  for (const [name, action] of Object.entries(added)) actions.set(name, action);
}

export const managerAction = (name: string): Action | undefined => actions.get(name);
