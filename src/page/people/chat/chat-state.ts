/** The conversations as the page knows them, and who the friends in them are. */

import { perUser } from '../../core/session';
import { friendWith } from '../friends-data/friends-data';
import type { ChatConversation, ChatMessage, ChatReactionEntry, SharedSong } from './chat-records';

export interface Conversation {
  /** The friend's. */
  readonly id: number;
  name: string;
  avatar: string | null;
  /** By their ids, which rise with time. */
  messages: readonly ChatMessage[];
  reactions: ReadonlyMap<number, ChatReactionEntry>;
  /**
   * The highest id that a fetch has brought, by which the next one asks for more. The user's own messages come back as
   * they are sent, and may have overtaken one of the friend's.
   */
  fetchedUpTo: number;
  /** When the last fetch came, in milliseconds; 0 before the first. */
  fetchedAt: number;
  /** The friend has read the user's messages up to this one. */
  readUpTo: number;
  isTyping: boolean;
  hasOlder: boolean;
  isLoaded: boolean;
  /** False when the server says that the two are no friends any more. */
  canSend: boolean;
  /** Why it couldn't be loaded; empty otherwise. */
  problem: string;
  /** Goes with the next message. */
  share: SharedSong | null;
}

export const chat = perUser(() => ({
  open: undefined as Conversation | undefined,
  /** Those that were open since the user signed in: they show at once when they open again. */
  known: new Map<number, Conversation>(),
  list: [] as readonly ChatConversation[],
  /** Why the list couldn't be loaded; undefined until it has been asked for. */
  listProblem: undefined as string | undefined,
  /** What the list is searched for. */
  query: '',
}));

/** The conversation with this friend; `person` tells what the caller knows of them. */
export function conversationWith(
  id: number,
  person?: Partial<Pick<Conversation, 'name' | 'avatar'>>,
): Conversation {
  const { known, list } = chat();
  const found = known.get(id);
  if (found) return found;
  const { name, avatar } = person ?? friendWith(id) ?? list.find((entry) => entry.id === id) ?? {};
  const conversation: Conversation = {
    id,
    name: name ?? '',
    avatar: avatar ?? null,
    messages: [],
    reactions: new Map(),
    fetchedUpTo: 0,
    fetchedAt: 0,
    readUpTo: 0,
    isTyping: false,
    hasOlder: false,
    isLoaded: false,
    canSend: true,
    problem: '',
    share: null,
  };
  known.set(id, conversation);
  return conversation;
}
