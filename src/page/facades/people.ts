/** What friends, profiles, quests, chat, jams and shared playlists offer the rest of the page. */
import type { TrackName } from '../../shared/records';
import type { Reply } from '../core/request';
import type { Markup } from '../ui/markup/markup';

/** What is drawn around a user's picture. */
export type QuestFrame = 'neon' | 'bronze' | 'silver' | 'vinyl' | 'gold' | 'eq' | 'diamond' | 'legend';

/** What a user shows behind the name. */
export interface Flair {
  /** From 1 to 9. */
  rank: number;
  rank_name: string;
  /** The ids of the badges that the user shows, in order. */
  badges: readonly string[];
  frame: QuestFrame | null;
}

/** A picture's address is a full one, or a path on the server. */
interface Person {
  id: number;
  name: string;
  avatar: string | null;
}

export interface FriendEntry extends Person {
  online: boolean;
  playing: boolean;
  /** What the friend hears, ready to be shown. */
  track: string | null;
  /** Whether the friend plays music without saying which. */
  private: boolean;
  devices: readonly string[];
  /** Unix seconds. */
  last_seen: number | null;
  /** Whether listening along is allowed right now. */
  can_listen: boolean;
  /** Unread messages. */
  unread: number;
  flair: Flair | null;
}

export interface FriendRequestEntry extends Person {
  /** Unix seconds. */
  at: number;
  flair?: Flair | null;
}

/** `id` and `at` together tell one from another. */
export interface ListenInvitation extends Person {
  track: string;
  /** Unix seconds. */
  at: number;
}

export interface MeSummary {
  name: string;
  email: string;
  avatar: string | null;
  /** In UTC, such as "2026-11-25 18:03:00". */
  created_at: string;
  /** Who may listen along. */
  privacy: 'all' | 'friends' | 'none';
  twofa: boolean;
  stats: { tracks: number; playlists: number; friends: number; plays: number };
  flair: Flair | null;
}

export interface FriendsResponse {
  friends: readonly FriendEntry[];
  incoming: readonly FriendRequestEntry[];
  outgoing: readonly FriendRequestEntry[];
  invites: readonly ListenInvitation[];
  me: MeSummary;
  /** By which others find the user: "KAV-…". */
  code: string;
  /** Whether the server knows the chat, and how many messages are unread. */
  chat: boolean;
  chat_unread: number;
}

export interface BadgeEntry {
  id: string;
  name: string;
  desc: string;
  /** An emoji, for a badge without a picture. */
  icon: string;
  color: string;
  earned: boolean;
  /** From 0 to 1. */
  progress: number;
}

export interface ProfileResponse {
  name: string;
  avatar: string | null;
  /** In UTC, such as "2026-11-25 18:03:00". */
  created_at: string;
  plays: number;
  /** What the user hears; empty for nothing. */
  now: string;
  status: string;
  bio: string;
  /** A picture's address, or two colours in its place. */
  banner: string | null;
  c1: string | null;
  c2: string | null;
  /** Whether it is the user's own. */
  mine: boolean;
  rank: {
    level: number;
    name: string;
    color: string;
    hours: number;
    /** The next rank, empty at the highest, the hours at which it begins, and how far it is from 0 to 1. */
    next: string;
    next_hours: number;
    progress: number;
  } | null;
  quest: { level: number; streak: number; frame: QuestFrame | null } | null;
  badges: readonly BadgeEntry[];
  /** The ids of the badges behind the name, and whether the server picks them. */
  showcase: readonly string[];
  showcase_auto: boolean;
  /** Published playlists; `first` is a track whose cover they show. */
  playlists: readonly { name: string; count: number; first: TrackName }[];
}

export interface Badges {
  /** A badge's picture, or a rank's ("rank_3"); nothing for an unknown id. */
  img(id: string, size?: number, title?: string, extraClass?: string): Markup;
  /** Rank and badges as they stand behind a name, by default three of these; `right` puts them at the row's end. */
  flair(flair: Flair | null | undefined, size: number, options?: { max?: number; right?: boolean }): Markup;
  name(id: string): string;
  /** Keeps the descriptions that came with a profile. */
  learn(badges: readonly BadgeEntry[]): void;
  /** Tells of something that earns a badge and that the server can't see. */
  ping(kind: 'album' | 'smart' | 'eq'): void;
  /** German names: of the badges by their ids, and of the ranks from the first. */
  readonly NAMES: Readonly<Record<string, string>>;
  readonly RANKS: readonly string[];
}

export interface ProfileCards {
  /** Opens a user's card beside the element; what is known of a friend shows at once. */
  openCard(userId: number, anchor?: Element | null, friend?: FriendEntry | null): void;
  closeCard(): void;
  /** Adds banner, rank and badges to the card of the user's own profile. */
  decorateHero(card: HTMLElement): void;
  openEditor(badgesFirst?: boolean): void;
  /** From memory for a minute, unless a fresh one is asked for. */
  profile(userId: number, fresh?: boolean): Promise<Reply<ProfileResponse>>;
}

declare module '../core/page' {
  interface PageState {
    /** While active, a friend's music plays here and the user's own transport rests. */
    listenAlongState?: { active: boolean; userId: number | null; lastTrack: TrackName | null };
    jamState?: { inJam: boolean };
  }
  interface PageOperations {
    /** Draws the jam's view; the shared playlists add theirs while there is no jam. */
    renderJamUi?(): void;
    /** Tells the user's year in music; what leads there shows only then. */
    showYearReview?(year: number): void;
  }
}

declare global {
  interface Window {
    KavoronFriends?: {
      /** Opens the friends' page of the settings. */
      open(): void;
      reload(): Promise<void>;
      /** The last good answer; null while there is none. */
      readonly data: FriendsResponse | null;
      /** Takes a friend's messages for read, until the server says so too. */
      markRead(friendId: number): void;
    };
    /** A user's round picture with its frame. `online` adds a dot, unless it is null. */
    KavoronAvatar?: (
      name: string,
      size: number,
      online?: boolean | null,
      address?: string | null,
      frame?: QuestFrame | null,
    ) => Markup;
    /** Changes the user's own picture. */
    KavoronProfile?: { pick(): void; remove(): Promise<void> };
    KavoronProfileUI?: ProfileCards;
    KavoronBadges?: Badges;
    KavoronQuests?: { open(): void; reload(full?: boolean): Promise<void> };
    KavoronChat?: {
      /** Opens a conversation; name and picture show until the server has answered. */
      open(friendId: number, friend?: Partial<Pick<Person, 'name' | 'avatar'>>): void;
      show(): void;
      close(): void;
      /** Shows the list without a conversation. */
      list(): void;
    };
    /** Playlists that friends share, with a player of their own. */
    KavoronGemeinsam?: {
      /** Opens a list; a fresh one asks for songs at once. */
      open(listId: number, fresh?: boolean): void;
      /** Shows the user's year in music, by default the current one. */
      wrapped(year?: number): void;
      reload(): Promise<void>;
      pause(): void;
    };
  }

  interface WindowEventMap {
    /** The server was asked for the friends; the record is empty while it has sent none. */
    'kavoron-friends': CustomEvent<Partial<FriendsResponse>>;
  }
}
