/** The albums that the user has made from uploaded songs. */
import { perUser } from '../../core/session';
import { createReading } from '../../core/turns';
import { withList } from '../../server/replies';
import { UPLOAD, type UploadAlbumRecord } from './upload-records';
import { askUploads } from './upload-requests';

const held = perUser(() => ({ albums: [] as readonly UploadAlbumRecord[] }));

/** As they were read last. */
export const ownAlbums = () => held().albums;

export const loadOwnAlbums = createReading(
  () => withList(askUploads<{ items: UploadAlbumRecord[] }>('/api/albums/mine'), 'items', UPLOAD),
  ({ items }) => {
    held().albums = items;
  },
);
