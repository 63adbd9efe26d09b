/** Jam sessions: several people hear one queue, and the one who started it steers. */

import type { Account } from '../../accounts';
import { bytesContent, typeOf } from '../../content';
import { Deck } from '../../people/deck';
import { type Call, Refusal, routes } from '../../routing';
import { coverContent, soundLength } from '../../sound';
import { keep, type World } from '../../world';

interface JamTrack {
  id: number;
  name: string;
  uploadedBy: string;
  bytes: Buffer;
  durationMs: number;
}

interface Jam {
  code: string;
  host: Account;
  guests: Set<Account>;
  queue: JamTrack[];
  deck: Deck<JamTrack>;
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

/** The track so many places after the given one; the queue goes round. */
function neighbour(queue: readonly JamTrack[], track: JamTrack | undefined, places: number) {
  const index = track ? queue.indexOf(track) : -1;
  return queue[(index + places + queue.length) % queue.length];
}

function remove(jam: Jam, id: number): void {
  const { queue, deck } = jam;
  const removed = queue.find((track) => track.id === id);
  if (!removed) return;
  const following = neighbour(queue, removed, 1);
  if (deck.track === removed) {
    deck.load(following === removed ? undefined : following, { isPlaying: deck.isPlaying });
  }
  queue.splice(queue.indexOf(removed), 1);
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
    const queue: JamTrack[] = [];
    const deck = new Deck<JamTrack>((ended) => neighbour(queue, ended, 1));
    jams(world).set(code, { code, host: account, guests: new Set(), queue, deck, nextId: 1 });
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
      now_playing: jam.deck.track?.name ?? '',
      participant_count: jam.guests.size + 1,
    })),
  }),

  'GET /api/jam/state': ({ world, account, query }) => {
    const jam = jamOf(world, account, query.get('code') ?? '');
    const { track, isPlaying, positionMs } = jam.deck;
    return {
      host_name: jam.host.name,
      participant_count: jam.guests.size + 1,
      is_host: jam.host === account,
      queue: jam.queue.map(({ id, name, uploadedBy }) => ({ id, name, uploaded_by_name: uploadedBy })),
      current_index: track ? jam.queue.indexOf(track) : -1,
      playing: isPlaying,
      position_ms: positionMs,
    };
  },

  'POST /api/jam/control': ({ world, account, body }) => {
    const jam = jamOf(world, account, body.text('code'));
    if (jam.host !== account) throw new Refusal('Nur der Gastgeber steuert den Jam', 403);
    const { queue, deck } = jam;
    const actions: Readonly<Record<string, () => void>> = {
      play: () => deck.setPlaying(true),
      pause: () => deck.setPlaying(false),
      next: () => deck.load(neighbour(queue, deck.track, 1)),
      prev: () => deck.load(neighbour(queue, deck.track, -1)),
      select: () => {
        const track = queue[body.number('index')];
        if (track) deck.load(track);
      },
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
    const track = { id: jam.nextId++, name, uploadedBy: account.name, bytes, durationMs: soundLength(bytes) };
    jam.queue.push(track);
    if (!jam.deck.track) jam.deck.load(track);
    return {};
  },

  'GET /api/jam/stream': (call) => {
    const { bytes, name } = trackOf(call);
    return bytesContent(bytes, typeOf(name));
  },
  'GET /api/jam/art': (call) => coverContent(trackOf(call), Number(call.query.get('s'))),
});
