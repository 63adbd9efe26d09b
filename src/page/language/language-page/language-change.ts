/** Changes the language: what the program doesn't bring along the server translates, while the user waits. */
import { wait } from '../../../shared/wait';
import { page } from '../../core/page';
import { route } from '../../core/request';
import { restartPage } from '../../core/restart';
import { writeJson } from '../../core/storage';
import { t } from '../../core/text';
import { listOf } from '../../server/replies';
import { isBuiltIn, storeLanguage, translationKey } from '../translator/languages';

interface ServerLanguage {
  code: string;
  name: string;
}
interface TranslationReply {
  /** What is done so far. */
  dict: Record<string, unknown>;
  /** "ready" when all is done, "error" when the server has given up. */
  status: string;
  /** A percentage. */
  progress: number;
}

const NEXT_LOOK = 2500;
/** About ten minutes. */
const MOST_LOOKS = 240;
/** The server may need a while until it begins. */
const FORGIVEN_ERRORS = 4;
/** A newer translation is fetched once the page has become calm. */
const REFRESH_AFTER = 8000;

/** The languages that the server can translate into; none when it can't be asked. */
export async function serverLanguages(): Promise<readonly ServerLanguage[]> {
  try {
    const { auto } = await page.request<{ auto: ServerLanguage[] }>('/api/i18n/languages', { token: null });
    return listOf(auto, { code: 'string', name: 'string' });
  } catch {
    return [];
  }
}

/** Keeps only texts, since that is what the translator takes for granted. */
function storeTranslation(code: string, dictionary: TranslationReply['dict'] = {}): boolean {
  const texts = Object.entries(dictionary).filter(([, translation]) => typeof translation === 'string');
  if (texts.length === 0) return false;
  writeJson(translationKey(code), Object.fromEntries(texts));
  return true;
}

async function fetchTranslation(
  code: string,
  onProgress?: (percent: number) => void,
  isWanted = () => true,
): Promise<void> {
  for (let look = 0; look < MOST_LOOKS; look++) {
    const reply = await page.request<TranslationReply>(route`/api/i18n/dict/${code}`, { token: null });
    const { dict, status, progress = 0, error = t('Fehler') } = reply;
    const hasSome = storeTranslation(code, dict);
    if (!isWanted()) return;
    if (status === 'ready') {
      onProgress?.(100);
      return;
    }
    if (status === 'error' && !hasSome && look >= FORGIVEN_ERRORS) throw new Error(error);
    onProgress?.(progress);
    await wait(NEXT_LOOK);
  }
}

let newest = 0;

/** Gives up a change that still waits for its translation. */
export function keepLanguage(): void {
  newest++;
}

export async function setLang(code: string, onProgress?: (percent: number) => void): Promise<void> {
  const mine = ++newest;
  const isWanted = () => mine === newest;
  try {
    if (!isBuiltIn(code)) await fetchTranslation(code, onProgress, isWanted);
  } catch (failure) {
    if (isWanted()) throw failure;
  }
  if (!isWanted()) return;
  storeLanguage(code);
  restartPage();
}

export function startLanguageChange(): void {
  const translator = window.KavoronI18n;
  if (!translator) return;
  translator.setLang = setLang;
  if (!translator.isAuto) return;
  // It shows from the next start on.
  setTimeout(() => fetchTranslation(translator.lang).catch(() => {}), REFRESH_AFTER);
}
