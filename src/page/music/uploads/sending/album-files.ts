/** Makes an album's songs from their files: their titles, and their order. */
import { songFromFileName } from '../audio-files';

export interface SongFile {
  file: File;
  title: string;
  artist: string;
}

const MOST_SONGS = 50;

/** For instance "01 - ", "07. " or "CD2 - 05. ". */
const TRACK_NUMBER = /^\s*(?:cd\s*\d+\s*[-.]?\s*)?\d{1,3}\s*[-.)_]\s*/i;

export function songOfAlbum(fileName: string): { artist: string; title: string } {
  const name = fileName
    .replace(/\.[^.]+$/, '')
    .replace(/_+/g, ' ')
    .trim();
  // The dot stands for the ending, or a dot within the title would pass for one.
  return songFromFileName(`${name.replace(TRACK_NUMBER, '') || name}.`);
}

export function albumFromFiles(files: readonly File[]): SongFile[] {
  // Numbers count as such: 9 comes before 10.
  const order = new Intl.Collator(undefined, { numeric: true });
  return files
    .slice(0, MOST_SONGS)
    .toSorted((one, other) => order.compare(one.name, other.name))
    .map((file) => ({ file, ...songOfAlbum(file.name) }));
}

/** The one artist whom all names tell that tell any. */
export function commonArtist(songs: readonly SongFile[]): string | undefined {
  const artists = new Set(songs.map(({ artist }) => artist).filter(Boolean));
  return artists.size === 1 ? [...artists][0] : undefined;
}
