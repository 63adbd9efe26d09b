// The stand-in behaves as Electron's binary for a small program, driven the way the program's own tests are.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { _electron, type ElectronApplication, type Page } from 'playwright-core';
import { afterAll, expect, onTestFinished, test } from 'vitest';

const executablePath = join(import.meta.dirname, 'electron');
const program = join(import.meta.dirname, 'fixture');

const folders: string[] = [];

/**
 * A fresh data folder for each start keeps the programs apart; with a shared one the second would
 * hand over its arguments and end. Waiting for the address makes sure the tests meet the program's
 * page and not the blank one before it.
 */
async function launch(): Promise<{ folder: string; app: ElectronApplication; page: Page }> {
  const folder = await mkdtemp(join(tmpdir(), 'stand-in-'));
  folders.push(folder);
  const app = await _electron.launch({ executablePath, args: [program, `--user-data-dir=${folder}`] });
  const page = await app.firstWindow();
  await page.waitForURL(/page\.html/);
  return { folder, app, page };
}

/**
 * Two programs start side by side. Most tests share the first; the second exists for the shutdown
 * test, which leaves it ended.
 */
const [{ folder, app, page }, killed] = await Promise.all([launch(), launch()]);
afterAll(async () => {
  await app.close();
  for (const used of folders) await rm(used, { recursive: true, force: true });
});

// Three million bytes are far more than one piece of a message holds, so this also tests cutting
// and joining. Every byte is 1, so the sum equals the length only if none was lost or changed. The
// key `none` must survive although its value is undefined.
test('the preload runs before the page, and values cross the bridge whole', async () => {
  expect(await page.evaluate('first')).toEqual({ bridge: 'object', color: '--color=blue' });
  const result = await page.evaluate(`(async () => {
    const bytes = new Uint8Array(3_000_000).fill(1);
    const { value, from } = await bridge.echo({ map: new Map([[1, new Date(5)]]), none: undefined, bytes });
    return {
      from,
      date: value.map.get(1).getTime(),
      hasNone: 'none' in value,
      length: value.bytes.length,
      sum: await new Promise((resolve) => bridge.sum(bytes, resolve)),
      double: bridge.nested.double(21),
    };
  })()`);
  expect(result).toEqual({
    from: expect.stringMatching(/^file:.*page\.html\?mode=test$/),
    date: 5,
    hasNone: true,
    length: 3_000_000,
    sum: 3_000_000,
    double: 42,
  });
});

// Four bytes are asked for, so the reply is 206 with 'RIFF', the start of a WAV file. The address
// has one space already encoded and one raw; only the raw one may change. The loop gives sound up
// to five seconds to reach the analyser after seeking, and `closeTo(0.78, 1)` allows less than
// 0.05 either way.
test('an own scheme plays, seeks and is heard by an analyser', async () => {
  const heard = await page.evaluate(`(async () => {
    const address = 'fixture-media://track/user%201/a song?token=x';
    const reply = await fetch(address, { headers: { range: 'bytes=0-3' } });
    const audio = new Audio();
    audio.crossOrigin = 'anonymous';
    audio.src = address;
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    context.createMediaElementSource(audio).connect(analyser);
    await audio.play();
    audio.currentTime = 15;
    await new Promise((resolve) => audio.addEventListener('seeked', resolve, { once: true }));
    const samples = new Float32Array(analyser.fftSize);
    const start = Date.now();
    while (!samples.some((sample) => sample > 0.1) && Date.now() - start < 5000) {
      await new Promise((resolve) => setTimeout(resolve, 20));
      analyser.getFloatTimeDomainData(samples);
    }
    return {
      start: await reply.text(),
      status: reply.status,
      seenByHandler: reply.headers.get('x-address'),
      source: audio.src,
      time: Math.floor(audio.currentTime),
      loudest: Math.max(...samples),
    };
  })()`);
  expect(heard).toEqual({
    start: 'RIFF',
    status: 206,
    seenByHandler: 'fixture-media://track/user%201/a%20song?token=x',
    source: 'fixture-media://track/user%201/a%20song?token=x',
    time: 15,
    loudest: expect.closeTo(0.78, 1),
  });
});

test.each([
  ['takes any answer of an own scheme for the rest of the song', 'status'],
  ['asks again after a network error', 'network'],
])('a media element %s', async (_, trouble) => {
  // `trouble` becomes the path and so tells the fixture which failure to play. The song ends at 20
  // seconds, which at sixteenfold speed takes a little over one, and an `error` event fails the
  // test.
  const end = await page.evaluate(`new Promise((resolve, reject) => {
    const audio = new Audio('fixture-media://broken/${trouble}');
    audio.onended = () => resolve(audio.currentTime);
    audio.onerror = () => reject(audio.error.message);
    audio.playbackRate = 16;
    void audio.play();
  })`);
  expect(end).toBe(20);
});

// `fetch` has already resolved when the page aborts, so only the body is left to cancel. The
// outcome is asked for under a second address and polled, because the cancellation reaches the
// main process some time later.
test('when a page leaves a reply its body is cancelled, and no signal tells', async () => {
  await page.evaluate(`(async () => {
    const left = new AbortController();
    await fetch('fixture-media://stalled/', { signal: left.signal });
    left.abort();
  })()`);
  const state = () => page.evaluate(`fetch('fixture-media://stalled/state').then((reply) => reply.text())`);
  await expect.poll(state).toBe('cancelled');
});

test('a cancelled reply keeps its connection, of which a host has six', async () => {
  // Sends one mebibyte and never ends the reply, so a connection stays in use until the client
  // drops it.
  const server = createServer((_, response) => void response.write(Buffer.alloc(2 ** 20)));
  // The replies never finish, so `close` alone would wait for their connections.
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const answered = await app.evaluate(async ({ net }, address) => {
    const end = new AbortController();
    for (let count = 0; count < 6; count++) {
      const { body } = await net.fetch(address, { signal: end.signal });
      await body?.cancel();
    }
    // The six cancelled replies still hold their connections, so the seventh request is expected
    // to lose against the 500 ms timer and give 'waiting'. It has no signal of its own: `abort`
    // ends only the six, which frees a connection, and the seventh is answered.
    const seventh = net.fetch(address).then(() => 'answered');
    const first = await Promise.race([seventh, new Promise((wait) => setTimeout(wait, 500, 'waiting'))]);
    end.abort();
    return [first, await seventh];
  }, `http://127.0.0.1:${port}/`);
  expect(answered).toEqual(['waiting', 'answered']);
});

// The address goes to the worker as a message, so the worker itself makes the request and its own
// scope must know the scheme.
test('a worker reaches an own scheme too', async () => {
  const start = await page.evaluate(`new Promise((resolve) => {
    const worker = new Worker('worker.js');
    worker.onmessage = ({ data }) => resolve(data);
    worker.postMessage('fixture-media://track/1/song');
  })`);
  expect(start).toBe('RIFF');
});

// Polling for the recorded address first gives the clicks time to take effect; without it, the
// checks for one window and the old address could pass before anything had happened.
test('refused navigations and windows stay away, outside addresses are recorded', async () => {
  const before = page.url();
  await page.click('#outside');
  await page.click('#away');
  await expect
    .poll(() => app.evaluate(() => kavoronStandIn.openedExternally))
    .toEqual(['https://example.org/outside']);
  await expect.poll(() => app.windows().length).toBe(1);
  expect(page.url()).toBe(before);
  expect(await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows().length)).toBe(1);
});

test('a window can refuse to close, tells of its end, and is of no use after it', async () => {
  const seen = await app.evaluate(async ({ BrowserWindow }) => {
    const window = new BrowserWindow({ show: false });
    const events: string[] = [];
    const closed = new Promise<void>((resolve) => {
      window.once('closed', () => {
        events.push('closed');
        resolve();
      });
    });
    // Listens once, so the first `close` is refused and the second goes through. That makes the
    // order of the events certain, with the failed load before both.
    window.once('close', (event) => {
      events.push('refused');
      event.preventDefault();
    });
    await window.loadURL('http://127.0.0.1:3/').catch(() => events.push('nothing there'));
    window.close();
    window.close();
    await closed;
    try {
      window.getBounds();
    } catch (error) {
      events.push(String(error));
    }
    return events;
  });
  expect(seen).toEqual(['nothing there', 'refused', 'closed', 'TypeError: Object has been destroyed']);
});

test('a window that was minimised comes back as it was', async () => {
  const seen = await app.evaluate(({ BrowserWindow }) => {
    // The listeners are added after `before`, so that maximising or entering full screen
    // beforehand isn't counted. The list is returned without waiting, so the events must be
    // emitted during `restore` itself.
    const comeBack = (before: (window: Electron.BrowserWindow) => void) => {
      const window = new BrowserWindow({ show: false });
      before(window);
      const events: string[] = [];
      window.on('restore', () => events.push('restore'));
      window.on('maximize', () => events.push('maximize'));
      window.on('enter-full-screen', () => events.push('enter-full-screen'));
      window.minimize();
      window.restore();
      window.destroy();
      return events;
    };
    return [
      comeBack(() => {}),
      comeBack((window) => window.maximize()),
      comeBack((window) => window.setFullScreen(true)),
    ];
  });
  // A maximised window tells of both steps, but one that returns to full screen doesn't emit
  // 'restore'.
  expect(seen).toEqual([['restore'], ['restore', 'maximize'], ['enter-full-screen']]);
});

test('a listener of the main process may fail, and messages go on', async () => {
  const sum = `new Promise((resolve) => bridge.sum(new Uint8Array([2, 3]), resolve))`;
  await app.evaluate(({ ipcMain }) => {
    // Put in front of the program's own listener and used once, so it spoils the first message
    // only. The second must still come through and give 2 + 3 = 5.
    ipcMain.prependOnceListener('sum', () => {
      throw new Error('This failure belongs to the test');
    });
  });
  await page.evaluate('void bridge.sum(new Uint8Array([1]), () => {})');
  expect(await page.evaluate(sum)).toBe(5);
});

test('the page finds a German user with a mouse, and no prompts', async () => {
  const found = await page.evaluate(() => ({
    language: navigator.language,
    hasMouse: matchMedia('(hover: hover) and (pointer: fine)').matches,
  }));
  expect(found).toEqual({ language: 'de-DE', hasMouse: true });
  await expect(page.evaluate(() => prompt('Name?'))).rejects.toThrow('will not be supported');
  expect(await app.evaluate(({ app }) => app.getPath('documents'))).toBe(join(folder, 'Documents'));
});

test('a capture ends when what it shows goes away', async () => {
  await app.evaluate(({ session }) =>
    session.defaultSession.setDisplayMediaRequestHandler((_request, callback) =>
      callback({ video: { id: 'window:7:0', name: 'Editor' }, audio: 'loopback' }),
    ),
  );
  const captures = () => app.evaluate(() => kavoronStandIn.captures.map(({ name }) => name));
  // The promise is wrapped in an object because `evaluateHandle` would wait for a bare one, and
  // the capture is only ended further down.
  const ended = await page.evaluateHandle(async () => {
    const stream = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
    const ends = stream
      .getTracks()
      .map((track) => new Promise((end) => track.addEventListener('ended', end)));
    return { all: Promise.all(ends) };
  });
  expect(await captures()).toEqual(['Editor']);
  // Resolves the promise that the page's 'capture-end' question is waiting for, after which both
  // tracks must report 'ended'.
  await app.evaluate(() => kavoronStandIn.captures[0]?.end());
  await ended.evaluate(({ all }) => all);
  expect(await captures()).toEqual([]);
});

test('a second start hands its arguments over and ends', async () => {
  // Same data folder as the running program, but another working directory, so the folder that
  // arrives can only be that of the second start.
  const second = spawn(executablePath, [program, `--user-data-dir=${folder}`, 'kavoron://join/7'], {
    cwd: tmpdir(),
    stdio: 'ignore',
  });
  expect(await new Promise((resolve) => second.once('exit', resolve))).toBe(0);
  expect(await page.evaluate('bridge.starts()')).toEqual([{ last: 'kavoron://join/7', folder: tmpdir() }]);
});

// The exit code alone would not show a browser left behind, so the processes that name the folder
// are counted too.
test('a program ends that is quit while its page is still coming', async () => {
  const starting = await mkdtemp(join(tmpdir(), 'stand-in-'));
  folders.push(starting);
  const early = spawn(executablePath, [program, `--user-data-dir=${starting}`, '--quits-early'], {
    stdio: 'ignore',
  });
  expect(await new Promise((resolve) => early.once('exit', resolve))).toBe(0);
  expect(await processesOf(starting)).toEqual([]);
});

test('a shutdown waits for a window that shows, and then leaves nothing running', async () => {
  // `before-quit` is prevented to show that this doesn't hold up the end of a session, whereas the
  // visible window that objects does. Hiding that window is all that is needed for the program to
  // go.
  await killed.app.evaluate(({ app, BrowserWindow }) => {
    app.on('before-quit', (event) => event.preventDefault());
    const [window] = BrowserWindow.getAllWindows();
    window?.on('query-session-end', (event) => event.preventDefault());
    kavoronStandIn.endSession();
  });
  expect(await processesOf(killed.folder)).not.toEqual([]);
  await killed.app.evaluate(({ BrowserWindow }) => {
    // The timer lets this call return first; otherwise the program could be gone before it has
    // answered.
    setTimeout(() => BrowserWindow.getAllWindows()[0]?.hide());
  });
  await expect.poll(() => processesOf(killed.folder), { timeout: 5000 }).toEqual([]);
});

/** Chromium names its folder in the arguments of most of its processes. */
async function processesOf(folder: string): Promise<string[]> {
  // Reads the process list of Linux, where the numeric names in /proc are process ids. A process
  // may end between listing and reading, so a failed read counts as an empty command. The folder
  // names are unique, so a match belongs to that one start.
  const ids = (await readdir('/proc')).filter((name) => /^\d+$/.test(name));
  const commands = await Promise.all(
    ids.map((id) => readFile(`/proc/${id}/cmdline`, 'utf8').catch(() => '')),
  );
  return commands.filter((command) => command.includes(folder));
}
