/** A track's name tells its artist and title: "Artist - Title.mp3" or "Artist - Title.ytstream~<video id>". */
import type { TrackName } from './records';

type Text = TrackName | null | undefined;

const STREAM_MARK = '.ytstream~';
const ENDING = /\.(?:ytstream~[\w-]*|mp3|m4a|wav|flac|opus|aac)$/i;
/** Names a track like the others, but stays in what people read. */
const OGG_ENDING = /\.ogg$/i;
/** Characters that no file system takes. */
const FORBIDDEN = /[\\/:*?"<>|]+/g;

/** The name without its audio extension or stream suffix. */
export function stripExt(name: Text): string {
  return (name ?? '').replace(ENDING, '');
}

export function splitArtistTitle(name: Text): { artist: string; title: string } {
  const stripped = stripExt(name);
  const separator = stripped.indexOf(' - ');
  return separator > 0
    ? { artist: stripped.slice(0, separator), title: stripped.slice(separator + 3) }
    : { artist: '', title: stripped };
}

/** Whether the server finds a track by this text. Of what a radio station plays, only artist and title are known. */
export const isTrackName = (text: Text): text is TrackName =>
  ENDING.test(text ?? '') || OGG_ENDING.test(text ?? '');

/** Streams belong to nobody's files. */
export const isStreamName = (name: Text): boolean => name?.includes(STREAM_MARK) ?? false;

/** Without a video id the server finds the song by artist and title. */
export function streamName(artist: string | undefined, title: string, videoId = ''): TrackName {
  const text = artist ? `${artist} - ${title}` : title;
  return text.replace(FORBIDDEN, ' ').trim() + STREAM_MARK + videoId;
}

/** The id of a stream's video; empty for a stream without one, and for a file. */
export const videoIdOf = (name: Text): string =>
  isStreamName(name) ? (name?.split(STREAM_MARK).at(-1) ?? '') : '';
