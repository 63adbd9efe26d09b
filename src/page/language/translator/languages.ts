/** Which languages there are, and which one the user has. */
import { readText, writeText } from '../../core/storage';

const LANGUAGE_KEY = 'kavoron_lang';
const CHOSEN_KEY = 'kavoron_lang_chosen';

/** Those that the program brings along, in the order in which they are offered: own name and flag. */
const LANGUAGES: readonly (readonly [code: string, name: string, flag: string])[] = [
  ['de', 'Deutsch', '🇩🇪'],
  ['en', 'English', '🇬🇧'],
  ['tr', 'Türkçe', '🇹🇷'],
  ['pl', 'Polski', '🇵🇱'],
  ['ru', 'Русский', '🇷🇺'],
  ['uk', 'Українська', '🇺🇦'],
  ['ar', 'العربية', '🇸🇦'],
  ['es', 'Español', '🇪🇸'],
  ['fr', 'Français', '🇫🇷'],
  ['it', 'Italiano', '🇮🇹'],
  ['nl', 'Nederlands', '🇳🇱'],
  ['pt', 'Português', '🇵🇹'],
];
export const builtin = Object.fromEntries(LANGUAGES.map(([code, name]) => [code, name]));
export const flags = Object.fromEntries(LANGUAGES.map(([code, , flag]) => [code, flag]));

export const isBuiltIn = (code: string) => Object.hasOwn(builtin, code);

/** English for whoever speaks none of them. */
function systemLanguage(): string {
  const [code = 'de'] = (navigator.languages[0] ?? navigator.language ?? 'de').toLowerCase().split('-');
  return isBuiltIn(code) ? code : 'en';
}

export const chosenLanguage = () => readText(LANGUAGE_KEY) || systemLanguage();

export function storeLanguage(code: string): void {
  writeText(LANGUAGE_KEY, code);
  writeText(CHOSEN_KEY, '1');
}

/** The place of a translation that the server made. */
export const translationKey = (code: string) => `kavoron_i18n_${code}`;
