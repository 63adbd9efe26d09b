/**
 * How soon a chat of 10,000 messages opens, against one of 50; whether scrolling through them or a new one ever stalls the
 * page; and what the chat costs while nobody writes.
 */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { friendships } from '../server/people/friends';
import { dialogueOf } from '../server/people/messages';
import { type PracticeServer, startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';
import { tasksFrom } from './tasks';

const ROUNDS = 9;
const MANY = 10_000;
const FEW = 50;
/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;
const IDLE_SECONDS = 15;
/** The share of a core's time that waiting for news may take. */
const IDLE_SHARE = 0.01;

export async function benchChat(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await bringHelper(page);
    const quiet = await idleShare(page);
    await page.locator('.tab-btn[data-view="chats"]').click();
    await open(page, write(server, FEW).id);
    // A caret that blinks has its price in any field.
    await page.evaluate(() => document.getElementById('chatText')?.blur());
    const polling = await idleShare(page);

    const times = { many: [] as number[], few: [] as number[] };
    let chat = write(server, MANY);
    for (let round = 0; round < ROUNDS; round++) {
      times.few.push(await open(page, write(server, FEW).id));
      chat = write(server, MANY);
      times.many.push(await open(page, chat.id));
    }
    await loadAll(page);
    const tasks = await tasksFrom(page, 'wheel', () => readAll(page, chat.write));
    return [
      {
        name: `opening a chat of ${MANY} messages, against ${FEW}`,
        ratio: median(times.few) / median(times.many),
        limit: 1 / 1.5,
      },
      {
        name: `scrolling through them, and a new one, against ${LONGEST_TASK} ms a task`,
        ratio: LONGEST_TASK / Math.max(...tasks),
        limit: 1,
      },
      {
        name: `an idle chat, against ${IDLE_SHARE * 100} % of a core more than an idle page`,
        ratio: IDLE_SHARE / Math.max(polling - quiet, IDLE_SHARE / 100),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Makes a new friend of Lena's, with whom she has written so many messages. */
function write({ world }: PracticeServer, count: number) {
  const lena = world.account('lena');
  if (!lena) throw new Error('There is no Lena');
  const friend = world.addAccount('Freund', `${world.accounts.length}@example.org`, 'musik');
  friendships(world).push([lena, friend]);
  const dialogue = dialogueOf(world, lena, friend);
  for (let index = 0; index < count; index++) {
    const text = `Nachricht ${index}${' und noch etwas mehr'.repeat(index % 9)}`;
    dialogue.add(index % 3 === 0 ? friend : lena, text, null, Date.now() - (count - index) * 200_000);
  }
  return { id: friend.id, write: () => dialogue.add(friend, 'Eine neue') };
}

/** Milliseconds until the newest messages are laid out. */
function open(page: Page, id: number): Promise<number> {
  return page.evaluate(async (id) => {
    const startedAt = performance.now();
    window.KavoronChat?.open(id);
    while (!document.querySelector('#chatMain .chat-message')) {
      await new Promise((resolve) => setTimeout(resolve));
    }
    document.getElementById('chatScroll')?.getBoundingClientRect();
    return performance.now() - startedAt;
  }, id);
}

async function loadAll(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const scroll = document.getElementById('chatScroll') as HTMLElement;
    while (document.querySelector('#chatOlder button')) {
      scroll.scrollTop = -scroll.scrollHeight;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  });
}

/** Scrolls from the first message to the last, and has another one come in there. */
async function readAll(page: Page, write: () => void): Promise<void> {
  await page.evaluate(async () => {
    const scroll = document.getElementById('chatScroll') as HTMLElement;
    scroll.dispatchEvent(new Event('wheel'));
    while (scroll.scrollTop < 0) {
      scroll.scrollTop += 3 * scroll.clientHeight;
      await new Promise(requestAnimationFrame);
    }
  });
  write();
  // Looking for its text would cost the page more than all the rest.
  await page.evaluate(async (count) => {
    while (document.querySelectorAll('.chat-message').length <= count) {
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    await new Promise((resolve) => setTimeout(resolve, 500));
  }, MANY);
}

/** Of the time, how much the page works while nobody does anything. */
async function idleShare(page: Page): Promise<number> {
  // What came before has to settle.
  await page.waitForTimeout(3000);
  const tasks = await tasksFrom(page, 'wheel', async () => {
    await page.evaluate(() => document.body.dispatchEvent(new Event('wheel')));
    await page.waitForTimeout(IDLE_SECONDS * 1000);
  });
  return tasks.reduce((sum, task) => sum + task, 0) / 1000 / IDLE_SECONDS;
}
