/** Small functions for the texts that the page shows. */

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export function escapeHtml(text: string | null | undefined): string {
  return (text ?? '').replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}

/** Minutes and seconds, such as 3:07; an hour counts as 60 minutes. */
export function formatTime(milliseconds: number | null | undefined): string {
  const seconds = Math.max(0, Math.floor((milliseconds || 0) / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The text in the user's language, or the German text itself while the translator can't help. */
export function t(german: string): string {
  return window.KavoronI18n?.t(german) ?? german;
}

/** The word alone, where a button has an icon of its own in place of the text's sign. */
export const withoutSign = (text: string): string => text.replace(/^\P{L}+/u, '');

/** The start of a text from elsewhere: the browser takes seconds to break tens of thousands of letters into lines. */
export const cutShort = (text: string, longest = 300): string =>
  text.length > longest ? `${text.slice(0, longest)} …` : text;

/** For dates and numbers, which every language writes in its own way, but here always with the same digits. */
export const pageLanguage = (): string => `${window.KavoronI18n?.lang ?? 'de'}-u-nu-latn`;

/**
 * German can be written by hand where every millisecond counts: the browser's formatters take longer to load than the whole
 * library to draw.
 */
export const isGerman = (): boolean => pageLanguage().startsWith('de-');

/** Such as 12.345; `tf` does it by itself. */
export const grouped = (count: number): string =>
  isGerman() || count < 1000
    ? String(count).replace(/\B(?=(\d{3})+$)/g, '.')
    : count.toLocaleString(pageLanguage());

/** A number such as "4.2" with the mark that the language puts before decimals. */
export const withDecimalMark = (number: string): string =>
  number.replace('.', () => (isGerman() ? ',' : (0.5).toLocaleString(pageLanguage()).charAt(1)));

/** Letters that are read from right to left, and marks that turn the direction. */
const TURNS_DIRECTION =
  /[\u0590-\u08ff\u200f\u202a-\u202e\u2066-\u2069\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;
const ISOLATING_MARKS = /[\u2066-\u2069]/g;

/** A name within a line: one that is read from right to left would otherwise reorder what stands beside it. */
export function isolated(name: string): string {
  return TURNS_DIRECTION.test(name) ? `\u2068${name.replace(ISOLATING_MARKS, '')}\u2069` : name;
}

/**
 * Like `t`, with `{0}`, `{1}` … filled in after the translation; only to be shown, since names come `isolated` and numbers
 * as they are read. A year or a port is no such number: hand it over as a text.
 */
export function tf(german: string, ...values: (string | number)[]): string {
  const shown = values.map((value) => {
    if (typeof value === 'string') return isolated(value);
    return Number.isInteger(value) ? grouped(value) : withDecimalMark(String(value));
  });
  return (
    window.KavoronI18n?.tf(german, ...shown) ??
    german.replace(/\{(\d+)\}/g, (placeholder, index) => shown[Number(index)] ?? placeholder)
  );
}

/** What is known of something, in one line: "Band · 3:07 · 4.2 MB". */
export function joinFacts(...facts: (string | number | null | undefined | false)[]): string {
  return facts
    .filter(Boolean)
    .map((fact) => isolated(String(fact)))
    .join(' · ');
}
