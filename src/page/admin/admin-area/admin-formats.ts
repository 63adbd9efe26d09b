/** How the administrators' area writes dates, sizes and times, which all their tabs share. */
import { isolated, pageLanguage, tf, withDecimalMark } from '../../core/text';

/** What the server tells as a time: Unix seconds, or text that counts as UTC unless it says otherwise. */
export type AdminDate = number | string | null | undefined;

function dateOf(date: AdminDate): Date {
  if (typeof date === 'number') return new Date(date * 1000);
  const text = (date ?? '').replace(' ', 'T');
  return new Date(/[zZ+]/.test(text.slice(10)) ? text : `${text}Z`);
}

/** Such as 05.03.26, 09:07. */
export function fmtDate(date: AdminDate): string {
  if (!date) return '–';
  const moment = dateOf(date);
  if (Number.isNaN(moment.getTime())) return String(date);
  // Arabic puts marks between the numbers, which would mix them up with the time.
  return isolated(
    moment.toLocaleString(pageLanguage(), {
      day: '2-digit',
      month: '2-digit',
      year: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      hourCycle: 'h23',
    }),
  );
}

/** Such as 09:07; empty for what is no time. */
export function fmtTime(seconds: number | null | undefined): string {
  const moment = new Date((seconds ?? Number.NaN) * 1000);
  if (Number.isNaN(moment.getTime())) return '';
  return moment.toLocaleTimeString(pageLanguage(), { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
}

export function fmtBytes(bytes: number | null | undefined): string {
  if (bytes === null || bytes === undefined) return '–';
  let [count, unit] = [bytes, 0];
  while (count >= 1024 && unit < 4) {
    count /= 1024;
    unit++;
  }
  return tf(
    ['{0} B', '{0} KB', '{0} MB', '{0} GB', '{0} TB'][unit] ?? '{0}',
    withDecimalMark(count.toFixed(unit > 2 ? 1 : 0)),
  );
}

export const fmtMegabytes = (megabytes = 0) => fmtBytes(megabytes * 2 ** 20);

export function fmtDur(seconds: number): string {
  const minutes = Math.floor(Math.max(0, seconds) / 60);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days > 0) return tf('{0} T {1} Std', days, hours % 24);
  return hours > 0 ? tf('{0} Std {1} Min', hours, minutes % 60) : tf('{0} Min', minutes);
}

/** Thousands with marks between them, as the page writes them too. */
const GROUPED = /^[1-9]\d{0,2}([.,\s])\d{3}(\1\d{3})*$/;

/** A number as somebody types it: "2.500" and "2 500" are thousands, "2,5" is not. NaN when it is none. */
export function typedNumber(text: string): number {
  const typed = text.trim();
  if (!typed) return Number.NaN;
  return Number(GROUPED.test(typed) ? typed.replace(/\D/g, '') : typed.replace(',', '.'));
}

/** How full is too full: the class of a meter. */
export function pctCls(percent: number): 'bad' | 'warn' | '' {
  if (percent >= 90) return 'bad';
  return percent >= 75 ? 'warn' : '';
}

/** A track's or a file's name without its ending. */
export const bareName = (name: string) => name.replace(/(?:\.ytstream~[\w-]*|\.[a-z\d]{2,4})$/i, '');
