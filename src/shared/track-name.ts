/** A track's name tells its artist and title: "Artist - Title.mp3" or "Artist - Title.ytstream~<video id>". */
import type { TrackName } from './records';

const SUFFIX = /\.(?:ytstream~[A-Za-z0-9_-]*|mp3|m4a|wav|flac|opus|aac)$/i;

/** The name without its audio extension or stream suffix. */
export function stripExt(name: TrackName | null | undefined): string {
  return (name ?? '').replace(SUFFIX, '');
}

export function splitArtistTitle(name: TrackName | null | undefined): { artist: string; title: string } {
  const stripped = stripExt(name);
  const separator = stripped.indexOf(' - ');
  return separator > 0
    ? { artist: stripped.slice(0, separator), title: stripped.slice(separator + 3) }
    : { artist: '', title: stripped };
}
