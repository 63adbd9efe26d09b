/** Hearing, liking and saving the songs and albums that users publish. */

import type { UploadRecord } from '../../../../src/page/facades/music';
import type { UploadAlbumRecord } from '../../../../src/page/music/uploads/upload-records';
import type { Account } from '../../accounts';
import { shortName } from '../../people/achievements';
import { type Call, Refusal, routes } from '../../routing';
import { QUOTA, type Upload, type UploadAlbum, uploadsIn } from '../../uploads';
import type { World } from '../../world';

const personOf = ({ id, name }: Account) => ({ id, name });
const newestFirst = (one: { created: number }, other: { created: number }) => other.created - one.created;

export function songRecord(world: World, account: Account, song: Upload): UploadRecord {
  const { id, owner, title, artist, genre, description, created, duration, plays, size, status, error } =
    song;
  const album = [...uploadsIn(world).albums.values()].find(({ songs }) => songs.includes(song));
  const mine = owner === account;
  return {
    id,
    title,
    artist,
    genre,
    description,
    created,
    duration,
    plays,
    status,
    mine,
    cover: song.cover !== undefined,
    likes: song.strangers.likes + song.likedBy.size,
    liked: song.likedBy.has(account),
    in_library: song.savedBy.has(account),
    uploader: personOf(owner),
    ...(album && { album: { id: album.id, title: album.title } }),
    ...(error && { error }),
    ...(mine && { size, saves: song.strangers.saves + song.savedBy.size }),
  };
}

export function albumRecord(account: Account, album: UploadAlbum): UploadAlbumRecord {
  const { id, owner, title, artist, genre, description, year, kind, songs } = album;
  const sum = (count: (song: Upload) => number) => songs.reduce((total, song) => total + count(song), 0);
  return {
    id,
    title,
    artist,
    genre,
    description,
    year,
    kind,
    cover: album.cover !== undefined,
    count: songs.length,
    duration: sum(({ duration }) => duration),
    plays: sum(({ plays }) => plays),
    likes: sum(({ strangers, likedBy }) => strangers.likes + likedBy.size),
    mine: owner === account,
    in_library: songs.length > 0 && songs.every(({ savedBy }) => savedBy.has(account)),
    uploader: personOf(owner),
    track_ids: songs.map((song) => song.id),
  };
}

/** What the account finds: the one with the wild names also songs with such names, the one that is new here none. */
function offered<Work extends { owner: Account }>({ account }: Call, works: Iterable<Work>): Work[] {
  const isOffered = ({ owner }: Work) => owner === account || shortName(owner) !== 'wild';
  return shortName(account) === 'leer' ? [] : [...works].filter(isOffered);
}

/** Plays count less the older a song is. */
const heat = ({ plays, created }: Upload) => plays / (Date.now() / 1000 - created + 86_400);
const ORDERS: Partial<Record<string, (one: Upload, other: Upload) => number>> = {
  new: newestFirst,
  top: (one, other) => other.plays - one.plays,
};

function songOf({ world, account, params }: Call<'id'>): Upload {
  const song = uploadsIn(world).songs.get(params.id);
  if (!song || (song.status !== 'public' && song.owner !== account)) {
    throw new Refusal('Diesen Song gibt es nicht mehr', 404);
  }
  return song;
}

function albumOf({ world, params }: Call<'id'>): UploadAlbum {
  const album = uploadsIn(world).albums.get(params.id);
  if (!album) throw new Refusal('Dieses Album gibt es nicht mehr', 404);
  return album;
}

const libraryName = ({ artist, title }: Upload) => `${artist} - ${title}.mp3`;

/** Says whether the song was there before. */
export function saveToLibrary(account: Account, song: Upload): boolean {
  const { library } = account.music;
  const name = libraryName(song);
  const already = library.has(name);
  song.savedBy.add(account);
  if (!already) {
    const megabytes = Math.round(song.size / 100_000) / 10;
    library.set(name, {
      name,
      modified: Math.floor(Date.now() / 1000),
      size_mb: megabytes,
      duration_s: song.duration,
      ...(song.sample && { song: song.sample }),
    });
  }
  return already;
}

function coverOf({ cover }: Upload | UploadAlbum) {
  if (!cover) throw new Refusal('Kein Cover', 404);
  return cover();
}

export const uploadRoutes = routes({
  'GET /api/uploads/feed': (call) => {
    const { world, account, query } = call;
    const songs = offered(call, uploadsIn(world).songs.values()).filter(({ status }) => status === 'public');
    const order = ORDERS[query.get('sort') ?? ''] ?? ((one, other) => heat(other) - heat(one));
    return {
      items: songs
        .toSorted(order)
        .slice(0, Number(query.get('limit')) || 30)
        .map((song) => songRecord(world, account, song)),
      total: songs.length,
      artists: new Set(songs.map(({ artist }) => artist)).size,
    };
  },

  'GET /api/uploads/mine': ({ world, account }) => {
    const { songs, blocked } = uploadsIn(world);
    const own = [...songs.values()].filter(({ owner }) => owner === account).toSorted(newestFirst);
    return {
      items: own.map((song) => songRecord(world, account, song)),
      used: own.reduce((total, { size }) => total + size, 0),
      quota: QUOTA,
      blocked: blocked.has(account),
    };
  },

  'GET /api/uploads/:id': (call) => ({ track: songRecord(call.world, call.account, songOf(call)) }),
  'GET /api/uploads/:id/stream': (call) => songOf(call).sound(),
  'GET /api/uploads/:id/cover': (call) => coverOf(songOf(call)),

  'POST /api/uploads/:id/play': (call) => {
    songOf(call).plays++;
    return {};
  },

  'POST /api/uploads/:id/like': (call) => {
    const { likedBy } = songOf(call);
    if (call.body.flag('on')) likedBy.add(call.account);
    else likedBy.delete(call.account);
    return {};
  },

  'POST /api/uploads/:id/save': (call) => ({ already: saveToLibrary(call.account, songOf(call)) }),

  'GET /api/albums/feed': (call) => ({
    items: offered(call, uploadsIn(call.world).albums.values())
      .toSorted(newestFirst)
      .slice(0, Number(call.query.get('limit')) || 20)
      .map((album) => albumRecord(call.account, album)),
  }),

  'GET /api/albums/mine': ({ world, account }) => ({
    items: [...uploadsIn(world).albums.values()]
      .filter(({ owner }) => owner === account)
      .toSorted(newestFirst)
      .map((album) => albumRecord(account, album)),
  }),

  'GET /api/albums/:id': (call) => {
    const { world, account } = call;
    const album = albumOf(call);
    const heard = album.songs.filter(({ status }) => status === 'public' || album.owner === account);
    return {
      album: {
        ...albumRecord(account, album),
        tracks: heard.map((song) => songRecord(world, account, song)),
      },
    };
  },

  'POST /api/albums/:id/save': (call) => {
    const { title, songs } = albumOf(call);
    const names = songs.map((song) => {
      saveToLibrary(call.account, song);
      return libraryName(song);
    });
    call.account.music.playlists.set(title, { tracks: names, isPublic: false });
    return { playlist: title };
  },

  'GET /api/albums/:id/cover': (call) => coverOf(albumOf(call)),
});
