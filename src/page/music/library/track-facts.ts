/** What a library record says of its track. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { formatTime, isGerman, isolated, pageLanguage, tf } from '../../core/text';
import type { LibraryFileRecord } from '../../server/library-operations';

export function trackDurationSeconds({ duration_s, duration_ms = 0 }: LibraryFileRecord): number {
  return duration_s ?? Math.floor(duration_ms / 1000);
}

/** 0 for a track whose length isn't known. */
export function trackDurationSecondsFor(name: TrackName): number {
  return trackDurationSeconds(state.libraryMetaMap.get(name) ?? { name });
}

/** Minutes and seconds; empty for a track whose length isn't known. */
export function formatDurationLabel(file: LibraryFileRecord): string {
  const seconds = trackDurationSeconds(file);
  return seconds > 0 ? formatTime(seconds * 1000) : '';
}

let days: Intl.DateTimeFormat | undefined;

/** Such as 07.03.2026; empty for a track whose date isn't known. */
export function formatDay({ modified }: LibraryFileRecord): string {
  if (!modified) return '';
  const date = new Date(modified * 1000);
  if (!isGerman()) {
    days ??= new Intl.DateTimeFormat(pageLanguage(), { day: '2-digit', month: '2-digit', year: 'numeric' });
    return isolated(days.format(date));
  }
  const twoDigits = (part: number) => String(part).padStart(2, '0');
  return `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}.${date.getFullYear()}`;
}

/** Such as "48 Min" or "2 Std 5 Min". */
export function formatDurationLong(seconds: number): string {
  const minutes = Math.round(seconds / 60);
  return minutes < 60
    ? tf('{0} Min', minutes)
    : tf('{0} Std {1} Min', Math.floor(minutes / 60), minutes % 60);
}
