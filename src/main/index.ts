/** The main process: everything that it starts, in order. */
import { app, BrowserWindow, globalShortcut, Menu } from 'electron';
import { startLightOutput } from './lights/light-output';
import { startPcLighting } from './lights/pc-lighting';
import { answerCapture } from './live/capture';
import { answerOverlays } from './live/overlay-server';
import { closeDiscord, initDiscordRpc } from './music/discord-presence';
import { registerMediaKeys } from './music/media-key-shortcuts';
import { enableCoverCache, registerMediaProtocol } from './music/media-scheme';
import { answerSongPreview } from './music/song-preview';
import { answerAbout } from './system/about';
import { initAutoUpdater } from './system/auto-updater';
import { startErrorLog } from './system/error-log';
import { claimJoinLinks, holdOwnJoinLink, receiveJoinLinks } from './system/join-link-handler';
import { configureWebEngine } from './system/web-engine';
import { answerAmazonLogin } from './windows/amazon-login';
import { offerEqualizerWindow } from './windows/equalizer-window';
import { createMainWindow, showMainWhenReady } from './windows/main-window';
import { offerMiniWindow } from './windows/mini-window';
import { startRelays } from './windows/relays';
import { createSplash, relaySplashProgress } from './windows/splash-window';
import { connectWindowButtons } from './windows/window-controls';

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
