/** The main process: everything that it starts, in order. */
import { app, BrowserWindow, globalShortcut, Menu } from 'electron';
import { answerAbout } from './about';
import { answerAmazonLogin } from './amazon-login';
import { answerCapture } from './capture';
import { closeDiscord, initDiscordRpc } from './discord/discord';
import { offerEqualizerWindow } from './equalizer-window';
import { startErrorLog } from './error-log';
import { claimJoinLinks, holdOwnJoinLink, receiveJoinLinks } from './join-links';
import { startLightOutput } from './light-output';
import { createMainWindow, showMainWhenReady } from './main-window';
import { enableCoverCache, registerMediaProtocol } from './media/scheme';
import { registerMediaKeys } from './media-keys';
import { offerMiniWindow } from './mini-window';
import { answerOverlays } from './overlay-server';
import { startPcLighting } from './pc-lighting';
import { answerSongPreview } from './preview/song-preview';
import { startRelays } from './relays';
import { createSplash, relaySplashProgress } from './splash-window';
import { initAutoUpdater } from './update/auto-updater';
import { configureWebEngine } from './web-engine';
import { connectWindowButtons } from './window-buttons';

configureWebEngine();
startErrorLog();

answerAbout();
answerAmazonLogin();
answerCapture();
answerOverlays();
answerSongPreview();
relaySplashProgress();
showMainWhenReady();
offerMiniWindow();
offerEqualizerWindow();
connectWindowButtons();
startRelays();

claimJoinLinks();
// A second start hands its join link to the running program, and ends.
if (app.requestSingleInstanceLock()) {
  receiveJoinLinks();
  app.on('window-all-closed', shutDown);
  // Not awaited: the platform gets ready only after this file has run.
  app.whenReady().then(start);
} else {
  app.quit();
}

function start(): void {
  attempt('Lichtshow:', startLightOutput);
  attempt('RGB:', startPcLighting);
  registerMediaProtocol();
  enableCoverCache();
  initDiscordRpc();
  initAutoUpdater();
  registerMediaKeys();
  // The pages draw their own frames, without menus.
  Menu.setApplicationMenu(null);
  createSplash();
  createMainWindow();
  holdOwnJoinLink();
  app.on('activate', () => {
    if (BrowserWindow.getAllWindows().length === 0) createMainWindow();
  });
}

function shutDown(): void {
  attempt('Discord:', closeDiscord);
  globalShortcut.unregisterAll();
  // macOS keeps programs without a window until the user quits them.
  if (process.platform !== 'darwin') app.quit();
}

/** Runs what the program can do without. */
function attempt(label: string, setUp: () => void): void {
  try {
    setUp();
  } catch (failure) {
    console.warn(label, failure);
  }
}
