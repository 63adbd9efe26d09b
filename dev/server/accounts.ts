/** What an account owns, and the accounts that the practice server starts with. */

import type { TrackName } from '../../src/shared/records';
import { hostilePlaylists, hostileTracks, inventedTracks } from './invented-libraries';
import { songs } from './music/catalogue';
import type { Life } from './people/daily-lives';

export interface Track {
  name: TrackName;
  /** Unix seconds. */
  modified: number;
  size_mb: number | null;
  duration_s: number;
  /** The sample song that sounds; a track without one has a short clip. */
  song?: string;
}

export interface Playlist {
  tracks: TrackName[];
  isPublic: boolean;
}

/** A track heard to its end. */
export interface Play {
  track: TrackName;
  durationMs: number;
  /** Unix milliseconds. */
  at: number;
}

export interface Music {
  library: Map<TrackName, Track>;
  playlists: Map<string, Playlist>;
  plays: Play[];
}

/** The playlist that holds the likes. */
export const LIKES = 'Favoriten';

/** What an account begins with, besides a name. */
interface Beginning {
  /** Made on first use, so that a large account costs nothing until somebody signs in. */
  music?: () => Partial<Music>;
  life?: Life;
  isAdmin?: boolean;
  /** Signs in with a code besides the password. */
  secondFactor?: 'totp';
}

export class Account {
  /** When a program last asked something for this account, in Unix milliseconds. */
  seenAt = 0;
  /** What the person does while nobody is signed in as them. */
  life: Life | undefined;
  isAdmin: boolean;
  readonly secondFactor: Beginning['secondFactor'];
  private madeMusic: Music | undefined;

  constructor(
    readonly id: number,
    public name: string,
    public email: string,
    public password: string,
    private readonly beginning: Beginning = {},
  ) {
    this.life = beginning.life;
    this.isAdmin = beginning.isAdmin ?? false;
    this.secondFactor = beginning.secondFactor;
  }

  get music(): Music {
    this.madeMusic ??= { library: new Map(), playlists: new Map(), plays: [], ...this.beginning.music?.() };
    return this.madeMusic;
  }

  /** The account as its owner may see it. */
  get user(): { id: number; name: string; email: string } {
    return { id: this.id, name: this.name, email: this.email };
  }
}

const START = Date.UTC(2026, 0, 1) / 1000;
const DAY = 86_400;

const libraryOf = (tracks: readonly Track[]): Music['library'] =>
  new Map(tracks.map((track) => [track.name, track]));

const sampleTracks: readonly Track[] = songs.map((song, index) => ({
  name: song.trackName,
  modified: START + index * DAY,
  size_mb: Math.round(song.durationMs / 800) / 10,
  duration_s: Math.round(song.durationMs / 1000),
  song: song.id,
}));

/** Every `step`th sample track, beginning with the one at `first`. */
const pick = (first: number, step: number): TrackName[] =>
  sampleTracks.filter((_, index) => index >= first && (index - first) % step === 0).map(({ name }) => name);

function lenasMusic(): Music {
  const heard = [0, 3, 1, 0, 5, 2, 0, 3, 7, 1, 4, 0, 8, 3].flatMap((index) => sampleTracks[index] ?? []);
  return {
    library: libraryOf(sampleTracks.map((track) => ({ ...track }))),
    playlists: new Map([
      [LIKES, { tracks: pick(0, 2), isPublic: false }],
      ['Abends am Fluss', { tracks: pick(1, 3), isPublic: true }],
      ['Laufen', { tracks: pick(0, 4), isPublic: false }],
      ['Noch leer', { tracks: [], isPublic: false }],
    ]),
    plays: heard.map((track, index) => ({
      track: track.name,
      durationMs: track.duration_s * 1000,
      at: Date.now() - (heard.length - index) * 3 * 3_600_000,
    })),
  };
}

const someMusic = (first: number, end?: number) => () => ({
  library: libraryOf(sampleTracks.slice(first, end).map((track) => ({ ...track }))),
});

/** By short name. The password of all is "musik". */
const beginnings: Readonly<Record<string, Beginning & { name: string }>> = {
  lena: { name: 'Lena', music: lenasMusic },
  jonas: {
    name: 'Jonas',
    life: { device: 'Windows-App', rhythm: [['hears', 60]] },
    music: () => ({
      ...someMusic(0, 6)(),
      playlists: new Map([
        ['Küchenradio', { tracks: sampleTracks.slice(0, 4).map(({ name }) => name), isPublic: true }],
      ]),
    }),
  },
  leer: { name: 'Neu hier' },
  viel: { name: 'Viel Musik', music: () => ({ library: libraryOf(inventedTracks(10_000)) }) },
  riesig: { name: 'Riesige Sammlung', music: () => ({ library: libraryOf(inventedTracks(50_000)) }) },
  wild: {
    name: '<b>Wild</b> & "Söhne" 🎸',
    music: () => ({ library: libraryOf(hostileTracks()), playlists: hostilePlaylists() }),
  },
  mira: {
    name: 'Mira',
    music: someMusic(4),
    life: {
      device: 'Android-App',
      rhythm: [
        ['hears', 12],
        ['pauses', 3],
      ],
    },
  },
  emil: {
    name: 'Emil',
    music: someMusic(2, 9),
    life: {
      device: 'Web-Player',
      rhythm: [
        ['hears privately', 10],
        ['is there', 5],
        ['is away', 15],
      ],
    },
  },
  admin: { name: 'Verwaltung', isAdmin: true },
  nora: { name: 'Nora', music: someMusic(3), secondFactor: 'totp' },
};

export const accountNames: readonly string[] = Object.keys(beginnings);

/** The accounts with these short names; each keeps its id however few are chosen. */
export function startingAccounts(names: readonly string[] = accountNames): Account[] {
  const unknown = names.find((name) => !accountNames.includes(name));
  if (unknown !== undefined)
    throw new Error(`No account "${unknown}"; there are ${accountNames.join(', ')}.`);
  return Object.entries(beginnings).flatMap(([short, { name, ...beginning }], index) =>
    names.includes(short) ? new Account(index + 1, name, `${short}@example.org`, 'musik', beginning) : [],
  );
}
