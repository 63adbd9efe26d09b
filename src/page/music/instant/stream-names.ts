/** Names of streams: "Artist - Title.ytstream~", and behind it the song's video id, if that is known. */

import type { StreamNames } from '../../facades/music';
import { isStreamName } from '../library/track-facts';

const MARK = '.ytstream~';
/** Characters that no file system takes. */
const FORBIDDEN = /[\\/:*?"<>|]+/g;

export const S: StreamNames = {
  is: (name) => isStreamName(name ?? ''),
  disp(name) {
    const text = name ?? '';
    const end = text.lastIndexOf(MARK);
    return end < 0 ? text.replace(/\.[^.]+$/, '') : text.slice(0, end);
  },
  vid: (name) => (S.is(name) ? (name?.split(MARK).at(-1) ?? '') : ''),
  name(artist, title, vid = '') {
    const text = artist ? `${artist} - ${title}` : title;
    return text.replace(FORBIDDEN, ' ').trim() + MARK + vid;
  },
};
