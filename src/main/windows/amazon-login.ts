/**
 * The window in which the user signs in to Amazon, so that the server may steer their Echos. It has a memory of its own,
 * which ends with it, and nothing of the program within reach.
 */
import { randomUUID } from 'node:crypto';
import { BrowserWindow } from 'electron';
import { answer, winAlive } from '../page-bridge';
import { openExternalSafe } from '../system/open-external';
import { getMainWindow } from './main-window';
import { translatedWords } from './translated-words';

const COUNTRIES =
  'com|de|at|ch|co\\.uk|fr|it|es|nl|pl|se|com\\.be|ie|ca|com\\.mx|com\\.br|in|co\\.jp|com\\.au|com\\.tr|ae|sa|eg|sg';
const AMAZON = new RegExp(`^(?:www\\.)?amazon\\.(?:${COUNTRIES})$`);
const CODE = 'openid.oa2.authorization_code';
const TITLE = 'Bei Amazon anmelden – Kavoron';

function amazonAddress(address: string): URL | undefined {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  return url?.protocol === 'https:' && !url.port && AMAZON.test(url.hostname) ? url : undefined;
}

export function isSignIn(address: string): boolean {
  const url = amazonAddress(address);
  return url?.pathname === '/ap/signin' && url.search.length > 1;
}

/** Where Amazon sends the browser with the code for the server, once the user has agreed. */
export function isLanding(address: string): boolean {
  const url = amazonAddress(address);
  return url?.pathname === '/ap/maplanding' && url.searchParams.has(CODE);
}

/** Completes with the landing address, or with null when the user has closed the window. */
async function openAmazonLoginWindow(address: string): Promise<string | null> {
  if (!isSignIn(address)) return null;
  const parent = getMainWindow();
  const [title = TITLE] = winAlive(parent) ? await translatedWords(parent.webContents, [TITLE]) : [];
  const window = new BrowserWindow({
    width: 520,
    height: 760,
    title,
    autoHideMenuBar: true,
    ...(winAlive(parent) && { parent }),
    webPreferences: {
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      partition: `amazon-${randomUUID()}`,
    },
  });
  const { webContents } = window;
  // Electron grants whatever nobody refuses: the camera, the microphone, the place.
  webContents.session.setPermissionRequestHandler((_, __, decide) => decide(false));
  webContents.session.setPermissionCheckHandler(() => false);
  return new Promise((resolve) => {
    const look = (url: string, cancel = () => {}) => {
      if (!isLanding(url)) return;
      cancel();
      resolve(url);
      setTimeout(() => winAlive(window) && window.close(), 50);
    };
    webContents.on('will-navigate', (event) => look(event.url, () => event.preventDefault()));
    webContents.on('will-redirect', (event) => look(event.url, () => event.preventDefault()));
    webContents.on('did-navigate', (_, url) => look(url));
    webContents.on('did-redirect-navigation', (event) => look(event.url));
    webContents.setWindowOpenHandler(({ url }) => {
      openExternalSafe(url);
      return { action: 'deny' };
    });
    window.on('page-title-updated', (event) => event.preventDefault());
    window.on('closed', () => resolve(null));
    window.loadURL(address).catch(() => {});
  });
}

export function startAmazonLogin(): void {
  answer('amazonLogin', ([address]) => openAmazonLoginWindow(address));
}
