/** Starts the built program, on Electron's own binary or on the stand-in for it, and finds its windows. */
import { mkdtemp, rm } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { _electron, type ElectronApplication, type Page } from 'playwright-core';

const projectFolder = fileURLToPath(new URL('..', import.meta.url));
export const standIn = join(projectFolder, 'dev/electron/electron');

/**
 * Tests, benchmarks and pictures run on the stand-in, which needs no display; `npm start` wants Electron's own binary.
 * `KAVORON_ELECTRON` names another one for all of them.
 */
export function electronBinary(wantsOwn = process.platform !== 'linux'): string {
  return process.env['KAVORON_ELECTRON'] || (wantsOwn && ownBinary()) || standIn;
}

/** Electron's own binary: from Node.js 22.12 on, its package fetches it when it is first asked for. */
function ownBinary(): string | undefined {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 22 || (major === 22 && minor < 12)) return undefined;
  try {
    const binary: unknown = createRequire(import.meta.url)('electron');
    return typeof binary === 'string' ? binary : undefined;
  } catch {
    console.log("Electron's binary can't be fetched here; the program runs on an installed Chromium.");
    return undefined;
  }
}

/** What Electron needs on its command line besides the program: as root, Chromium's sandbox doesn't start. */
export function electronArguments(folder = projectFolder): string[] {
  return process.getuid?.() === 0 ? ['--no-sandbox', folder] : [folder];
}

/** The longest that a window may take to open, in milliseconds. */
const OPEN_TIME = 20_000;

/** Programs that run side by side can't listen on the same port. */
export function freePort(): Promise<number> {
  const server = createServer();
  return new Promise((resolve) =>
    server.listen(0, '127.0.0.1', () => {
      const { port } = server.address() as AddressInfo;
      server.close(() => resolve(port));
    }),
  );
}

export type WindowName = 'splash' | 'main' | 'mini' | 'equalizer' | 'other';

function nameOf(page: Page): WindowName | undefined {
  const address = URL.canParse(page.url()) ? new URL(page.url()) : undefined;
  if (!address || address.protocol === 'about:') return undefined;
  if (address.pathname.endsWith('/splash/index.html')) return 'splash';
  if (!address.pathname.endsWith('/page/index.html')) return 'other';
  if (address.searchParams.has('miniPlayer')) return 'mini';
  return address.searchParams.has('equalizerWindow') ? 'equalizer' : 'main';
}

export interface Program {
  /** The main process, and everything that Playwright offers for it. */
  app: ElectronApplication;
  /** The folder of the user's data; hand it to another start to go on where this one ended. */
  profile: string;
  /** The page of a window, as soon as that is open. */
  page(name: WindowName): Promise<Page>;
  close(): Promise<void>;
  removeProfile(): Promise<void>;
}

export interface ProgramOptions {
  /** The central server's address. */
  server?: string;
  /** More for Chromium's command line. */
  switches?: readonly string[];
  /** Where the built program lies. */
  folder?: string;
  profile?: string;
  /** Leaves the user's data for another start; call `removeProfile` in the end. */
  keepProfile?: boolean;
  /** Shows a new profile's user what greets new ones: the guided tour, and what the version brings. */
  greets?: boolean;
  /** What the pages' `navigator.language` says; German unless given. */
  language?: string;
  /** Arguments after the program's own, such as a join link. */
  args?: readonly string[];
  env?: Readonly<Record<string, string>>;
}

/** Otherwise the guided tour and the news of the version would come up in the middle of a test. */
function markGreeted(page: Page): Promise<void> {
  return page.evaluate(() => {
    localStorage.setItem('kavoron_tour_done', '1');
    localStorage.setItem('kavoron_changelog_seen', '999');
  });
}

/** Around a holiday its look would make every test of that day slower, and its pictures different. */
function keepSeasonsAway(page: Page): Promise<void> {
  return page.evaluate(() => {
    localStorage.setItem('kavoron_season_preview', 'none');
    window.KavoronSeason?.apply();
  });
}

export async function startProgram(options: ProgramOptions = {}): Promise<Program> {
  const { server, language = 'de-DE', args = [], keepProfile = options.profile !== undefined } = options;
  const profile = options.profile ?? (await mkdtemp(join(tmpdir(), 'kavoron-')));
  const removeProfile = () => rm(profile, { recursive: true, force: true, maxRetries: 5 });
  const app = await _electron.launch({
    executablePath: electronBinary(),
    args: [
      `--user-data-dir=${profile}`,
      `--lang=${language}`,
      ...(options.switches ?? []),
      ...electronArguments(options.folder),
      ...args,
    ],
    cwd: projectFolder,
    env: {
      // Nobody wants windows to pop up; `KAVORON_HEADLESS=0` shows them.
      KAVORON_HEADLESS: '1',
      KAVORON_OVERLAY_PORT: String(await freePort()),
      ...process.env,
      ...(server && { KAVORON_SERVER: server }),
      ...options.env,
    } as Record<string, string>,
  });
  return {
    app,
    profile,
    removeProfile,
    // A window's address comes a moment after the window itself, so events alone don't tell which one it is.
    async page(name) {
      for (const deadline = Date.now() + OPEN_TIME; Date.now() < deadline; await wait(20)) {
        const open = app.windows().find((page) => nameOf(page) === name);
        if (open && name === 'main' && !options.profile) {
          await keepSeasonsAway(open);
          if (!options.greets) await markGreeted(open);
        }
        if (open) return open;
      }
      throw new Error(`No window "${name}" opened; there are ${app.windows().map((page) => page.url())}`);
    },
    async close() {
      await app.close();
      if (!keepProfile) await removeProfile();
    },
  };
}

/**
 * Signs in as a person would; `name` is that of one of the practice server's accounts. The accounts have their move from
 * downloads to likes behind them, which would change what a test looks at, and end in a dialog.
 */
export async function signIn(page: Page, name = 'lena'): Promise<void> {
  await page.evaluate(() => {
    for (let id = 1; id < 20; id++) localStorage.setItem(`kavoron_danke_stream_v1_${id}`, '1');
  });
  await page.locator('#authLoginEmail').fill(`${name}@example.org`);
  await page.locator('#authLoginPassword').fill('musik');
  await page.locator('#authLoginForm button.large').click();
  await page.locator('#authGate').waitFor({ state: 'hidden' });
}

/** Plays the first of the user's own files; completes when it runs. */
export async function playFirstSong(page: Page): Promise<void> {
  await page.locator('.tab-btn[data-view="library"]').click();
  await page.locator('#libModeFiles').click();
  await page.locator('#libraryRows .row').first().click();
  await page.locator('#dtbTimeCurrent', { hasNotText: '0:00' }).waitFor();
}
