/** Numbers and places of the listening review as people read them. */
import { pageLanguage } from '../../core/text';

/** Such as "59m" or "1h 2m". */
export function listeningTime(totalMinutes = 0): string {
  const minutes = Math.round(totalMinutes);
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

export const placeMark = (index: number): string => ['🥇', '🥈', '🥉'][index] ?? `#${index + 1}`;

/** Such as "3. Mai 2024", from Unix seconds. */
export const dayText = (seconds: number): string =>
  new Date(seconds * 1000).toLocaleDateString(pageLanguage(), {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
  });
