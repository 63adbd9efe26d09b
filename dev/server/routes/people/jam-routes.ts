/** Jam sessions: several people hear one queue, and the one who started it steers. */

import type { Account } from '../../accounts';
import { bytesContent, typeOf } from '../../content';
import { type Call, Refusal, routes } from '../../routing';
import { coverContent } from '../../sound';
import { keep, type World } from '../../world';

interface JamTrack {
  id: number;
  name: string;
  uploadedBy: string;
  bytes: Buffer;
}

interface Jam {
  code: string;
  host: Account;
  guests: Set<Account>;
  queue: JamTrack[];
  current: number;
  /** Where the current track stood when it last started or stopped. */
  positionMs: number;
  /** Since when it plays, or null while it rests. */
  playingSince: number | null;
  nextId: number;
}

const jams = keep((_: World) => new Map<string, Jam>());

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

const newCode = (): string =>
  Array.from({ length: 6 }, () => LETTERS[Math.floor(Math.random() * LETTERS.length)]).join('');

/** The jam with that code, for those who take part. */
function jamOf(world: World, account: Account, code: string): Jam {
  const jam = jams(world).get(code.toUpperCase());
  if (!jam || (jam.host !== account && !jam.guests.has(account)))
    throw new Refusal('Dieser Jam ist zu Ende', 404);
  return jam;
}

const positionOf = ({ positionMs, playingSince }: Jam): number =>
  positionMs + (playingSince === null ? 0 : Date.now() - playingSince);

function moveTo(jam: Jam, index: number): void {
  if (!jam.queue[index]) return;
  Object.assign(jam, { current: index, positionMs: 0, playingSince: Date.now() });
}

function setPlaying(jam: Jam, playing: boolean): void {
  jam.positionMs = positionOf(jam);
  jam.playingSince = playing && jam.current >= 0 ? Date.now() : null;
}

function remove(jam: Jam, id: number): void {
  const index = jam.queue.findIndex((track) => track.id === id);
  if (index < 0) return;
  jam.queue.splice(index, 1);
  if (index < jam.current) jam.current -= 1;
  else if (index === jam.current) {
    jam.current = Math.min(index, jam.queue.length - 1);
    jam.positionMs = 0;
    jam.playingSince = jam.current < 0 || jam.playingSince === null ? null : Date.now();
  }
}

function leave(world: World, jam: Jam, account: Account): void {
  jam.guests.delete(account);
  if (jam.host === account) jams(world).delete(jam.code);
}

function trackOf({ world, account, query }: Call): JamTrack {
  const jam = jamOf(world, account, query.get('code') ?? '');
  const track = jam.queue.find(({ id }) => String(id) === query.get('track_id'));
  if (!track) throw new Refusal('Diesen Titel gibt es nicht', 404);
  return track;
}

export const jamRoutes = routes({
  'POST /api/jam/create': ({ world, account }) => {
    for (const jam of jams(world).values()) leave(world, jam, account);
    const code = newCode();
    const jam: Jam = {
      code,
      host: account,
      guests: new Set(),
      queue: [],
      current: -1,
      positionMs: 0,
      playingSince: null,
      nextId: 1,
    };
    jams(world).set(code, jam);
    return { code };
  },

  'POST /api/jam/join': ({ world, account, body }) => {
    const jam = jams(world).get(body.text('code').trim().toUpperCase());
    if (!jam) throw new Refusal('Diesen Jam gibt es nicht', 404);
    if (jam.host !== account) jam.guests.add(account);
    return { host_name: jam.host.name };
  },

  'GET /api/jam/list': ({ world }) => ({
    sessions: Array.from(jams(world).values(), (jam) => ({
      code: jam.code,
      host_name: jam.host.name,
      now_playing: jam.queue[jam.current]?.name ?? '',
      participant_count: jam.guests.size + 1,
    })),
  }),

  'GET /api/jam/state': ({ world, account, query }) => {
    const jam = jamOf(world, account, query.get('code') ?? '');
    return {
      host_name: jam.host.name,
      participant_count: jam.guests.size + 1,
      is_host: jam.host === account,
      queue: jam.queue.map(({ id, name, uploadedBy }) => ({ id, name, uploaded_by_name: uploadedBy })),
      current_index: jam.current,
      playing: jam.playingSince !== null,
      position_ms: positionOf(jam),
    };
  },

  'POST /api/jam/control': ({ world, account, body }) => {
    const jam = jamOf(world, account, body.text('code'));
    if (jam.host !== account) throw new Refusal('Nur der Gastgeber steuert den Jam', 403);
    const actions: Readonly<Record<string, () => void>> = {
      play: () => setPlaying(jam, true),
      pause: () => setPlaying(jam, false),
      next: () => moveTo(jam, (jam.current + 1) % jam.queue.length),
      prev: () => moveTo(jam, (jam.current + jam.queue.length - 1) % jam.queue.length),
      select: () => moveTo(jam, body.number('index')),
      remove: () => remove(jam, body.number('track_id')),
    };
    const name = body.text('action');
    const action = Object.hasOwn(actions, name) ? actions[name] : undefined;
    if (!action) throw new Refusal('Das kann ein Jam nicht');
    action();
    return {};
  },

  'POST /api/jam/leave': ({ world, account, body }) => {
    leave(world, jamOf(world, account, body.text('code')), account);
    return {};
  },

  'POST /api/jam/queue/upload': ({ world, account, query, bytes }) => {
    const jam = jamOf(world, account, query.get('code') ?? '');
    const name = query.get('name') ?? '';
    if (name === '' || bytes.length === 0) throw new Refusal('Der Titel ist leer');
    jam.queue.push({ id: jam.nextId++, name, uploadedBy: account.name, bytes });
    if (jam.current < 0) moveTo(jam, 0);
    return {};
  },

  'GET /api/jam/stream': (call) => {
    const { bytes, name } = trackOf(call);
    return bytesContent(bytes, typeOf(name));
  },
  'GET /api/jam/art': (call) => coverContent(trackOf(call), Number(call.query.get('s'))),
});
