/** While a test uses the program in another language, this writes down which texts have stayed German. */
import { appendFile, mkdir } from 'node:fs/promises';
import type { Page } from 'playwright-core';

const FOLDER = '.cache/untranslated';

/** What the page shows now goes to a file of the language; returns how many texts there are. */
export async function noteUntranslated(page: Page): Promise<number> {
  const { lang, texts } = await page.evaluate(() => {
    const translator = window.KavoronI18n;
    const found = new Set<string>();
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const node = walker.currentNode as Text;
      const text = node.data.trim().replace(/\s+/g, ' ');
      const isNamed = node.parentElement?.closest(
        '.no-i18n, script, style, textarea, select, code, pre, svg',
      );
      if (isNamed || !/[A-Za-zÄÖÜäöüß]{2}/.test(text)) continue;
      if (translator?.src(node) === node.data) found.add(text);
    }
    return { lang: translator?.lang ?? 'de', texts: [...found] };
  });
  await mkdir(FOLDER, { recursive: true });
  await appendFile(`${FOLDER}/${lang}.txt`, `${texts.join('\n')}\n`);
  return texts.length;
}
