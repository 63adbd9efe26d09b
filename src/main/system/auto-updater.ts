/** Offers new versions of the program to the main window, fetches their installer and starts it. */
import { app, shell } from 'electron';
import { settings } from '../main-settings';
import { answer, hear, safeSend } from '../page-bridge';
import { getMainWindow } from '../windows/main-window';
import { netFetch } from './fetch';
import { followRedirects } from './redirects';
import { readSignature, startInstaller } from './update-installer';
import { UpdateService } from './update-service';

const FIRST_CHECK_MS = 6000;
const UPDATE_CHECK_EVERY_MS = 10 * 60_000;

export function startAutoUpdater(): void {
  const userAgent = `Kavoron-Desktop/${app.getVersion()}`;
  const updates = new UpdateService({
    addresses: settings.updateAddresses
      .split(/\s+/)
      .filter((address) => URL.canParse(address, settings.serverAddress))
      .map((address) => new URL(address, settings.serverAddress).href),
    publisher: settings.updatePublisher,
    ownVersion: app.getVersion(),
    folder: app.getPath('temp'),
    fetch: (address, init) =>
      netFetch(address, { ...init, headers: { 'User-Agent': userAgent, ...init.headers } }),
    followRedirects,
    readSignature,
    startInstaller: (file) => startInstaller(file).catch(() => shell.openPath(file)),
    quit: () => app.quit(),
    announce: (name, ...args) => safeSend(getMainWindow(), name, ...args),
  });

  answer('checkForUpdatesNow', () => updates.checkNow());
  hear('startUpdateDownload', () => updates.download());
  hear('installUpdateNow', () => updates.install());
  hear('appReady', (_, sender) => {
    if (sender === getMainWindow()) updates.announceAgain();
  });

  const check = () => updates.check();
  setTimeout(check, FIRST_CHECK_MS);
  setInterval(check, UPDATE_CHECK_EVERY_MS);
}
