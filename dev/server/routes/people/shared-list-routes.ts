/** Playlists that friends fill and rank together, and listening parties. */

import type { Account } from '../../accounts';
import { newList, sharedLists } from '../../people/all-shared-lists';
import { friendsOf } from '../../people/friends';
import { Party } from '../../people/parties';
import { isPlayable, type ListedTrack, linesFor, type SharedList, trackFor } from '../../people/shared-lists';
import { type Fields, Refusal, routes } from '../../routing';
import { audioContent, coverContent, knownTrack } from '../../sound';
import type { World } from '../../world';

const LONGEST_NAME = 60;
const LONGEST_TEXT = 500;

interface ListCall {
  world: World;
  account: Account;
  params: { id: string };
}

/** The list, for its members; who asks while listening is still at its party, which ends by the clock too. */
function listOf({ world, account, params }: ListCall, isListening = false): SharedList {
  const list = sharedLists(world).all.find(({ id }) => String(id) === params.id);
  if (!list?.members.includes(account)) throw new Refusal('Diese Playlist gibt es nicht mehr', 404);
  list.catchUp();
  if (isListening) list.party?.join(account);
  endIfOver(list);
  return list;
}

function endIfOver(list: SharedList): void {
  if (list.party?.isOver) list.party = undefined;
}

function ownedList(call: ListCall): SharedList {
  const list = listOf(call);
  if (list.owner !== call.account) throw new Refusal('Das darf nur, wem die Playlist gehört', 403);
  return list;
}

function trackOf(list: SharedList, wanted: number | string): ListedTrack {
  const track = list.tracks.find(({ id }) => id === Number(wanted));
  if (!track) throw new Refusal('Dieser Song ist nicht mehr in der Playlist', 404);
  return track;
}

function readName(body: Fields): string {
  const name = body.text('name').trim();
  if (!name) throw new Refusal('Bitte einen Namen eingeben');
  if (name.length > LONGEST_NAME) throw new Refusal('Dieser Name ist zu lang');
  return name;
}

const partyState = (list: SharedList, account: Account) => ({
  party: list.party?.stateFor(account) ?? { live: false },
});

function drop(world: World, list: SharedList): void {
  const lists = sharedLists(world);
  lists.all = lists.all.filter((other) => other !== list);
}

export const sharedListRoutes = routes({
  'GET /api/gp': ({ world, account }) => {
    const { all } = sharedLists(world);
    for (const list of all) endIfOver(list);
    return {
      lists: all
        .filter(({ members }) => members.includes(account))
        .map(({ id, name, tracks, members, party }) => ({
          id,
          name,
          track_count: tracks.length,
          party_live: party !== undefined,
          members: members.map((member) => ({ id: member.id, name: member.name })),
        })),
      invites: all.flatMap(({ id, name, invited }) => {
        const by = invited.get(account)?.by.name;
        return by === undefined ? [] : { list_id: id, name, by };
      }),
    };
  },

  'POST /api/gp': ({ world, account, body }) => {
    const { id, name } = newList(sharedLists(world), readName(body), account);
    return { list: { id, name } };
  },

  'POST /api/gp/invites/:id/:answer': ({ world, account, params }) => {
    const list = sharedLists(world).all.find(({ id }) => String(id) === params.id);
    if (!list?.invited.delete(account)) throw new Refusal('Diese Einladung gilt nicht mehr');
    if (params.answer === 'accept') list.members.push(account);
    return {};
  },

  'GET /api/gp/:id': (call) => {
    const { account } = call;
    const list = listOf(call);
    return {
      list: {
        name: list.name,
        is_owner: list.owner === account,
        members: list.members.map(({ id, name }) => ({ id, name })),
        invited: Array.from(list.invited.keys(), ({ id }) => ({ id })),
      },
      tracks: list.ranked().map((track) => trackFor(account, track)),
      ...partyState(list, account),
    };
  },

  'POST /api/gp/:id/vote': (call) => {
    const { account, body } = call;
    const track = trackOf(listOf(call), body.number('track_id'));
    const vote = ([1, 0, -1] as const).find((known) => known === body.record['v']);
    if (vote === undefined) throw new Refusal('So kann man nicht abstimmen');
    if (vote === 0) track.votes.delete(account);
    else track.votes.set(account, vote);
    return { track: trackFor(account, track) };
  },

  'POST /api/gp/:id/remove': (call) => {
    const list = listOf(call);
    const track = trackOf(list, call.body.number('track_id'));
    if (track.by !== call.account && list.owner !== call.account)
      throw new Refusal('Den Song hat jemand anderes hinzugefügt', 403);
    list.tracks = list.tracks.filter((other) => other !== track);
    list.party?.tracksChanged();
    return {};
  },

  'POST /api/gp/:id/add': (call) => {
    const list = listOf(call);
    const added = call.body.texts('tracks').filter((name) => list.add(call.account, name)).length;
    list.party?.tracksChanged();
    return { added };
  },

  'POST /api/gp/:id/invite': (call) => {
    const { world, account, body } = call;
    const list = listOf(call);
    const wanted: unknown = body.record['user_ids'];
    const ids: unknown[] = Array.isArray(wanted) ? wanted : [];
    const guests = friendsOf(world, account).filter(
      (friend) => ids.includes(friend.id) && !list.members.includes(friend) && !list.invited.has(friend),
    );
    for (const guest of guests) list.invited.set(guest, { by: account, at: Date.now() });
    return { invited: guests.length };
  },

  'POST /api/gp/:id/rename': (call) => {
    ownedList(call).name = readName(call.body);
    return {};
  },

  'POST /api/gp/:id/leave': (call) => {
    const list = listOf(call);
    list.members.splice(list.members.indexOf(call.account), 1);
    list.party?.leave(call.account);
    const [heir] = list.members;
    if (!heir) drop(call.world, list);
    else if (list.owner === call.account) list.owner = heir;
    return {};
  },

  'POST /api/gp/:id/delete': (call) => {
    drop(call.world, ownedList(call));
    return {};
  },

  'GET /api/gp/:id/chat': (call) => ({
    messages: linesFor(listOf(call), call.account, Number(call.query.get('after'))),
  }),

  'POST /api/gp/:id/chat': (call) => {
    const list = listOf(call);
    const text = call.body.text('text').trim();
    if (!text) throw new Refusal('Die Nachricht ist leer');
    if (text.length > LONGEST_TEXT) throw new Refusal('Die Nachricht ist zu lang');
    list.say(call.account, text);
    list.expectAnswer();
    return {};
  },

  'GET /api/gp/:id/stream/:track': (call) => {
    const track = trackOf(listOf(call), call.params.track);
    if (!isPlayable(track)) throw new Refusal('Dieser Song ist nicht verfügbar', 404);
    return audioContent(knownTrack(track.by, track.name)?.song);
  },

  'GET /api/gp/:id/art/:track': (call) => {
    const { name, by } = trackOf(listOf(call), call.params.track);
    return coverContent(knownTrack(by, name) ?? { name }, Number(call.query.get('s')));
  },

  'GET /api/gp/:id/party': (call) => {
    return partyState(listOf(call, true), call.account);
  },

  'POST /api/gp/:id/party/:how': (call) => {
    const { account, params, body } = call;
    const list = listOf(call);
    const { party } = list;
    if (params.how === 'start' || params.how === 'join') {
      if (!party && params.how === 'join') throw new Refusal('Die Party ist schon vorbei');
      list.party = party ?? new Party(list, account, 'with a program');
      list.party.join(account);
      return partyState(list, account);
    }
    if (params.how === 'leave') {
      party?.leave(account);
      endIfOver(list);
      return {};
    }
    if (params.how !== 'control') throw new Refusal('Das kann eine Party nicht', 404);
    if (!party) throw new Refusal('Die Party ist schon vorbei');
    if (party.host !== account) throw new Refusal('Nur der Gastgeber steuert die Party', 403);
    const actions: Readonly<Record<string, () => void>> = {
      play: () => party.play(true),
      pause: () => party.play(false),
      next: () => party.next(),
      select: () => party.select(trackOf(list, body.number('track_id'))),
      stop: () => {
        list.party = undefined;
      },
    };
    const name = body.text('action');
    const action = Object.hasOwn(actions, name) ? actions[name] : undefined;
    if (!action) throw new Refusal('Das kann eine Party nicht');
    action();
    return partyState(list, account);
  },
});
