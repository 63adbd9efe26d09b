/** What shared lists call a song. */
import type { TrackName } from '../../../shared/records';

const ENDING = /\.(?:ytstream~[\w-]*|mp3|m4a|wav|flac|opus|aac|ogg|webm)$/i;

export const nameOfFile = (name: TrackName): string => name.replace(ENDING, '');

export const titleOf = ({ title, track }: { title?: string; track?: TrackName }): string =>
  title || nameOfFile(track ?? '');
