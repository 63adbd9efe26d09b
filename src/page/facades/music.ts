/** What the library, search, instant play, albums, artists, radio and uploads offer the rest of the page. */
import type { TrackName } from '../../shared/records';
import type { ReplyRecord } from '../core/request';
import type { MovedFiles } from '../music/files-to-likes/thanks';
import type { SearchState } from '../music/search/search-state';
import type { RecommendedVideo } from '../server/discovery-operations';

/** An entry of a list to play: a track's own name, or what a stream's name is made from. */
export interface InstantPlayEntry {
  name?: TrackName;
  artist?: string;
  title?: string;
  /** The song's video; without one the server finds it. */
  vid?: string;
  cover?: string;
}

/** What the server says of a pasted link. */
export interface LinkInfo extends ReplyRecord {
  kind?: 'track' | 'playlist';
  artist?: string;
  title?: string;
  vid?: string;
  name?: TrackName;
  cover?: string;
  /** The service that the link leads to. */
  source?: string;
}

/** Makes the names of streams, and takes names apart. */
export interface StreamNames {
  is(name: TrackName | null | undefined): boolean;
  /** What people read: artist and title. */
  disp(name: TrackName | null | undefined): string;
  /** The video's id; empty when the server is to find it, and for a file. */
  vid(name: TrackName | null | undefined): string;
  name(artist: string | undefined, title: string, vid?: string): TrackName;
}

export interface InstantPlaySettings {
  /** Whether similar songs follow when the queue runs out. */
  autoplay: boolean;
  /** From 0 for songs that the user knows to 1 for new ones. */
  mix: number;
}

export interface InstantPlay {
  readonly S: StreamNames;
  /** Plays one song, and similar ones after it. With `next` (a press with Shift) it follows the current song. */
  listen(artist: string, title: string, options?: { vid?: string; next?: boolean }): Promise<void>;
  /** Plays a list from one of its entries on. `radio: false` keeps similar songs away until the list nears its end. */
  playList(
    entries: readonly InstantPlayEntry[],
    start?: number,
    options?: { radio?: boolean; radioN?: number },
  ): Promise<void>;
  /** Likes or unlikes a song, the current one unless given; `on` says what it shall be. */
  like(name?: TrackName | null, on?: boolean): Promise<void>;
  isLiked(name: TrackName | null | undefined): boolean;
  /** Always false: only the phone app keeps songs for offline use. */
  canDownload(): boolean;
  saveCur(name?: TrackName | null): Promise<void>;
  /** Replaces what follows the current song with similar songs. */
  radioNow(): Promise<void>;
  /** Adds songs similar to `seed` to the queue, or puts them in place of what follows the current song. */
  fillRadio(seed: TrackName, count?: number, replace?: boolean): Promise<void>;
  readonly cfg: InstantPlaySettings;
  /** Mixes a playlist, these tracks or the likes, with recommendations among them, and plays the result. */
  smartShuffle(options?: {
    playlist?: string;
    names?: readonly TrackName[];
    start?: TrackName;
  }): Promise<void>;
  /** The tracks that Smart Shuffle recommended. */
  readonly smartSet: ReadonlySet<TrackName>;
  /** Has the server load the songs that come next. */
  prepareAhead(): void;
  /** Has the server look streams up before somebody clicks on one; asks at most once in half an hour for each. */
  warm(names: readonly TrackName[]): void;
  /** Plays a link's song, queues it next or likes it; a playlist's link opens the import. */
  playLink(link: string, options?: { next?: boolean; like?: boolean }): Promise<LinkInfo>;
  infoForLink(link: string): Promise<LinkInfo>;
}

declare global {
  interface Window {
    KavoronSofort?: InstantPlay;
  }
}

export interface PreviewInfo {
  /** The song's id at Deezer. */
  id?: string | number | undefined;
  artist: string;
  title: string;
  /** The address of 30 seconds that came with the song. */
  preview?: string | undefined;
}

declare global {
  interface Window {
    KavoronSearch?: {
      /** Opens the search, and looks for the text if there is one. */
      open(text?: string): void;
      close(): void;
    };
    closeKavSearch?(): void;
    /** What was asked and found; only to be read. */
    KavoronSearchState?: Readonly<SearchState>;
    KavoronPreview?: {
      /** A new button that plays the song; it belongs into a cover. */
      button(info: PreviewInfo, extraClass?: string): HTMLElement;
      /** Ends a preview; the music that it paused goes on unless `resume` is false. */
      stop(resume?: boolean): void;
      isPlaying(): boolean;
    };
    /** Moves what the user downloaded into the likes, once for every account. */
    KavoronDanke?: {
      /** Does the move and says so, unless the account has it behind it. */
      run(): Promise<void>;
      show(result?: MovedFiles): void;
    };
  }
}

/** A song that a user published. */
export interface UploadRecord {
  id: string;
  title: string;
  artist: string;
  genre: string;
  description: string;
  /** In seconds. */
  duration: number;
  /** Unix seconds. */
  created: number;
  /** Whether it has a cover of its own, and a number that changes with it. */
  cover: boolean;
  v?: number;
  likes: number;
  liked: boolean;
  plays: number;
  in_library: boolean;
  mine: boolean;
  uploader: { id: number; name: string };
  album?: { id: string; title: string };
  /** "hidden" after reports, until an administrator has looked at it. */
  status?: 'processing' | 'public' | 'error' | 'hidden';
  /** Why it failed, in German. */
  error?: string;
  /** These two only of the user's own songs: how often it was saved, and its bytes. */
  saves?: number;
  size?: number;
}

/** What hits and cards tell of an album before it opens. */
export interface KnownAlbum {
  title?: string;
  artist?: string;
  cover?: string;
}

declare global {
  interface Window {
    KavoronForYou?: {
      load(refresh?: boolean): Promise<void>;
      openArtist(name: string, id?: string | number): void;
      /** Null until the server has said whether it has such a feed. */
      readonly state: { readonly available: boolean | null };
    };
    KavoronHomePreview?: {
      /** Finds out artist and song from a video's title; `artist` counts more than the title. */
      cleanTitle(title: string, artist?: string): { artist: string; title: string };
      /** Shows these videos as songs on one of the home view's shelves of recommendations. */
      decorate(shelfId: string, videos: readonly RecommendedVideo[]): void;
    };
    KavoronAlbum?: { open(id: string | number, keepStack?: boolean): Promise<void> };
    KavoronUploads?: {
      /** Opens the upload, with files if there are any. */
      open(files?: File | readonly File[]): void;
      openAlbum(id: string): void;
      refresh(): void;
      play(songs: readonly UploadRecord[], index: number): void;
    };
  }
}

declare module '../core/page' {
  interface PageState {
    radioAudioEl?: HTMLAudioElement;
  }
}
