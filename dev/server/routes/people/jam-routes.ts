/** Jam sessions: several people hear one queue, and the one who started it steers. */

import type { Account } from '../../accounts';
import { redirect } from '../../content';
import { Jam, type JamTrack, jams, jamsFor } from '../../people/jams';
import { type Call, openRoutes, Refusal, routes } from '../../routing';
import { coverContent } from '../../sound';
import type { World } from '../../world';

/** The jam with that code, for those who take part. */
function jamOf(world: World, account: Account, code: string): Jam {
  const jam = jams(world).get(code.toUpperCase());
  if (!jam?.has(account)) throw new Refusal('Dieser Jam ist zu Ende', 404);
  jam.see(account);
  return jam;
}

function leave(world: World, jam: Jam, account: Account): void {
  // The friends' own jam goes on without whoever came to it.
  if (jam.host === account && jam.living.length === 0) jams(world).delete(jam.code);
  jam.leave(account);
}

function trackOf({ world, account, query }: Call): JamTrack {
  const jam = jamOf(world, account, query.get('code') ?? '');
  const track = jam.queue.find(({ id }) => String(id) === query.get('track_id'));
  if (!track) throw new Refusal('Diesen Titel gibt es nicht', 404);
  return track;
}

export const jamRoutes = routes({
  'POST /api/jam/create': ({ world, account }) => {
    for (const jam of jams(world).values()) if (jam.has(account)) leave(world, jam, account);
    const jam = new Jam(account);
    jam.see(account);
    jams(world).set(jam.code, jam);
    return { code: jam.code };
  },

  'POST /api/jam/join': ({ world, account, body }) => {
    const jam = jams(world).get(body.text('code').trim().toUpperCase());
    if (!jam) throw new Refusal('Diesen Jam gibt es nicht', 404);
    jam.see(account);
    return { host_name: jam.host.name };
  },

  'GET /api/jam/list': ({ world, account }) => ({
    sessions: jamsFor(world, account).map(({ code, host, deck, people }) => ({
      code,
      host_name: host.name,
      now_playing: deck.track?.name ?? '',
      participant_count: people.length,
    })),
  }),

  'GET /api/jam/state': ({ world, account, query }) => {
    const { deck, host, people, queue } = jamOf(world, account, query.get('code') ?? '');
    const { track, isPlaying, positionMs } = deck;
    return {
      host_name: host.name,
      participant_count: people.length,
      is_host: host === account,
      queue: queue.map(({ id, name, uploadedBy }) => ({ id, name, uploaded_by_name: uploadedBy })),
      current_index: track ? queue.indexOf(track) : -1,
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
      next: () => deck.load(jam.neighbour(deck.track, 1)),
      prev: () => deck.load(jam.neighbour(deck.track, -1)),
      select: () => {
        const track = queue[body.number('index')];
        if (track) deck.load(track);
      },
      remove: () => jam.remove(body.number('track_id')),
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
    jam.upload(account, name, bytes);
    return {};
  },

  'GET /api/jam/stream': (call) => trackOf(call).sound(),
  'GET /api/jam/art': (call) => coverContent(trackOf(call), Number(call.query.get('s'))),
});

/** Where the button leads that Discord shows to everybody. */
export const jamLinkRoutes = openRoutes({
  'GET /jam/:code': ({ params }) => redirect(`kavoron://join/${encodeURIComponent(params.code)}`),
});
