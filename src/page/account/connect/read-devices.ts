/** Reads what the server says of the user's devices. They report in all versions, and what one leaves out is nothing. */
import { clamp } from '../../../shared/clamp';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import type { RepeatMode } from '../../server/player-operations';
import type { QueuePart } from './queue-excerpt';

interface ReportedState extends ConnectState {
  queue_around?: QueuePart;
}
type Presets = NonNullable<ConnectState['eq_presets']>;

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
export const numberOf = (value: unknown) => (Number.isFinite(value) ? Number(value) : 0);
export const repeatOf = (value: unknown): RepeatMode => (value === 'all' || value === 'one' ? value : 'off');

const readPresets = (found: unknown): Presets =>
  Array.isArray(found) ? found.filter((preset): preset is Presets[number] => Array.isArray(preset)) : [];

/** Of a long queue, the entries around the song that plays say more than the first ones. */
function readQueue({ queue, queue_index, queue_around }: Partial<ReportedState>) {
  const index = numberOf(queue_index);
  const part = Array.isArray(queue_around?.queue) ? queue_around : { queue, queue_index };
  const names = Array.isArray(part.queue) ? part.queue.filter((name) => typeof name === 'string') : [];
  const place = numberOf(part.queue_index);
  return { queue: names, queue_index: place, queue_start: index - place };
}

export function readState(found: unknown): ConnectState {
  const state = { ...(found as Partial<ReportedState> | null) };
  const { position_now_ms, volume, repeat, eq_presets } = state;
  return {
    ...state,
    track_name: textOf(state.track_name),
    position_ms: numberOf(state.position_ms),
    position_now_ms: numberOf(position_now_ms ?? state.position_ms),
    duration_ms: numberOf(state.duration_ms),
    playing: Boolean(state.playing),
    volume: Number.isFinite(volume) ? clamp(Number(volume)) : 1,
    ...readQueue(state),
    shuffle: Boolean(state.shuffle),
    repeat: repeatOf(repeat),
    ...(eq_presets && { eq_presets: readPresets(eq_presets) }),
  };
}

export function readDevices(found: unknown): ConnectDevice[] {
  const entries = Array.isArray(found) ? found.filter((entry) => entry instanceof Object) : [];
  return entries.map((entry: Partial<ConnectDevice>) => ({
    device_id: textOf(entry.device_id),
    name: textOf(entry.name),
    platform: entry.platform ?? 'web',
    is_self: entry.is_self === true,
    state: readState(entry.state),
  }));
}
