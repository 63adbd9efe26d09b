/** What the server says of the messages between friends. */

export interface SharedSong {
  title: string;
  artist: string | null;
}

/** What a message must have. */
export const MESSAGE = { id: 'number', at: 'number', text: 'string' } as const;

export interface ChatMessage {
  /** Rises with time. */
  id: number;
  /** Unix seconds. */
  at: number;
  /** Whether the user wrote it. */
  mine: boolean;
  text: string;
  track: SharedSong | null;
  deleted: boolean;
}

/** An entry in the list of conversations; its id is the friend's. */
export interface ChatConversation {
  id: number;
  name: string;
  avatar: string | null;
  unread: number;
  /** The newest message. */
  last?: Pick<ChatMessage, 'text' | 'at' | 'mine' | 'deleted'> | null;
}

/** What the message says in a line. Only a song comes without words. */
export const summaryOf = (last: ChatConversation['last']): string => last?.text || '🎵';

/** The reactions to the message with this id. */
export interface ChatReactionEntry {
  id: number;
  /** How many people gave which emoji. */
  r: Readonly<Record<string, number>>;
  /** Those that the user gave. */
  mine: readonly string[];
}

export interface ChatPollReply {
  /** The oldest first: the newest messages, or those after the one that was named. */
  messages: readonly ChatMessage[];
  /** Whether there are messages before the first of them. */
  older: boolean;
  friend: { name: string; avatar: string | null };
  /** False when the two are no friends any more. */
  can_send: boolean;
  /** The ids of all messages that were deleted. */
  deleted: readonly number[];
  /** Those to all messages of the conversation. */
  reactions: readonly ChatReactionEntry[];
  /** The highest id of the user's own messages that the friend has read. */
  read_upto: number;
  typing: boolean;
}
