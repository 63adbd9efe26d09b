/** What the search was asked for, and what it has found. */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import type { LinkInfo } from '../../facades/music';
import type { DiscoverAlbumRecord, DiscoverTrackRecord } from '../../server/discovery-operations';

/** Whether somebody has pasted a link, and looks for no words. */
export const isLink = (text: string) => /^(?:https?:\/\/|www\.)\S*$/i.test(text);

/** In the order in which the Tab key walks through them. */
export const TABS = {
  all: 'Alles',
  tracks: 'Titel',
  artists: 'Interpreten',
  albums: 'Alben',
  sc: 'SoundCloud',
  yt: 'YouTube',
  lib: 'Meine Bibliothek',
} as const;
export type Tab = keyof typeof TABS;
export type Platform = 'sc' | 'yt';

export interface ArtistHitRecord {
  id: string | number;
  name: string;
  picture?: string;
  fans?: number;
  /** How many of the artist's titles the user's library holds. */
  in_library?: number;
  /** Whether the name is what was asked for. */
  exact?: boolean;
}

export interface PlatformTrackRecord {
  title: string;
  artist: string;
  /** In seconds. */
  duration?: number;
  cover?: string;
  /** Missing for hits that have only a video id, or none. */
  name?: TrackName;
  vid?: string;
}

interface PlatformHits {
  /** The text last asked for. */
  q: string;
  items: readonly PlatformTrackRecord[];
  loading: boolean;
  /** Why there was no good answer; empty when there was one. */
  err: string;
}

export interface SearchState {
  open: boolean;
  /** The field's text, trimmed. */
  q: string;
  tab: Tab;
  tracks: readonly DiscoverTrackRecord[];
  albums: readonly DiscoverAlbumRecord[];
  artists: readonly ArtistHitRecord[];
  lib: readonly TrackName[];
  loading: boolean;
  /** Why the last search has failed, or part of it; empty when it hasn't. */
  problem: string;
  /** Which of the drawn items the keyboard has chosen; -1 for none. */
  sel: number;
  plat: Readonly<Record<Platform, PlatformHits>>;
  /** The link that was read last. */
  link: { url: string; busy: boolean; info: LinkInfo | null };
}

/** Whether nothing was said of the link itself: it may play later. */
export const isOutage = ({ unanswered, httpStatus = 0 }: LinkInfo) =>
  unanswered === true || httpStatus >= 500;

const platformHits = (): PlatformHits => ({ q: '', items: [], loading: false, err: '' });

const noHits = () => ({
  tracks: [],
  albums: [],
  artists: [],
  loading: false,
  problem: '',
  plat: { sc: platformHits(), yt: platformHits() },
});

const nothing = (): Omit<SearchState, 'open'> => ({
  q: '',
  tab: 'all',
  lib: [],
  sel: -1,
  link: { url: '', busy: false, info: null },
  ...noHits(),
});

export const found: SearchState = { open: false, ...nothing() };

/** What the server and the platforms found; answers that are still to come are dropped too. */
export function forgetHits(): void {
  assign(found, noHits());
}

export function forgetFound(): void {
  assign(found, nothing());
}
