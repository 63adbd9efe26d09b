/** The songs and albums that the accounts have published. Their routes answer from here, and new uploads go here. */

import type { UploadRecord } from '../../src/page/facades/music';
import { splitArtistTitle } from '../../src/shared/track-name';
import type { Account } from './accounts';
import type { Content } from './content';
import { hostileTracks } from './invented-libraries';
import { songs as sampleSongs } from './music/catalogue';
import { audioContent, coverContent } from './sound';
import { keep, type World } from './world';

export const GENRES = [
  'Pop',
  'Rock',
  'Indie',
  'Hip-Hop',
  'Elektronisch',
  'House',
  'Techno',
  'Trance',
  'Akustik',
  'Jazz',
  'Klassik',
  'Sonstiges',
];
/** In bytes. */
export const MAX_FILE = 200 * 2 ** 20;
export const QUOTA = 2000 * 2 ** 20;
/** So many different people have to report a song before it is hidden. */
export const REPORTS_TO_HIDE = 3;

interface Work {
  id: string;
  owner: Account;
  title: string;
  artist: string;
  genre: string;
  description: string;
  /** Unix seconds. */
  created: number;
  cover?: () => Content;
}

export interface Upload extends Work {
  /** Of the sound, in seconds. */
  duration: number;
  /** In bytes. */
  size: number;
  status: NonNullable<UploadRecord['status']>;
  /** Why the conversion failed, in German. */
  error?: string;
  sound(): Content | Promise<Content>;
  /** The sample song that sounds, if it is one. */
  sample?: string;
  plays: number;
  /** The likes and saves of people who have no account here. */
  strangers: { likes: number; saves: number };
  likedBy: Set<Account>;
  savedBy: Set<Account>;
  reports: { reason: string; note: string; by: string }[];
}

export interface UploadAlbum extends Work {
  year: string;
  kind: 'album' | 'ep' | 'single';
  /** In the album's order. A song is in one album at most. */
  songs: Upload[];
}

const DAY = 86_400;
const now = () => Math.floor(Date.now() / 1000);

let made = 0;
/** They look like chance, but are the same in every server. */
export const newId = () => ((++made * 2_654_435_761) % 2 ** 32).toString(36);

/** A fresh upload, which nobody has heard yet. */
export function newUpload(
  upload: Omit<Upload, 'id' | 'created' | 'plays' | 'strangers' | 'likedBy' | 'savedBy' | 'reports'>,
): Upload {
  return {
    ...upload,
    id: newId(),
    created: now(),
    plays: 0,
    strangers: { likes: 0, saves: 0 },
    likedBy: new Set(),
    savedBy: new Set(),
    reports: [],
  };
}

/** Each uploader's address, and the songs: title, genre, days since the upload, plays, and what they wrote about it. */
const published: readonly {
  by: string;
  name: string;
  artist: string;
  album?: Pick<UploadAlbum, 'title' | 'kind' | 'year' | 'description'>;
  songs: readonly (readonly [title: string, genre: string, days: number, plays: number, about?: string])[];
}[] = [
  {
    by: 'jonas',
    name: 'Jonas',
    artist: 'Küchentisch Trio',
    album: {
      title: 'Drei Stühle, ein Mikrofon',
      kind: 'ep',
      year: '2026',
      description: 'An zwei Abenden bei mir in der Küche aufgenommen. Den Kühlschrank hört man ein bisschen.',
    },
    songs: [
      ['Spülmaschinenblues', 'Indie', 1, 214, 'Paul am Bass, Ayla singt die zweite Stimme.'],
      ['Montag hat zu', 'Indie', 1, 148],
      ['Teelicht', 'Akustik', 1, 97],
    ],
  },
  {
    by: 'ayla',
    name: 'Ayla Sommer',
    artist: 'Ayla Sommer',
    album: {
      title: 'Fernlicht',
      kind: 'album',
      year: '2025',
      description: 'Mein erstes Album. Danke an alle, die zugehört haben, als es noch Sprachnotizen waren.',
    },
    songs: [
      ['Rastplatz', 'Pop', 12, 1204],
      ['Fernlicht', 'Pop', 12, 1873, 'Geschrieben auf der A 7, irgendwo hinter Kassel.'],
      ['Nordausfahrt', 'Elektronisch', 12, 655],
      ['Ankommen', 'Akustik', 12, 902],
    ],
  },
  {
    by: 'paul',
    name: 'Paul Feldhaus',
    artist: 'Feldhaus',
    songs: [
      ['Getreidespeicher', 'Techno', 0, 31, 'Kicks aus einem echten Silo.'],
      ['Halbe Stunde nach Mitternacht', 'House', 6, 418],
    ],
  },
  { by: 'mira', name: 'Mira', artist: 'mira.wav', songs: [['Regen auf Wellblech', 'Elektronisch', 4, 266]] },
  {
    by: 'lena',
    name: 'Lena',
    artist: 'Lena & die Leitung',
    songs: [
      ['Warteschleife', 'Pop', 2, 83, 'Beim Warten auf den Techniker geschrieben.'],
      ['Besetztzeichen', 'Pop', 30, 341],
    ],
  },
];

const picture = (text: string) => () => coverContent({ name: text }, 600);

function sampleUpload(
  owner: Account,
  artist: string,
  place: number,
  work: readonly [string, string, number, number, string?],
) {
  const [title, genre, days, plays, description = ''] = work;
  const song = sampleSongs[place % sampleSongs.length];
  const duration = Math.round((song?.durationMs ?? 20_000) / 1000);
  return {
    ...newUpload({
      owner,
      title,
      artist,
      genre,
      description,
      duration,
      status: 'public',
      size: duration * 120_000,
      sound: () => audioContent(song?.id),
      ...(song && { sample: song.id }),
      // Not everybody has a picture.
      ...(place % 4 !== 3 && { cover: picture(`${artist} ${title}`) }),
    }),
    created: now() - days * DAY - place * 700,
    plays,
    strangers: { likes: Math.round(plays / 9), saves: Math.round(plays / 30) },
  };
}

export interface Uploads {
  songs: Map<string, Upload>;
  albums: Map<string, UploadAlbum>;
  /** Who may not upload. */
  blocked: Set<Account>;
}

export const uploadsIn = keep((world: World): Uploads => {
  const uploads: Uploads = { songs: new Map(), albums: new Map(), blocked: new Set() };
  const add = (song: Upload) => uploads.songs.set(song.id, song);
  for (const { by, name, artist, album, songs: works } of published) {
    const owner = world.account(by) ?? world.addAccount(name, `${by}@example.org`, 'musik');
    const songs = works.map((work) =>
      sampleUpload(owner, artist, uploads.songs.size + works.indexOf(work), work),
    );
    songs.forEach(add);
    const [first] = songs;
    if (!album || !first) continue;
    const id = newId();
    const { genre, created } = first;
    const cover = picture(album.title);
    uploads.albums.set(id, { ...album, id, owner, artist, genre, created, songs, cover });
  }
  const lena = world.account('lena');
  if (lena) {
    add(
      newUpload({
        owner: lena,
        title: 'Demo 7',
        artist: 'Lena',
        genre: '',
        description: '',
        duration: 0,
        size: 48_210,
        status: 'error',
        error: 'In der Datei ist kein Ton',
        sound: () => audioContent(undefined),
      }),
    );
  }
  const wild = world.account('wild');
  if (!wild) return uploads;
  for (const [index, { name, duration_s: duration }] of hostileTracks().entries()) {
    const { artist, title } = splitArtistTitle(name);
    add(
      newUpload({
        owner: wild,
        title,
        artist,
        genre: '"><b>Genre</b>',
        description: name,
        duration,
        size: duration * 120_000,
        status: 'public',
        sound: () => audioContent(undefined),
        ...(index % 2 === 0 && { cover: picture(name) }),
      }),
    );
  }
  return uploads;
});
