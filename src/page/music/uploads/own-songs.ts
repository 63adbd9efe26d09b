/** The songs that the user has uploaded, whatever became of them. */

import { perUser } from '../../core/session';
import { createReading } from '../../core/turns';
import type { UploadRecord } from '../../facades/music';
import { withList } from '../../server/replies';
import { type OwnUploads, UPLOAD } from './upload-records';
import { askUploads } from './upload-requests';

const held = perUser(() => ({ uploads: undefined as OwnUploads | undefined }));

/** As they were read last; undefined before the first answer. */
export const ownUploads = () => held().uploads;

export const loadOwnSongs = createReading(
  () => withList(askUploads<OwnUploads>('/api/uploads/mine'), 'items', UPLOAD),
  ({ items, used = 0, quota = 0, blocked = false }) => {
    held().uploads = { items, used, quota, blocked };
  },
);

export const isProcessing = ({ status }: UploadRecord) => status === 'processing';
