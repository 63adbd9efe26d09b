/** What friends have written to each other. Who lives by the clock answers, as long as nobody is signed in as them. */

import type {
  ChatConversation,
  ChatMessage,
  ChatReactionEntry,
  SharedSong,
} from '../../../src/page/people/chat/chat-records';
import type { Account } from '../accounts';
import { keep, type World } from '../world';
import { friendsOf } from './friends';

export interface Message {
  id: number;
  /** Unix milliseconds. */
  at: number;
  from: Account;
  text: string;
  track: SharedSong | null;
  isDeleted: boolean;
  reactions: Map<string, Set<Account>>;
}

export class Dialogue {
  readonly messages: Message[] = [];
  /** The newest message that each of the two has read. */
  readonly readUpTo = new Map<Account, number>();
  /** Until when each of them counts as typing, in Unix milliseconds. */
  readonly typingUntil = new Map<Account, number>();
  /** Is written when its time has come. */
  private answer: { at: number; from: Account; text: string } | undefined;

  add(from: Account, text: string, track: SharedSong | null = null, at = Date.now()): Message {
    const id = (this.messages.at(-1)?.id ?? 0) + 1;
    const message = { id, at, from, text, track, isDeleted: false, reactions: new Map() };
    this.messages.push(message);
    this.readUpTo.set(from, id);
    this.typingUntil.delete(from);
    return message;
  }

  answerLater(from: Account, text: string): void {
    this.answer ??= { at: Date.now() + ANSWERS_AFTER_MS, from, text };
  }

  catchUp(): void {
    if (!this.answer) return;
    const { at, from, text } = this.answer;
    if (Date.now() >= at) {
      this.answer = undefined;
      this.add(from, text, null, at);
    } else if (Date.now() >= at - TYPES_FOR_MS) {
      this.readUpTo.set(from, this.messages.at(-1)?.id ?? 0);
      this.typingUntil.set(from, at);
    }
  }

  unreadBy(reader: Account): number {
    const upTo = this.readUpTo.get(reader) ?? 0;
    return this.messages.filter(({ id, from, isDeleted }) => id > upTo && from !== reader && !isDeleted)
      .length;
  }
}

const ANSWERS_AFTER_MS = 9000;
const TYPES_FOR_MS = 5000;
const MINUTE = 60_000;

/** What was written before the server started, with the minutes since then; the last ones are still unread. */
const beginnings: readonly {
  between: readonly [string, string];
  unread: number;
  lines: readonly (readonly [from: string, minutesAgo: number, text: string])[];
}[] = [
  {
    between: ['lena', 'jonas'],
    unread: 0,
    lines: [
      ['jonas', 1530, 'Hast du am Samstag schon was vor?'],
      ['lena', 1522, 'Noch nicht. Wieso?'],
      ['jonas', 1521, 'Im Hafen spielt eine kleine Band, Eintritt frei.'],
      ['jonas', 1521, 'Ich hole dich um sieben ab, wenn du magst'],
      ['lena', 1490, 'Sehr gern! Ich bring Kuchen mit 🙂'],
      ['lena', 64, 'Dein Küchenradio läuft hier schon den ganzen Morgen'],
      ['jonas', 58, 'Das freut mich. Ich packe heute Abend noch ein paar Songs dazu.'],
    ],
  },
  {
    between: ['lena', 'mira'],
    unread: 2,
    lines: [
      ['lena', 3100, 'Welche Playlist war das gestern beim Kochen?'],
      ['mira', 190, '„Abends am Fluss“, die ist doch von dir 😄'],
      ['mira', 189, 'Hör mal ab dem dritten Song'],
    ],
  },
];

/** What the friends of the account with the wild names write. */
const HOSTILE = [
  '<img src=x onerror=alert(1)>',
  'שלום עולם (123) abc',
  'W'.repeat(900),
  '\u202eumgedreht',
  'https://example.org/"onclick="alert(1)',
  '{0} %s\n\n\nneue Zeile',
  '👩‍👩‍👧‍👦',
];

const dialogues = keep((world: World) => {
  const kept = new Map<string, Dialogue>();
  for (const { between, unread, lines } of beginnings) {
    const [one, other] = between.map((name) => world.account(name));
    if (!one || !other) continue;
    const dialogue = new Dialogue();
    for (const [name, minutes, text] of lines) {
      dialogue.add(name === between[0] ? one : other, text, null, Date.now() - minutes * MINUTE);
    }
    dialogue.readUpTo.set(one, lines.length - unread).set(other, lines.length);
    kept.set(keyOf(one, other), dialogue);
  }
  const wild = world.account('wild');
  for (const friend of wild ? friendsOf(world, wild) : []) {
    const dialogue = new Dialogue();
    for (const text of HOSTILE) dialogue.add(friend, text);
    dialogue.add(friend, '', { title: '<b>Lied</b> ohne Ende '.repeat(12), artist: '"\'><i>' });
    if (wild) kept.set(keyOf(wild, friend), dialogue);
  }
  return kept;
});

const keyOf = (one: Account, other: Account) => [one.id, other.id].toSorted((a, b) => a - b).join();

export function dialogueOf(world: World, one: Account, other: Account): Dialogue {
  const kept = dialogues(world);
  const dialogue = kept.get(keyOf(one, other)) ?? new Dialogue();
  kept.set(keyOf(one, other), dialogue);
  dialogue.catchUp();
  return dialogue;
}

export const unreadFrom = (world: World, account: Account, friend: Account): number =>
  dialogueOf(world, account, friend).unreadBy(account);

const inSeconds = (milliseconds: number): number => Math.floor(milliseconds / 1000);

/** The message as this reader gets it. */
export const messageFor = (reader: Account, message: Message): ChatMessage => ({
  id: message.id,
  at: inSeconds(message.at),
  mine: message.from === reader,
  text: message.text,
  track: message.track,
  deleted: message.isDeleted,
});

export const reactionsFor = (reader: Account, { messages }: Dialogue): ChatReactionEntry[] =>
  messages
    .filter(({ reactions }) => reactions.size > 0)
    .map(({ id, reactions }) => ({
      id,
      r: Object.fromEntries([...reactions].map(([emoji, givers]) => [emoji, givers.size])),
      mine: [...reactions].flatMap(([emoji, givers]) => (givers.has(reader) ? emoji : [])),
    }));

/** The account's conversations, the latest first. */
export function conversationsOf(
  world: World,
  account: Account,
  avatarOf: (friend: Account) => string | null,
) {
  return world.accounts
    .flatMap((friend): ChatConversation[] => {
      if (!dialogues(world).has(keyOf(account, friend))) return [];
      const dialogue = dialogueOf(world, account, friend);
      const last = dialogue.messages.at(-1);
      if (!last) return [];
      const unread = dialogue.unreadBy(account);
      const { id, name } = friend;
      return [{ id, name, avatar: avatarOf(friend), unread, last: messageFor(account, last) }];
    })
    .toSorted((one, other) => (other.last?.at ?? 0) - (one.last?.at ?? 0));
}
