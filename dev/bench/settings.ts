/** How soon the settings window shows with all of its sections, against its frame that holds none. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { tasksFrom } from './tasks';

/**
 * An odd number has a true middle: median sorts the values and takes index 4, with four rounds on
 * either side.
 */
const ROUNDS = 9;
/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;
const SECTIONS = 13;
/** On every page, besides its own ones. */
const CARDS = 6;

export async function benchSettings(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await fillSections(page);
    const full: number[] = [];
    const empty: number[] = [];
    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // The first task holds the opening click and its picture, so it alone is compared with the
      // empty frame's. The longest is sought among all tasks, those of the second click included.
      const tasks = await tasksFrom(page, 'click', () => openAndClose(page, true));
      const [emptyFrame = Number.NaN] = await tasksFrom(page, 'click', () => openAndClose(page, false));
      full.push(tasks[0] ?? Number.NaN);
      empty.push(emptyFrame);
      longest.push(Math.max(...tasks));
    }
    // With medians of 20 ms full and 12 ms empty, the first ratio is 0.6 and above its limit; a
    // longest task of 40 ms makes the second 50 / 40 = 1.25.
    return [
      {
        name: `settings with ${SECTIONS} sections, against its empty frame`,
        ratio: median(empty) / median(full),
        limit: 1 / 2,
      },
      {
        name: `opening them, against ${LONGEST_TASK} ms a task`,
        ratio: LONGEST_TASK / median(longest),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Samples stand for the sections that are still to come, and fill every page. */
function fillSections(page: Page): Promise<void> {
  return page.evaluate(
    ([sections, cards]) => {
      const settings = window.KavoronSettings;
      const list = document.getElementById('settingsNav');
      if (!settings || !list) throw new Error('There is no settings window');
      // Counts on from the entries that are there, so the constant is the total: with 9 of them,
      // the loop runs for 9 to 12.
      for (let section = list.childElementCount; section < sections; section++) {
        const title = `Bereich ${section}`;
        settings.addSection({ key: `sample${section}`, title, sub: 'Muster', color: '#5E5CE6', icon: '' });
      }
      // Comes after the new sections, so that the query can find their pages too.
      for (const shown of document.querySelectorAll('.st-page')) {
        for (let card = 0; card < cards; card++) {
          const sample = document.getElementById('layoutCard')?.cloneNode(true);
          if (sample) shown.append(sample);
        }
      }
    },
    [SECTIONS, CARDS] as const,
  );
}

/** A click from within a frame has its picture in the same task. */
function openAndClose(page: Page, withSections: boolean): Promise<void> {
  return page.evaluate(async (withSections) => {
    const boxes = ['settingsNav', 'settingsPages'].map((id) => document.getElementById(id));
    // The children are a live collection that replaceChildren would empty, so an array keeps the
    // nodes.
    const contents = boxes.map((box) => [...(box?.children ?? [])]);
    if (!withSections) for (const box of boxes) box?.replaceChildren();
    for (let click = 0; click < 2; click++) {
      await new Promise((resolve) => setTimeout(resolve, 400));
      // What follows this await runs as a microtask right after the frame's callback, before
      // layout and paint, so the click's changes are drawn in this very frame.
      await new Promise(requestAnimationFrame);
      document.querySelector<HTMLElement>('#sidebar [data-click="settings"]')?.click();
    }
    // Puts the same nodes back in their order, since the next round measures the full window
    // again.
    for (const [index, box] of boxes.entries()) box?.replaceChildren(...(contents[index] ?? []));
  }, withSections);
}
