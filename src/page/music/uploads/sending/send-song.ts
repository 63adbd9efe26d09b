/**
 * Sends songs as their files lie on the disk, so that the page never holds them. When the connection breaks before the
 * answer, the server may have the song all the same: the sender looks for it, or it would soon be online twice.
 */
import { type Reply, route, serverModule } from '../../../core/request';
import type { UploadRecord } from '../../../facades/music';
import { loadOwnSongs } from '../own-songs';
import { askUploads } from '../upload-requests';
import { lookAgain } from './waits';

export interface SongFields {
  title: string;
  artist: string;
  genre: string;
  /** Missing for the songs of a new album. */
  description?: string;
  rights: '1';
  /** Whether it also goes into the user's own library. */
  library: '0' | '1';
  album_id?: string;
  /** Its place in the album, from 1. */
  track_no?: string;
}

interface SendOptions {
  signal: AbortSignal;
  onProgress(share: number): void;
}
export type SongSender = (
  file: File,
  fields: SongFields,
  options: SendOptions,
) => Promise<Reply<{ id: string }>>;

const FAILED = 'Upload fehlgeschlagen';
const TEXTS = {
  offline: 'Upload abgebrochen – bitte noch einmal versuchen',
  unreadable: FAILED,
  413: 'Die Datei ist zu groß',
};
const requests = {
  song: serverModule('kavoron_uploads', { ...TEXTS, 405: FAILED }),
  album: serverModule('kavoron_uploads', TEXTS),
};

async function readOwnSongs(): Promise<readonly UploadRecord[] | undefined> {
  const { ok, items } = await loadOwnSongs();
  return ok ? items : undefined;
}

/** One for each upload dialog: it remembers what the user had online before, and what became unclear since. */
export function createSongSender(): SongSender {
  const known = readOwnSongs().then((songs) => songs && new Set(songs.map(({ id }) => id)));
  /** The titles by which files were sent that got no answer. */
  const unclear = new Map<File, string>();

  /** Answers undefined when nobody could say. */
  async function findArrived(title: string): Promise<{ id?: string } | undefined> {
    const before = await known;
    if (!before) return {};
    const songs = await lookAgain(readOwnSongs);
    return songs && (songs.find((song) => song.title === title && !before.has(song.id)) ?? {});
  }

  async function send(file: File, fields: SongFields, options: SendOptions): Promise<Reply<{ id: string }>> {
    const formerTitle = unclear.get(file);
    const former = formerTitle === undefined ? {} : await findArrived(formerTitle);
    if (!former) return { ok: false, unanswered: true, error: TEXTS.offline } as Reply<{ id: string }>;
    if (former.id) {
      const { title, artist, genre, description = '' } = fields;
      await askUploads(route`/api/uploads/${former.id}/edit`, {
        json: { title, artist, genre, description },
      });
      return { ok: true, id: former.id };
    }
    const ask = requests[fields.description === undefined ? 'album' : 'song'];
    const query = new URLSearchParams({ filename: file.name, ...fields });
    const reply = await ask<{ id: string }>(`/api/uploads?${query}`, {
      bytes: file,
      headers: { 'Content-Type': 'application/octet-stream' },
      ...options,
    });
    if (!reply.unanswered || options.signal.aborted) return reply;
    const id = (await findArrived(fields.title))?.id;
    if (id) return { ok: true, id };
    unclear.set(file, fields.title);
    return reply;
  }

  return async (file, fields, options) => {
    const reply = await send(file, fields, options);
    if (reply.ok) {
      unclear.delete(file);
      const { id } = reply;
      // Nobody waits for that list.
      if (id) void known.then((ids) => ids?.add(id));
    }
    return reply.ok || reply.error ? reply : { ...reply, error: FAILED };
  };
}
