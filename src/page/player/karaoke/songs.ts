/** Which tracks are files that the server can take apart, align and compare, and what their names tell. */
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';

const ENDING = /\.(?:ytstream~[\w-]*|mp3|m4a|wav|flac|opus|aac|ogg)$/i;

export const isFile = (name: TrackName | null | undefined): name is TrackName => ENDING.test(name ?? '');

export const withoutEnding = (name: TrackName): string => name.replace(ENDING, '');

export const songOf = (name: TrackName) => splitArtistTitle(withoutEnding(name));
