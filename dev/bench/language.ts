/** Whether another language slows the program down: the start, and a large library, against the same in German. */
import { existsSync } from 'node:fs';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import type { Page } from 'playwright-core';
import { startPracticeServer } from '../server/server';
import { listedTexts } from '../texts/text-list';
import { measure, openLibrary, showLibrary } from './library';
import { type BenchRow, median } from './row';
import { firstStart, timeToReady } from './start';

const ROUNDS = 7;
const ENTRIES = 4000;
/** What German takes may become so much more. */
const LIMIT = 1 / 1.1;
const FOLDER = 'out/renderer/lang';
const FILE = `${FOLDER}/fr.js`;

/** The program's own texts and more of the kind, one in ten with a placeholder as among those. */
function madeUpDictionary(): string {
  // The program's own texts come first and invented ones fill up the rest. With 3,000 of its own,
  // 1,000 are added, and 100 of these (index 0, 10, 20 and so on) have a placeholder.
  const own = listedTexts().slice(0, ENTRIES);
  const more = Array.from({ length: ENTRIES - own.length }, (_, index) =>
    index % 10 ? `Ein weiterer Text, der ${index}.` : `Noch {0} Texte bis zum ${index}.`,
  );
  // Each translation differs from its German text by the ending, which lets firstRowsIn tell the
  // languages apart.
  const entries = Object.fromEntries([...own, ...more].map((text) => [text, `${text} (fr)`]));
  return `window.__KAV_I18N_DICT = ${JSON.stringify(entries)};`;
}

export async function benchLanguage(): Promise<BenchRow[]> {
  // The dictionary of the build is overwritten for the measurement, so its content is kept here
  // and put back at the end. If there was none, the made-up file is deleted.
  const built = existsSync(FILE) ? await readFile(FILE) : undefined;
  await mkdir(FOLDER, { recursive: true });
  await writeFile(FILE, madeUpDictionary());
  try {
    return [await compareStarts(), await compareLibraries()];
  } finally {
    if (built) await writeFile(FILE, built);
    else await rm(FILE);
  }
}

async function compareStarts(): Promise<BenchRow> {
  const server = await startPracticeServer({ accounts: ['viel'] });
  // All fourteen timed starts share this profile, so it may only be removed after the last of
  // them.
  const { profile, removeProfile } = await firstStart(server.address);
  const times: Record<string, number[]> = { 'de-DE': [], 'fr-FR': [] };
  try {
    // They take turns, so that a busy moment strikes both.
    for (let round = 0; round < ROUNDS; round++) {
      for (const [language, all] of Object.entries(times)) {
        all.push(await timeToReady({ server: server.address, profile, language }));
      }
    }
  } finally {
    await removeProfile();
    await server.stop();
  }
  // German stands above the line, so a slower French lowers the ratio: 1,000 ms against 1,050
  // gives 0.95 and keeps the limit of about 0.91, while 1,200 gives 0.83 and misses it.
  const ratio = median(times['de-DE'] ?? []) / median(times['fr-FR'] ?? []);
  return { name: 'start in French, against German', ratio, limit: LIMIT };
}

async function firstRowsIn(language: string, page: Page): Promise<number> {
  // The choice is stored first and the page then loaded anew, so that it starts in that language.
  await page.evaluate((code) => localStorage.setItem('kavoron_lang', code), language);
  await page.reload();
  await showLibrary(page);
  // True on the left means that the text came back translated. It has to be so in French and must
  // not be in German; otherwise both lists could hold times of the same language.
  if ((await page.evaluate(() => window.KavoronI18n?.t('Fehler') !== 'Fehler')) !== (language === 'fr')) {
    throw new Error(`The page isn't in the language "${language}"`);
  }
  return (await measure(page)).firstRows;
}

async function compareLibraries(): Promise<BenchRow> {
  const { page, close } = await openLibrary(50_000);
  const times: Record<string, number[]> = { de: [], fr: [] };
  try {
    for (let round = 0; round < 3; round++) {
      for (const [language, all] of Object.entries(times)) all.push(await firstRowsIn(language, page));
    }
  } finally {
    await close();
  }
  const ratio = median(times['de'] ?? []) / median(times['fr'] ?? []);
  return { name: 'first rows of 50,000 tracks in French, against German', ratio, limit: LIMIT };
}
