/** Times as the chat tells them; all of them come in Unix seconds. */
import { isolated, pageLanguage, t } from '../../core/text';

const formatOf = (options: Intl.DateTimeFormatOptions) => {
  // Made when it is first needed: it takes a moment, which the page's start can do without.
  let format: Intl.DateTimeFormat | undefined;
  return (seconds: number) => {
    format ??= new Intl.DateTimeFormat(pageLanguage(), options);
    return isolated(format.format(seconds * 1000));
  };
};

/** Such as 14:05. */
export const clockTime = formatOf({ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
const longDay = formatOf({ weekday: 'long', day: 'numeric', month: 'long' });
const weekday = formatOf({ weekday: 'short' });
const shortDate = formatOf({ day: 'numeric', month: 'numeric' });

/** When the day begins that lies so many days after the one of this time. */
export function startOfDay(seconds: number, daysLater = 0): number {
  const date = new Date(seconds * 1000);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater).getTime() / 1000;
}

const now = () => Date.now() / 1000;

export function dayName(at: number): string {
  if (at >= startOfDay(now()) && at < startOfDay(now(), 1)) return t('Heute');
  if (at >= startOfDay(now(), -1) && at < startOfDay(now())) return t('Gestern');
  return longDay(at);
}

/** In a few letters, for the list. */
export function timeAgo(at: number): string {
  const seconds = now() - at;
  if (seconds < 60) return t('jetzt');
  if (at >= startOfDay(now())) return clockTime(at);
  return seconds < 6 * 86_400 ? weekday(at) : shortDate(at);
}
