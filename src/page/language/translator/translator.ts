/**
 * Shows the German page in the user's language, and whatever scripts add to it. It runs in the page's head, before any
 * text is there, in every window. The language stays as long as the page lives: another one restarts it.
 */
import { readJson } from '../../core/storage';
import { writeScript } from '../../ui/markup/markup';
import { builtin, chosenLanguage, flags, isBuiltIn, translationKey } from './languages';
import { createPageTranslator, sourceOf } from './page-translator';
import { createTranslation, type TranslationDictionary, untranslated } from './translate-text';

declare global {
  interface Window {
    /** Set by the language's file in `lang/`. */
    __KAV_I18N_DICT?: TranslationDictionary;
  }
}

/** The browser's own boxes show German texts too. */
function translateBoxes(t: (german: string) => string): void {
  for (const name of ['alert', 'confirm', 'prompt'] as const) {
    const show = window[name].bind(window) as (...args: unknown[]) => unknown;
    const translated = (text?: unknown, ...others: unknown[]) =>
      show(typeof text === 'string' ? t(text) : text, ...others);
    Object.assign(window, { [name]: translated });
  }
}

export function startTranslator(): void {
  const lang = chosenLanguage();
  const isAuto = !isBuiltIn(lang);
  const isGerman = lang === 'de';
  document.documentElement.lang = lang;
  // The parser waits for it, and so does every script behind this one.
  if (!isGerman && !isAuto) writeScript(`../lang/${lang}.js`);

  const stored = isAuto ? ((readJson(translationKey(lang)) ?? {}) as TranslationDictionary) : undefined;
  const dictionary = () => stored ?? window.__KAV_I18N_DICT;
  const { t, tf } = isGerman ? untranslated : createTranslation(dictionary);
  const translator = createPageTranslator(t);
  window.KavoronI18n = {
    /** Where the language's file has failed to load, the page is German, with its dates, and can be chosen anew. */
    get lang() {
      return isGerman || dictionary() ? lang : 'de';
    },
    isAuto,
    builtin,
    flags,
    t,
    src: sourceOf,
    tf: (german, ...values) => tf(german, values),
    retranslate: () => translator.walk(document.body),
  };
  if (isGerman) return;
  const stop = translator.start();
  document.addEventListener(
    'DOMContentLoaded',
    () => {
      if (dictionary()) return translateBoxes(t);
      stop();
      document.documentElement.lang = 'de';
    },
    { once: true },
  );
}
