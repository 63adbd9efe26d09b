/** How the uploads ask the server, and the addresses of their media. */

import { API_BASE, route, serverModule } from '../../core/request';
import { authToken } from '../../core/session';
import type { UploadRecord } from '../../facades/music';
import type { UploadAlbumRecord } from './upload-records';

export const askUploads = serverModule('kavoron_uploads');

/** Elements can't send headers, so these carry the token. */
const media = (path: string) => `${API_BASE || location.origin}${path}`;

export const songStream = ({ id }: Pick<UploadRecord, 'id'>) =>
  media(route`/api/uploads/${id}/stream?token=${authToken()}`);

/** When covers were sent from here, by their paths: what has the former address shows the former picture. */
const sentAt = new Map<string, number>();

/** The path is that of the song's or the album's cover. */
export async function sendCover(path: string, picture: File) {
  const reply = await askUploads(path, { bytes: picture });
  sentAt.set(path, Date.now());
  return reply;
}

const coverAddress = (path: string, v = 0) =>
  media(path + route`?token=${authToken()}&v=${Math.max(v, sentAt.get(path) ?? 0)}`);

/** Undefined for a song without a cover of its own. */
export const songCover = ({ id, cover, v }: Pick<UploadRecord, 'id' | 'cover' | 'v'>) =>
  cover ? coverAddress(route`/api/uploads/${id}/cover`, v) : undefined;

export const albumCover = ({ id, cover, v }: Pick<UploadAlbumRecord, 'id' | 'cover' | 'v'>) =>
  cover ? coverAddress(route`/api/albums/${id}/cover`, v) : undefined;
