/** The main process: everything that it starts, in order. */
import { app, globalShortcut, Menu } from 'electron';
import { APP_ID } from '../shared/settings';
import { startLightOutput } from './lights/light-output';
import { startPcLighting } from './lights/pc-lighting';
import { startBroadcastEnd } from './live/broadcast-end';
import { startCaptureSources } from './live/capture-sources';
import { startOverlayService } from './live/overlay-service';
import { startDiscordPresence, stopDiscordPresence } from './music/discord-presence';
import { startMediaKeys } from './music/media-key-shortcuts';
import { startMediaScheme } from './music/media-scheme';
import { startSongPreviews } from './music/song-previews';
import { startAutoUpdater } from './system/auto-updater';
import { startErrorLog } from './system/error-log';
import { startJoinLinks } from './system/join-link-handler';
import { startProgramInfo } from './system/program-info';
import { configureWebEngine } from './system/web-engine';
import { startAmazonLogin } from './windows/amazon-login';
import { startEditMenu } from './windows/edit-menu';
import { startLastWork } from './windows/last-work';
import { startMainWindow } from './windows/main-window';
import { startSplash } from './windows/splash-window';
import { startWindowControls } from './windows/window-controls';
import { startWindowRelays } from './windows/window-relays';

configureWebEngine();
startErrorLog();
app.setAppUserModelId(APP_ID);

// A second start hands its join link to the running program, and ends.
if (app.requestSingleInstanceLock()) {
  startJoinLinks();
  app.on('window-all-closed', shutDown);
  // Not awaited: the platform gets ready only after this file has run.
  app.whenReady().then(start);
} else {
  app.quit();
}

function start(): void {
  attempt('Lichtshow:', startLightOutput);
  attempt('RGB:', startPcLighting);
  startLastWork();
  startCaptureSources();
  startBroadcastEnd();
  startMediaScheme();
  startSongPreviews();
  startDiscordPresence();
  startAutoUpdater();
  startOverlayService();
  startMediaKeys();
  startProgramInfo();
  startAmazonLogin();
  startWindowControls();
  startWindowRelays();
  // The pages draw their own frames, without menus.
  Menu.setApplicationMenu(null);
  startEditMenu();
  startSplash();
  startMainWindow();
}

function shutDown(): void {
  attempt('Discord:', stopDiscordPresence);
  globalShortcut.unregisterAll();
  // macOS keeps programs without a window until the user quits them.
  if (process.platform !== 'darwin') app.quit();
}

/** Runs what the program can do without. */
function attempt(label: string, work: () => void): void {
  try {
    work();
  } catch (failure) {
    console.warn(label, failure);
  }
}
