/** What the feed and the artists' pages say of songs and albums. */
import { isolated, joinFacts, pageLanguage, t, tf } from '../../core/text';
import type { FeedAlbum } from './feed-records';

const SEPARATOR = /,|&|[([]?(?<![\p{L}\p{N}])(?:feat(?:uring)?|ft)(?![\p{L}\p{N}])\.?/iu;
/** Between two names; "Doktor X" is one. */
const TIMES = /\s+x\s+/i;

/** The first of the artists in a text such as "Wellen & Wolken feat. Mira". */
export function firstArtist(text: string): string {
  const first = text.split(SEPARATOR).find((piece) => piece.trim());
  return first?.trim().split(TIMES)[0] ?? text;
}

const DAY = 86_400_000;

/** How long ago an album came out, by the calendar: "gestern", "vor 3 Tagen", "25.11.", "2024". */
export function rel(date = '', today = new Date()): string {
  if (date.length < 10) return date.slice(0, 4);
  const [year = 0, month = 0, day = 0] = date.slice(0, 10).split('-').map(Number);
  const released = Date.UTC(year, month - 1, day);
  // Who doesn't know the date writes zeros.
  if (!year || Number.isNaN(released)) return '';
  const days = (Date.UTC(today.getFullYear(), today.getMonth(), today.getDate()) - released) / DAY;
  if (days < 0) return t('erscheint bald');
  if (days === 0) return t('heute');
  if (days === 1) return t('gestern');
  if (days < 7) return tf('vor {0} Tagen', days);
  if (days >= 365) return String(year);
  const dayAndMonth = { day: '2-digit', month: '2-digit', timeZone: 'UTC' } as const;
  return isolated(new Date(released).toLocaleDateString(pageLanguage(), dayAndMonth));
}

const KINDS: Readonly<Record<string, string>> = { single: 'Single', ep: 'EP', compile: 'Compilation' };

export function kindOf({ record_type: type = '' }: FeedAlbum): string {
  return t((Object.hasOwn(KINDS, type) && KINDS[type]) || 'Album');
}

/** Such as "EP · gestern". */
export const albumFacts = (album: FeedAlbum) => joinFacts(kindOf(album), rel(album.release_date));
