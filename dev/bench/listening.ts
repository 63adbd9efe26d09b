/** What an evening of music costs the computer: processor time while a song plays, and memory after skipping many. */
import { spawn } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { electronArguments, electronBinary, freePort, playFirstSong } from '../program';
import { startPracticeServer } from '../server/server';
import { pageMemory } from './page-memory';
import { type BenchRow, median } from './row';
import { EMPTY_PROGRAM, firstStart } from './start';

const MINUTE = 60_000;
const ROUNDS = 4;
const SKIPS = 50;
/** Milliseconds between two skips: the song has just begun. */
const SKIP_PACE = 700;
/** The start of a song has work of its own. */
const SETTLING = 15_000;
/** The share of a core that the program may use beyond a bare page. */
const MOST_WORK = 0.15;
const MOST_MEMORY = 1.2;

interface Alone {
  pid: number;
  /** Whoever watches a page has it keep all that it loads, so nobody does so for longer than the visit. */
  visit<Result>(work: (page: Page, browser: Browser) => Promise<Result>): Promise<Result>;
  close(): Promise<void>;
}

/** Starts a program with no test that watches it. */
async function startAlone(profile: string, server: string, folder?: string): Promise<Alone> {
  const port = await freePort();
  const program = spawn(
    electronBinary(),
    [`--user-data-dir=${profile}`, `--remote-debugging-port=${port}`, ...electronArguments(folder)],
    {
      stdio: 'ignore',
      env: {
        KAVORON_HEADLESS: '1',
        KAVORON_OVERLAY_PORT: String(await freePort()),
        ...process.env,
        KAVORON_SERVER: server,
      },
    },
  );
  const ended = new Promise((resolve) => program.once('exit', resolve));
  const connect = async (): Promise<Browser> => {
    for (;;) {
      const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => undefined);
      if (browser) return browser;
      await wait(200);
    }
  };
  const alone: Alone = {
    pid: program.pid ?? 0,
    async visit(work) {
      const browser = await connect();
      try {
        const pages = browser.contexts().flatMap((context) => context.pages());
        const isSplash = (page: Page) => page.url().includes('/splash/');
        const page = pages.find((page) => !isSplash(page));
        if (!page) throw new Error('The program has no page yet');
        // The empty program never closes its loading screen, which moves all the time.
        await pages.find(isSplash)?.close();
        return await work(page, browser);
      } finally {
        await browser.close();
      }
    },
    async close() {
      program.kill();
      await ended;
    },
  };
  await wait(SETTLING);
  return alone;
}

/** The seconds of processor time that all of the program's processes but the main one have used so far. */
const workSoFar = ({ visit }: Alone): Promise<number> =>
  visit(async (_, browser) => {
    const session = await browser.newBrowserCDPSession();
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
  });

/** The share of a core. */
async function workDuring(program: Alone, time: number): Promise<number> {
  const before = await workSoFar(program);
  const startedAt = Date.now();
  await wait(time);
  return (1000 * ((await workSoFar(program)) - before)) / (Date.now() - startedAt);
}

export async function benchListening(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const { profile, removeProfile } = await firstStart(server.address, 'lena');
  const [own, bare] = [
    await startAlone(profile, server.address),
    await startAlone(`${profile}-bare`, server.address, EMPTY_PROGRAM),
  ];
  try {
    const song = await own.visit(async (page) => {
      await playFirstSong(page);
      return page.evaluate((server) => {
        const name = document.querySelector<HTMLElement>('#libraryRows [data-cover]')?.dataset['cover'];
        const token = localStorage.getItem('kavoron_auth_token');
        return `${server}/api/library/file/${encodeURIComponent(name ?? '')}?token=${token}`;
      }, server.address);
    });
    await bare.visit((page) =>
      page.evaluate((song) => {
        const audio = new Audio(song);
        audio.loop = true;
        return audio.play();
      }, song),
    );
    await wait(SETTLING);

    // Side by side, so that a busy moment strikes both.
    const works: { own: number; bare: number }[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const [ours, theirs] = await Promise.all([own, bare].map((one) => workDuring(one, MINUTE / ROUNDS)));
      works.push({ own: ours ?? Number.NaN, bare: theirs ?? Number.NaN });
    }
    const before = pageMemory(own.pid);
    await own.visit((page) =>
      page.evaluate(
        ([skips, pace]) => {
          for (let skip = 0; skip < skips; skip++) {
            setTimeout(() => document.getElementById('dtbNextBtn')?.click(), skip * pace);
          }
        },
        [SKIPS, SKIP_PACE] as const,
      ),
    );
    await wait(SKIPS * SKIP_PACE + MINUTE);
    const after = pageMemory(own.pid);

    const percent = (share: number) => `${(100 * share).toFixed(1)} %`;
    console.log(
      `A song takes ${works.map(({ own, bare }) => `${percent(own)} (${percent(bare)})`).join(', ')} of a core, in brackets a bare page; ${Math.round(before / 1024)} MB before ${SKIPS} skips, ${Math.round(after / 1024)} after`,
    );
    return [
      {
        name: 'unused part of a core while a song plays and the library shows, against a bare page',
        ratio: 1 - median(works.map(({ own, bare }) => own - bare)),
        limit: 1 - MOST_WORK,
      },
      { name: `memory before ${SKIPS} skips, against after`, ratio: before / after, limit: 1 / MOST_MEMORY },
    ];
  } finally {
    await Promise.all([own.close(), bare.close()]);
    await removeProfile();
    await server.stop();
  }
}
