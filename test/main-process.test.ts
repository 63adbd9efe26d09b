import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ElectronApplication, Page } from 'playwright-core';
import { afterAll, afterEach, expect, it, onTestFinished } from 'vitest';
import { electronArguments, electronBinary } from '../dev/program';
import type { DesktopBridge, ListenerName } from '../src/shared/bridge';
import { itOnStandIn, launch, launchServer, signIn } from './launch';

/** What happens in other processes may take a while on a busy computer. */
const eventually = <T>(read: () => T) => expect.poll(read, { timeout: 20_000 });

/** The windows that a user sees, by their pages' queries. */
const seen = (app: ElectronApplication) =>
  app.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows()
      .filter((window) => window.isVisible())
      .map((window) => new URL(window.webContents.getURL()).search),
  );

/** Notes what a page's bridge is pushed from now on. */
async function listen(page: Page, ...names: ListenerName[]): Promise<() => Promise<unknown[]>> {
  await page.waitForFunction(() => 'DesktopBridge' in window);
  await page.evaluate((names) => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    for (const name of names) {
      window.DesktopBridge?.[name]((...values: unknown[]) => heard.push([name, ...values]));
    }
  }, names);
  return () => page.evaluate(() => (window as unknown as { heard: unknown[] }).heard);
}

/** Has a page tell the main process something. */
const tell = (page: Page, name: keyof DesktopBridge, ...values: unknown[]) =>
  page.evaluate(
    ([name, values]) => {
      const member: unknown = window.DesktopBridge?.[name];
      if (typeof member === 'function') member(...values);
    },
    [name, values] as const,
  );

const { app, page, profile } = await launch({}, afterAll);
const main = await page('main');
afterEach(async () => {
  await tell(main, 'exitMiniPlayer');
  await tell(main, 'closeEqualizerWindow');
  await eventually(() => seen(app)).toEqual(['']);
});

it('greets and shows progress, then opens the main window and hands it the start’s join link', async () => {
  const profile = await mkdtemp(join(tmpdir(), 'kavoron-shell-'));
  onTestFinished(() => rm(profile, { recursive: true, force: true, maxRetries: 5 }));
  // The loading screen waits for the library, unless an earlier start has kept a copy.
  const server = await launchServer({ faults: { 'GET /api/library': { delay: 7000 } } });
  const first = await launch({ server, profile });
  await signIn(await first.page('main'));
  await first.close();

  const { app, page } = await launch({ server, profile, args: ['kavoron://join/ab12cd'] });
  const splash = await page('splash');
  await eventually(() => splash.textContent('#greeting')).toMatch(/, Lena$/);
  expect(await seen(app)).toEqual(['?v=1.0.0']);

  const main = await page('main');
  const codes = await listen(main, 'onJamJoinCode');
  const text = `"); document.title = 'taken'; ("\u2028<b>\${1}</b>`;
  await tell(main, 'splashProgress', 0.3, text, '');
  await eventually(() => splash.textContent('#status')).toBe(text);
  expect(await splash.textContent('#percent')).toBe('30 %');
  expect(await splash.title()).toBe('Kavoron');
  expect(await codes()).toEqual([]);

  await eventually(() => seen(app)).toEqual(['']);
  await eventually(codes).toEqual([['onJamJoinCode', 'AB12CD']]);
});

it('has on the disk what pages store, before a crash can take it along', async () => {
  const stored = async () => {
    const files = await readdir(profile, { recursive: true });
    const logs = files.filter((file) => /Local Storage.leveldb.+\.log$/.test(file));
    return (await Promise.all(logs.map((file) => readFile(join(profile, file), 'latin1')))).join();
  };
  // By default the engine writes a start's first changes after seconds, and further ones after minutes.
  for (const change of ['first change', 'second change', 'third change']) {
    await main.evaluate((change) => localStorage.setItem('kavoron_test', change), change);
    await eventually(stored).toContain(change);
  }
});

it('relays between the windows, whose buttons act on themselves', async () => {
  const toMain = await listen(main, 'onMiniWindowOpened', 'onMiniControl', 'onEqCommand', 'onEqStateRequest');

  await tell(main, 'enterMiniPlayer');
  await tell(main, 'enterMiniPlayer');
  const mini = await page('mini');
  const toMini = await listen(mini, 'onNowPlayingSync', 'onMiniControl');
  await tell(mini, 'sendMiniControl', { type: 'next' });
  // A queue stays until another one comes.
  await tell(main, 'reportNowPlaying', { queue: ['a.mp3', 'b.mp3'], queueIndex: 0, volume: 80 });
  await tell(main, 'reportNowPlaying', {
    title: '',
    artist: 'Nordlicht',
    playing: true,
    queueIndex: 2,
    volume: 80,
  });
  await eventually(toMini).toContainEqual([
    'onNowPlayingSync',
    {
      title: null,
      artist: 'Nordlicht',
      art_url: null,
      next_title: null,
      next_artist: null,
      bpm: null,
      loading: false,
      live: false,
      playing: true,
      position_ms: 0,
      duration_ms: 0,
      queue: ['a.mp3', 'b.mp3'],
      queueIndex: 2,
      volume: 80,
    },
  ]);

  expect(await toMini()).not.toContainEqual(['onMiniControl', expect.anything()]);

  await tell(main, 'openEqualizerWindow');
  const equalizer = await page('equalizer');
  const toEqualizer = await listen(equalizer, 'onEqStateResponse');
  await tell(equalizer, 'requestEqState');
  await tell(equalizer, 'sendEqCommand', { type: 'enabled', enabled: true });
  await tell(main, 'sendEqStateResponse', { ok: true, enabled: false });
  await eventually(toEqualizer).toContainEqual(['onEqStateResponse', { ok: true, enabled: false }]);
  await eventually(toMain).toEqual(
    expect.arrayContaining([
      ['onMiniWindowOpened'],
      ['onMiniControl', { type: 'next' }],
      ['onEqStateRequest'],
      ['onEqCommand', { type: 'enabled', enabled: true }],
    ]),
  );

  expect(await seen(app)).toEqual(['', '?miniPlayer=1', '?equalizerWindow=1']);
  await tell(equalizer, 'closeWindow');
  await eventually(() => seen(app)).toEqual(['', '?miniPlayer=1']);
  await tell(mini, 'closeWindow');
  await eventually(() => seen(app)).toEqual(['']);
});

itOnStandIn(
  'takes its place in the system: join links, media keys, the display where the user works',
  async () => {
    await app.evaluate(() => {
      const display = kavoronStandIn.makeDisplay(2, { x: 1920, y: -200, width: 1600, height: 1200 });
      kavoronStandIn.displays.push({ ...display, workArea: { x: 1920, y: -200, width: 1600, height: 1160 } });
      kavoronStandIn.cursor = { x: 2000, y: 0 };
    });
    expect(await app.evaluate(() => kavoronStandIn.protocolClients)).toMatchObject([{ protocol: 'kavoron' }]);

    const toMain = await listen(main, 'onMediaKey');
    await tell(main, 'enterMiniPlayer');
    const toMini = await listen(await page('mini'), 'onMediaKey');
    expect(
      await app.evaluate(({ BrowserWindow }) =>
        BrowserWindow.getAllWindows().map((window) => window.getBounds()),
      ),
    ).toContainEqual({ x: 1920 + 1600 - 380 - 16, y: -200 + 1160 - 640 - 16, width: 380, height: 640 });

    await app.evaluate(() => {
      for (const key of ['PlayPause', 'NextTrack', 'PreviousTrack', 'Stop']) {
        kavoronStandIn.pressShortcut(`Media${key}`);
      }
    });
    await eventually(toMain).toEqual(
      ['playpause', 'next', 'prev', 'stop'].map((action) => ['onMediaKey', action]),
    );
    expect(await toMini()).toEqual([]);
  },
);

itOnStandIn('fits the mini-player on a low display, and brings it back when it was minimised', async () => {
  const workArea = await app.evaluate(() => {
    const display = kavoronStandIn.makeDisplay(3, { x: -1092, y: 0, width: 1092, height: 614 });
    const workArea = { ...display.bounds, height: 566 };
    kavoronStandIn.displays.push({ ...display, workArea });
    kavoronStandIn.cursor = { x: -500, y: 300 };
    return workArea;
  });
  await tell(main, 'enterMiniPlayer');
  const mini = await page('mini');
  const bounds = await app.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows().map((window) => window.getBounds()),
  );
  expect(bounds).toContainEqual({ x: -380 - 16, y: 16, width: 380, height: workArea.height - 2 * 16 });

  await tell(mini, 'minimizeMiniWindow');
  await eventually(() => seen(app)).toEqual(['']);
  await tell(main, 'enterMiniPlayer');
  await eventually(() => seen(app)).toEqual(['', '?miniPlayer=1']);
});

it('has its page rest while nobody sees the window, also one that fills the screen', async () => {
  const isResting = () => main.evaluate(() => document.documentElement.classList.contains('unseen'));
  await app.evaluate(({ BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows();
    window?.setFullScreen(true);
    window?.minimize();
  });
  await eventually(isResting).toBe(true);
  await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.restore());
  await eventually(isResting).toBe(false);
  await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.setFullScreen(false));
});

itOnStandIn('cuts and pastes by mouse, also a password', async () => {
  const choose = async (field: string, entry: string) => {
    await main.locator(field).click({ button: 'right', position: { x: 20, y: 15 } });
    await eventually(() => app.evaluate((_, entry) => kavoronStandIn.pressInMenu(entry), entry)).toBe(true);
  };
  await main.locator('#authLoginEmail').fill('musik');
  await choose('#authLoginEmail', 'Alles auswählen');
  await choose('#authLoginEmail', 'Ausschneiden');
  await choose('#authLoginPassword', 'Einfügen');
  await eventually(() => main.locator('#authLoginPassword').inputValue()).toBe('musik');
  expect(await main.locator('#authLoginEmail').inputValue()).toBe('');
});

it('loads a page again that has crashed, but not endlessly', async () => {
  const { app, page } = await launch();
  await page('main');
  /** Completes when the page is back, with the number of its window buttons. */
  const crash = () =>
    app.evaluate(async ({ BrowserWindow }) => {
      const main = BrowserWindow.getAllWindows().find(({ webContents }) =>
        webContents.getURL().endsWith('/page/index.html'),
      );
      const back = new Promise<void>((resolve) => main?.webContents.once('did-finish-load', () => resolve()));
      main?.webContents.forcefullyCrashRenderer();
      await back;
      return main?.webContents.executeJavaScript(`document.querySelectorAll('#kavWinctl button').length`);
    });
  for (let count = 0; count < 2; count++) expect(await crash()).toBe(3);

  // The new page rests as well while nobody sees the window.
  await eventually(() => seen(app)).toContain('');
  await app.evaluate(({ BrowserWindow }) => {
    for (const window of BrowserWindow.getAllWindows()) window.minimize();
  });
  await crash();
  const isResting = () =>
    app.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows()[0]?.webContents.executeJavaScript(
        `document.documentElement.classList.contains('unseen')`,
      ),
    );
  await eventually(isResting).toBe(true);
  await Promise.all([app.waitForEvent('close'), crash().catch(() => {})]);
});

it('keeps the bridge to its own page', async () => {
  await app.evaluate(({ shell }) => {
    const opened: string[] = [];
    Object.assign(globalThis, { opened });
    shell.openExternal = async (address) => void opened.push(address);
  });
  await tell(main, 'enterMiniPlayer');
  await tell(main, 'openEqualizerWindow');

  for (const name of ['main', 'mini', 'equalizer'] as const) {
    const window = await page(name);
    await window.waitForLoadState();
    const address = window.url();
    await window.evaluate((name) => {
      open(`https://example.org/new-window-of-${name}`);
      open('file:///etc/passwd');
      location.href = `https://example.org/instead-of-${name}`;
    }, name);
    const opened = () => app.evaluate(() => (globalThis as unknown as { opened: string[] }).opened.slice(-2));
    await eventually(opened).toEqual([
      `https://example.org/new-window-of-${name}`,
      `https://example.org/instead-of-${name}`,
    ]);
    expect(window.url()).toBe(address);
  }

  const answers = await app.evaluate(async ({ app, BrowserWindow }) => {
    const out = `${app.getAppPath()}/out`;
    const foreign = new BrowserWindow({
      show: false,
      webPreferences: { preload: `${out}/preload/index.cjs` },
    });
    await foreign.loadFile(`${out}/renderer/splash/index.html`);
    return foreign.webContents.executeJavaScript('DesktopBridge.getAppVersion()');
  });
  expect(answers).toBe('');
  expect(await main.evaluate(() => window.DesktopBridge?.getAppVersion())).toBe('1.0.0');
});

it('runs once, and hands the join link of a second start to a page that listens', async () => {
  await tell(main, 'enterMiniPlayer');
  await page('mini');

  const codes = await listen(main, 'onJamJoinCode');
  const second = spawn(electronBinary(), [
    `--user-data-dir=${profile}`,
    ...electronArguments(),
    'kavoron://join/ab12cd/',
  ]);
  await once(second, 'exit');
  await eventually(codes).toEqual([['onJamJoinCode', 'AB12CD']]);
  await eventually(() => seen(app)).toEqual(['']);

  // Links that come while the page loads anew wait until it listens.
  await main.addInitScript(() => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    addEventListener('load', () => window.DesktopBridge?.onJamJoinCode((code) => heard.push(code)));
  });
  await app.evaluate(({ app, BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows();
    window?.webContents.once('did-start-loading', () => {
      app.emit('second-instance', {}, ['kavoron', 'kavoron://join/late1'], '');
    });
    window?.webContents.reload();
  });
  await eventually(codes).toEqual(['LATE1']);
});
