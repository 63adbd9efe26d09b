/** The shared playlists that there are, and those with which the server starts. */

import type { Account } from '../accounts';
import { keep, type World } from '../world';
import { Party } from './parties';
import { SharedList } from './shared-lists';

/** By short names, the owner first. `songs` are the first of each member's. */
const beginnings: readonly {
  name: string;
  members: readonly string[];
  songs: number;
  lines: readonly (readonly [from: string, text: string])[];
  invited?: string;
  host?: string;
}[] = [
  {
    name: 'Roadtrip ans Meer',
    members: ['lena', 'jonas', 'mira'],
    songs: 3,
    lines: [
      ['lena', 'Samstag geht’s los! Jeder packt seine Lieblingssongs rein 🚐'],
      ['jonas', 'Ich hab schon drei. Stimmt ab!'],
      ['mira', 'Für die Rückfahrt brauchen wir was Ruhiges.'],
      ['lena', 'Gute Idee 🌅'],
    ],
  },
  {
    name: 'Freitagabend',
    members: ['jonas', 'lena', 'mira', 'emil'],
    songs: 2,
    lines: [
      ['jonas', 'Ab jetzt läuft hier Musik, kommt dazu 🥳'],
      ['mira', 'Bin schon da!'],
    ],
    host: 'jonas',
  },
  { name: 'Sonntagsfrühstück', members: ['mira', 'jonas'], songs: 3, lines: [], invited: 'lena' },
  {
    name: '<b>Liste</b> & "Söhne" \u202eumgedreht',
    members: ['wild', ...Array.from({ length: 6 }, (_, index) => `wild-${index + 1}`)],
    songs: 12,
    lines: [
      ['wild-1', '<img src=x onerror=alert(1)>'],
      ['wild-2', '🎉 <b>Niemand</b> hat die Party gestartet'],
      ['wild-4', 'W'.repeat(400)],
    ],
  },
  { name: 'Alles auf einmal', members: ['viel', 'viel-1', 'viel-2', 'viel-3'], songs: 600, lines: [] },
];

interface Lists {
  all: SharedList[];
  nextId: number;
}

const MINUTE = 60_000;

export const sharedLists = keep((world: World): Lists => {
  const lists: Lists = { all: [], nextId: 1 };
  for (const { name, members, songs, lines, invited, host } of beginnings) {
    const [owner, ...others] = members.flatMap((short) => world.account(short) ?? []);
    if (!owner || owner !== world.account(members[0] ?? '')) continue;
    const list = newList(lists, name, owner);
    list.members.push(...others);
    for (const [place, member] of list.members.entries()) {
      const own = [...member.music.library.keys()].slice(place, place + songs);
      for (const track of own) {
        if (list.tracks.every((listed) => listed.name !== track))
          list.add(member, track, Date.now() - MINUTE);
      }
    }
    for (const [index, { votes }] of list.tracks.entries()) {
      for (const [place, member] of list.members.entries()) {
        if ((index * 5 + place * 3) % 7 < 3 && !votes.has(member))
          votes.set(member, index % 4 === 3 ? -1 : 1);
      }
    }
    for (const [from, text] of lines) list.say(world.account(from) ?? owner, text);
    const guest = world.account(invited ?? '');
    if (guest) list.invited.set(guest, { by: owner, at: Date.now() });
    const hosting = world.account(host ?? '');
    if (hosting) list.party = new Party(list, hosting, 'by the clock');
  }
  return lists;
});

export function newList(lists: Lists, name: string, owner: Account): SharedList {
  const list = new SharedList(lists.nextId++, name, owner);
  lists.all.push(list);
  return list;
}
