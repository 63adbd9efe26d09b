/** What viewers write in a DJ's chat: people who are there by the clock, and accounts. */

import { keep, type World } from '../world';

interface Message {
  id: number;
  /** The writer's user id. */
  uid: number;
  name: string;
  avatar: string | null;
  text: string;
  dj: boolean;
}

interface LiveChat {
  messages: Message[];
  deleted: number[];
  muted: Set<number>;
  /** When the last invented message came, in Unix milliseconds. */
  heardUntil: number;
}

const PACE_MS = 9000;
/** So many are there when somebody looks in first. */
const BEGINNING = 9;
const FIRST_VIEWER = 8001;

const viewers = ['Ida', 'Kofi', 'Svea', 'Paul M.', 'Noor', 'Henrik'];
const texts = [
  'Guten Abend aus Kiel!',
  'Der Übergang eben 🔥',
  'Wie heißt der Song?',
  'Läuft hier gerade beim Kochen',
  'Lauter!',
  'Schöne Grüße ans Pult',
  'Genau das habe ich heute gebraucht. Danke dir, und spiel ruhig noch eine Stunde länger.',
  'Welcher Plattenspieler ist das?',
  '👏👏👏',
  'Bin neu hier, gefällt mir',
  'Bass ist perfekt',
];

const chats = keep((_: World) => new Map<number, LiveChat>());

export function chatOf(world: World, djId: number): LiveChat {
  const known = chats(world);
  const chat = known.get(djId) ?? {
    messages: [],
    deleted: [],
    muted: new Set<number>(),
    heardUntil: Date.now() - BEGINNING * PACE_MS,
  };
  known.set(djId, chat);
  for (; chat.heardUntil + PACE_MS <= Date.now(); chat.heardUntil += PACE_MS) {
    const turn = Math.floor(chat.heardUntil / PACE_MS) + djId;
    const viewer = (turn * 5) % viewers.length;
    write(chat, {
      uid: FIRST_VIEWER + viewer,
      name: viewers[viewer] ?? '',
      avatar: null,
      dj: false,
      text: texts[turn % texts.length] ?? '',
    });
  }
  return chat;
}

export function write(chat: LiveChat, message: Omit<Message, 'id'>): void {
  if (chat.muted.has(message.uid)) return;
  chat.messages.push({ ...message, id: (chat.messages.at(-1)?.id ?? 0) + 1 });
}

/** Takes away those messages that the test fits; the others see it with their next look. */
export function remove(chat: LiveChat, isMeant: (message: Message) => boolean): void {
  chat.deleted.push(...chat.messages.filter(isMeant).map(({ id }) => id));
  for (const message of chat.messages) if (isMeant(message)) message.text = '';
}
