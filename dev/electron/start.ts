// Behaves as Electron's binary: runs the program's main module, then starts Chromium for its windows.
import inspector from 'node:inspector';
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Display, Rectangle } from 'electron';
import { app } from './app';
import { Chromium } from './chromium';
import { args, chromiumSwitches, executable, preloadedModules, switches } from './command-line';
import { webContents } from './contents';
import { answerElectron } from './electron-module';
import { Pages } from './pages';
import { makeDisplay, record } from './record';
import { provideRunning } from './running';
import { PageSession } from './session';

/**
 * The order is fixed: arguments and preloaded modules come before the main module, Chromium starts
 * after it, and readiness is announced last. The profile folder is therefore read when the main
 * module has had its turn.
 */
async function start(): Promise<void> {
  process.argv = [executable, ...args];
  process.execPath = executable;
  const port = switches.get('inspect');
  // The part after the last colon is the port: both "9230" and "localhost:9230" give 9230, and a
  // switch without a value falls back to 9229, Node's usual port.
  if (port !== undefined) inspector.open(Number(port.split(':').pop() || 9229));
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quit());

  answerElectron();
  const require = createRequire(resolve('package.json'));
  for (const module of preloadedModules) require(module);
  const loaded = import(pathToFileURL(app.mainFile).href);
  // Before readiness a failed import ends the process. Later it is thrown again into a promise
  // that nobody holds, so it arrives as an `unhandledRejection` and the listeners below print it.
  loaded.catch((error) => {
    if (!app.isReady()) fail(error);
    throw error;
  });
  // A main module that awaits readiness at its top level would never finish loading, as readiness
  // is announced further down. So `waitedFor` can end the wait too, and `setImmediate` gives code
  // already under way one more turn.
  await Promise.race([loaded, app.waitedFor.then(() => new Promise(setImmediate))]);
  // A second instance quits before it gets this far.
  if (app.isExiting) return;
  await startChromium();
  app.announceReady();
}

async function startChromium(): Promise<void> {
  const hasDisplay = Boolean(process.env['DISPLAY'] || process.env['WAYLAND_DISPLAY']);
  const isHeadless = !hasDisplay || process.env['KAVORON_HEADLESS'] === '1';
  const chromium = new Chromium(chromiumSwitches(app.profileFolder(), isHeadless));
  app.closeChromium = () => chromium.close();
  const pages = new Pages(chromium);
  pages.onPopup = (page) => {
    const opener = webContents.fromDevToolsTargetId(page.info.openerId ?? '');
    opener?.decidePopup(page);
    return opener !== undefined;
  };
  // An end during the program's own exit is expected. At any other time the process stops with
  // code 1, as its windows are gone.
  chromium.gone.then(() => {
    if (app.isExiting) return;
    console.error('Chromium ended unexpectedly');
    process.exit(1);
  });
  const [{ userAgent }] = await Promise.all([chromium.root.send('Browser.getVersion'), pages.start()]);
  PageSession.defaultUserAgent = userAgent;
  // Reading the displays opens a page, so `pages.start()` must have finished. A headless run keeps
  // the displays that the record already has.
  if (!isHeadless) record.displays = await readDisplays(pages);
  provideRunning({ chromium, pages, isHeadless });
}

/** Only a page can tell the real screens, so one opens for a moment. */
async function readDisplays(pages: Pages): Promise<Display[]> {
  const { target } = await pages.open({ url: 'about:blank', newWindow: true, left: -20_000, top: -20_000 });
  // Both commands go out before either answer is awaited, so a page that is still held for the
  // debugger can't block the pair.
  const [{ screenInfos }] = await Promise.all([
    target.send('Emulation.getScreenInfos'),
    target.send('Runtime.runIfWaitingForDebugger'),
  ]);
  target.tell('Page.close');
  return screenInfos.map((info, index) => {
    // Ids count from 1. The work area then replaces the one from `makeDisplay`: a 1920×1080 screen
    // with a 40 pixel bar at the bottom gets a work area of 1920×1040.
    const display = makeDisplay(index + 1, rectangle(info.left, info.top, info.width, info.height));
    const workArea = rectangle(info.availLeft, info.availTop, info.availWidth, info.availHeight);
    const { width, height } = workArea;
    return { ...display, workArea, workAreaSize: { width, height }, scaleFactor: info.devicePixelRatio };
  });
}

function rectangle(x: number, y: number, width: number, height: number): Rectangle {
  return { x, y, width, height };
}

function fail(error: unknown): never {
  console.error(error);
  process.exit(1);
}

/** A program that runs survives its errors, as in Electron, unless it handles them itself. */
for (const event of ['uncaughtException', 'unhandledRejection'] as const) {
  // Having a listener is what keeps Node from ending the process. A count of 1 means that this one
  // is alone; once the program adds its own, this one stays silent.
  process.on(event, (error) => {
    if (process.listenerCount(event) === 1) console.error(`${event} in the main process:`, error);
  });
}

// Errors of the start itself are caught here and end the process, rather than being printed and
// survived by the listeners above.
start().catch(fail);
