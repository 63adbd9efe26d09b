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

type WithCover = Pick<UploadRecord, 'id' | 'cover' | 'v'>;

/** Undefined for a song without a cover of its own. */
export const songCover = ({ id, cover, v = 0 }: WithCover) =>
  cover ? media(route`/api/uploads/${id}/cover?token=${authToken()}&v=${v}`) : undefined;

export const albumCover = ({ id, cover, v = 0 }: Pick<UploadAlbumRecord, 'id' | 'cover' | 'v'>) =>
  cover ? media(route`/api/albums/${id}/cover?token=${authToken()}&v=${v}`) : undefined;
