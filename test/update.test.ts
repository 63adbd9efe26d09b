/*
 * Takes an update through its whole way: no offer, an offer, a download, a refused and an accepted
 * installation. The environment points the program's temporary folder and system root into one
 * folder, so that the test sees the fetched installers and decides what the signature command
 * answers. The page collects what the bridge reports, and the last two entries tell how far things
 * are.
 */
import { chmod, mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { launch } from './launch';

/** Answers for Windows' own command with the folder's file `signature`; without one, Windows gives no answer. */
async function replaceSignatureCommand(systemRoot: string): Promise<void> {
  const commands = join(systemRoot, 'System32/WindowsPowerShell/v1.0');
  await mkdir(commands, { recursive: true });
  // A shell script under the command's name; as long as there is no signature file, cat prints
  // nothing to the output.
  await writeFile(join(commands, 'powershell.exe'), `#!/bin/sh\ncat ${systemRoot}/signature`);
  await chmod(join(commands, 'powershell.exe'), 0o755);
}

test.skipIf(process.platform === 'win32')('an update is offered, fetched, checked and started', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-update-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  await replaceSignatureCommand(folder);
  const { server, ...program } = await launch({ env: { TMPDIR: folder, SystemRoot: folder } });
  const page = await program.page('main');
  await page.waitForFunction(() => 'DesktopBridge' in window);
  const listen = () =>
    page.evaluate(() => {
      // Lost with a reload, so listen has to be called again after one.
      const heard: unknown[] = [];
      Object.assign(window, { heard });
      window.DesktopBridge?.onUpdateAvailable((version) => heard.push(version));
      window.DesktopBridge?.onUpdateDownloadProgress((percent) => heard.push(percent));
      window.DesktopBridge?.onUpdateReady(() => heard.push('ready'));
    });
  await listen();
  const lastHeard = () => page.evaluate(() => (window as unknown as { heard: unknown[] }).heard.slice(-2));
  const check = () => page.evaluate(() => window.DesktopBridge?.checkForUpdatesNow());
  const download = () => page.evaluate(() => window.DesktopBridge?.startUpdateDownload());
  const install = () => page.evaluate(() => window.DesktopBridge?.installUpdateNow());
  const installers = async () => (await readdir(folder)).filter((name) => name.startsWith('Kavoron-Update-'));

  expect(await check()).toEqual({ ok: true, available: false });
  await fetch(`${server.address}/updates/offer`, { method: 'POST' });
  expect(await check()).toMatchObject({ ok: true, available: true });
  const [version] = await lastHeard();

  // A page that is loaded anew, as for another language, hears of it too.
  await page.reload();
  await page.locator('#updateIconBtn:not([hidden])').waitFor({ state: 'attached' });
  await listen();

  await download();
  await expect.poll(lastHeard, { timeout: 15_000 }).toEqual([100, 'ready']);
  expect(await installers()).toEqual([`Kavoron-Update-${version}.exe`]);
  await install();
  // The signature file isn't there yet, so the installation is refused: progress falls to 0, the
  // version is offered again and the installer is deleted.
  await expect.poll(lastHeard, { timeout: 15_000 }).toEqual([0, version]);
  expect(await installers()).toEqual([]);

  await writeFile(join(folder, 'signature'), '{"status":"Valid","publisher":"Kavoron"}');
  await download();
  await expect.poll(lastHeard, { timeout: 15_000 }).toEqual([100, 'ready']);
  // Waited for before the installation, as the program may close before install returns.
  const ended = program.app.waitForEvent('close');
  await install();
  await ended;
});
