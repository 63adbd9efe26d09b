/** The facts of an album as people read them. What isn't known leaves no trace. */
import { isolated, joinFacts, pageLanguage, t, tf } from '../../core/text';
import type { AlbumRecord, OtherAlbumRecord } from './album-record';

const TYPE: Readonly<Record<string, string>> = {
  album: 'Album',
  single: 'Single',
  ep: 'EP',
  compile: 'Compilation',
};

/** Such as "SINGLE · 2024". */
export function typeLine({ type = '', release_date: date = '' }: AlbumRecord): string {
  return joinFacts(t(TYPE[type] ?? 'Album').toLocaleUpperCase(pageLanguage()), date.slice(0, 4));
}

/** Below the card of another album: its year, and what it is unless that is an album. */
export function cardLine({ year, type = '' }: Omit<OtherAlbumRecord, 'id'>): string {
  return joinFacts(year, type !== 'album' && t(TYPE[type] ?? type).toLocaleLowerCase(pageLanguage()));
}

/** Such as "47 Min." or "5 Std. 3 Min."; empty for none. */
export function lengthText(seconds = 0): string {
  const minutes = Math.round(seconds / 60);
  if (seconds <= 0) return '';
  return minutes < 60
    ? tf('{0} Min.', minutes)
    : tf('{0} Std. {1} Min.', Math.floor(minutes / 60), minutes % 60);
}

const songsText = (count: number) => (count === 1 ? t('1 Song') : tf('{0} Songs', count));

const countOf = ({ track_count: count, tracks }: AlbumRecord) => count || (tracks?.length ?? 0);

/** An older server tells only the lengths of the songs. */
const secondsOf = ({ duration_s: total, tracks = [] }: AlbumRecord) =>
  total || tracks.reduce((sum, { duration_s: seconds = 0 }) => sum + seconds, 0);

/** Behind the artist's name. */
export function headLine(album: AlbumRecord): string {
  const count = countOf(album);
  return joinFacts(count > 0 && songsText(count), lengthText(secondsOf(album)), [album.genres].flat()[0]);
}

/** Such as "3. Mai 2024"; a text that is no such date stays as it is. */
export function dateLong(date = ''): string {
  const day = /^\d{4}-\d\d-\d\d$/.test(date) ? new Date(`${date}T12:00:00`) : undefined;
  if (!day || Number.isNaN(day.getTime())) return date;
  return isolated(day.toLocaleDateString(pageLanguage(), { day: 'numeric', month: 'long', year: 'numeric' }));
}

/** Below the songs. */
export function footLines(album: AlbumRecord): string[] {
  const count = countOf(album);
  const length = lengthText(secondsOf(album));
  const songs = count > 0 ? isolated([songsText(count), length].filter(Boolean).join(', ')) : '';
  return [dateLong(album.release_date), songs, album.label ? `© ${isolated(album.label)}` : ''].filter(
    Boolean,
  );
}
