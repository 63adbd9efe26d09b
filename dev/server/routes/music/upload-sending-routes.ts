/** Publishing, editing, deleting and reporting songs and albums. */
import { isAudioFile } from '../../../../src/page/music/uploads/audio-files';
import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { bytesContent, typeOf } from '../../content';
import { secondsOf } from '../../music/sound-length';
import { type Call, Refusal, routes } from '../../routing';
import {
  GENRES,
  MAX_FILE,
  newId,
  newUpload,
  QUOTA,
  REPORTS_TO_HIDE,
  type Upload,
  type UploadAlbum,
  uploadsIn,
} from '../../uploads';
import type { World } from '../../world';
import { saveToLibrary } from './upload-routes';

/** Milliseconds that the conversion takes, whatever the song: just long enough to be seen. */
const CONVERSION = 1000;
/** Where an uploaded song belongs in its album, since songs may arrive in any order. */
const places = new WeakMap<Upload, number>();

function ownSong({ world, account, params }: Call<'id'>): Upload {
  const song = uploadsIn(world).songs.get(params.id);
  if (song?.owner !== account) throw new Refusal('Das ist nicht dein Song', 403);
  return song;
}

function ownAlbum(world: World, account: Account, id: string): UploadAlbum {
  const album = uploadsIn(world).albums.get(id);
  if (album?.owner !== account) throw new Refusal('Das ist nicht dein Album', 403);
  return album;
}

const usedBy = (world: World, account: Account) =>
  [...uploadsIn(world).songs.values()]
    .filter(({ owner }) => owner === account)
    .reduce((total, { size }) => total + size, 0);

function checkFile({ world, account, bytes }: Call, name: string): void {
  if (uploadsIn(world).blocked.has(account)) throw new Refusal('Du darfst gerade nichts hochladen', 403);
  if (!isAudioFile({ name })) throw new Refusal('Dieses Format kennt Kavoron nicht', 415);
  if (bytes.length > MAX_FILE) throw new Refusal('Die Datei ist zu groß', 413);
  if (usedBy(world, account) + bytes.length > QUOTA) throw new Refusal('Dein Speicher ist voll', 413);
}

/** A song without sound comes out of it with a reason. */
function convert(song: Upload, bytes: Buffer, toLibrary: boolean): void {
  setTimeout(() => {
    const duration = secondsOf(bytes);
    if (duration === undefined) {
      assign(song, { status: 'error', error: 'In der Datei ist kein Ton' });
      return;
    }
    assign(song, { status: 'public', duration });
    if (toLibrary) saveToLibrary(song.owner, song);
  }, CONVERSION).unref();
}

function leaveAlbums(world: World, song: Upload): void {
  for (const album of uploadsIn(world).albums.values()) {
    album.songs = album.songs.filter((other) => other !== song);
  }
}

/** A song is in one album at most, so it leaves the one before. */
function setSongs(world: World, album: UploadAlbum, ids: readonly string[]): void {
  const songs = ids.flatMap((id) => uploadsIn(world).songs.get(id) ?? []);
  if (songs.some(({ owner }) => owner !== album.owner)) throw new Refusal('Das sind nicht deine Songs', 403);
  for (const song of songs) leaveAlbums(world, song);
  album.songs = songs;
  for (const [index, song] of songs.entries()) places.set(song, index + 1);
}

function albumFields({
  body,
}: Call): Pick<UploadAlbum, 'title' | 'kind' | 'artist' | 'year' | 'description'> {
  const title = body.text('title');
  if (!title) throw new Refusal('Das Album braucht einen Namen');
  const kind = (['ep', 'single'] as const).find((name) => name === body.text('kind')) ?? 'album';
  const [artist, year, description] = ['artist', 'year', 'description'].map((name) => body.text(name));
  return { title, kind, artist: artist ?? '', year: year ?? '', description: description ?? '' };
}

function deleteSong(world: World, song: Upload): void {
  leaveAlbums(world, song);
  uploadsIn(world).songs.delete(song.id);
}

const pictureOf = ({ bytes, headers }: Call) => {
  const type = headers['content-type'] ?? '';
  if (!type.startsWith('image/') || bytes.length === 0) throw new Refusal('Das ist kein Bild', 415);
  return () => bytesContent(bytes, type);
};

export const uploadSendingRoutes = routes({
  'GET /api/uploads/info': ({ world, account }) => ({
    blocked: uploadsIn(world).blocked.has(account),
    max_file: MAX_FILE,
    genres: GENRES,
    used: usedBy(world, account),
    quota: QUOTA,
  }),

  'POST /api/uploads': (call) => {
    const { world, account, query, bytes } = call;
    const field = (name: string) => query.get(name) ?? '';
    checkFile(call, field('filename'));
    if (!field('title') || field('rights') !== '1') throw new Refusal('Titel oder Bestätigung fehlt');
    const album = field('album_id') ? ownAlbum(world, account, field('album_id')) : undefined;
    const song = newUpload({
      owner: account,
      title: field('title'),
      artist: field('artist'),
      genre: field('genre'),
      description: field('description'),
      duration: 0,
      size: bytes.length,
      status: 'processing',
      sound: () => bytesContent(bytes, typeOf(field('filename'))),
    });
    uploadsIn(world).songs.set(song.id, song);
    if (album) {
      const place = Number(field('track_no')) || album.songs.length + 1;
      places.set(song, place);
      album.genre ||= song.genre;
      const next = album.songs.findIndex((other) => (places.get(other) ?? 0) > place);
      album.songs.splice(next < 0 ? album.songs.length : next, 0, song);
    }
    convert(song, bytes, field('library') === '1');
    return { id: song.id };
  },

  'POST /api/uploads/:id/cover': (call) => {
    ownSong(call).cover = pictureOf(call);
    return {};
  },

  'POST /api/uploads/:id/edit': (call) => {
    const { body } = call;
    const title = body.text('title');
    if (!title) throw new Refusal('Der Song braucht einen Titel');
    assign(ownSong(call), {
      title,
      artist: body.text('artist'),
      genre: body.text('genre'),
      description: body.text('description'),
    });
    return {};
  },

  'POST /api/uploads/:id/delete': (call) => {
    deleteSong(call.world, ownSong(call));
    return {};
  },

  'POST /api/uploads/:id/report': ({ world, account, params, body }) => {
    const song = uploadsIn(world).songs.get(params.id);
    if (!song) throw new Refusal('Diesen Song gibt es nicht mehr', 404);
    const others = song.reports.filter(({ by }) => by !== account.name);
    song.reports = [...others, { reason: body.text('reason'), note: body.text('note'), by: account.name }];
    if (song.reports.length >= REPORTS_TO_HIDE) song.status = 'hidden';
    return {};
  },

  'POST /api/albums': (call) => {
    const { world, account, body } = call;
    const album: UploadAlbum = {
      ...albumFields(call),
      id: newId(),
      owner: account,
      genre: '',
      created: Math.floor(Date.now() / 1000),
      songs: [],
    };
    setSongs(world, album, body.texts('tracks'));
    uploadsIn(world).albums.set(album.id, album);
    return { id: album.id };
  },

  'POST /api/albums/:id/cover': (call) => {
    ownAlbum(call.world, call.account, call.params.id).cover = pictureOf(call);
    return {};
  },

  'POST /api/albums/:id/edit': (call) => {
    assign(ownAlbum(call.world, call.account, call.params.id), albumFields(call));
    return {};
  },

  'POST /api/albums/:id/tracks': ({ world, account, params, body }) => {
    setSongs(world, ownAlbum(world, account, params.id), body.texts('ids'));
    return {};
  },

  'POST /api/albums/:id/delete': ({ world, account, params, body }) => {
    const album = ownAlbum(world, account, params.id);
    if (body.flag('songs')) for (const song of [...album.songs]) deleteSong(world, song);
    uploadsIn(world).albums.delete(album.id);
    return {};
  },
});
