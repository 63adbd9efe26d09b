/** When something was released, as people would say it today. */
import { t, tf } from '../../core/text';

const DAY = 86_400_000;

/** `date` is year, month and day with hyphens; of anything shorter only the year is known. */
export function releaseDay(date = '', now = new Date()): string {
  const [year = '', month = '', day = ''] = date.slice(0, 10).split('-');
  if (date.length < 10) return date.slice(0, 4);
  // Days are counted by the calendar, whose days aren't all equally long.
  const today = Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());
  const days = Math.round((today - Date.UTC(Number(year), Number(month) - 1, Number(day))) / DAY);
  if (days < 0) return t('erscheint bald');
  if (days === 0) return t('heute');
  if (days === 1) return t('gestern');
  if (days < 7) return tf('vor {0} Tagen', days);
  return days < 365 ? `${day}.${month}.` : year;
}
