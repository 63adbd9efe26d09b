/** The few words for the user that the main process shows itself. */
import type { WebContents } from 'electron';
import { isMainPage } from '../pages';

/** Only the program's own page knows the user's language; without it the words stay German. */
export async function translatedWords(
  contents: WebContents,
  words: readonly string[],
): Promise<readonly string[]> {
  if (!isMainPage(contents.getURL())) return words;
  const translate = `${JSON.stringify(words)}.map((word) => String(window.KavoronI18n?.t(word) ?? word))`;
  try {
    return await contents.executeJavaScript(translate);
  } catch {
    return words;
  }
}
