/** Serves the built main page as the web player, with the settings that the desktop program's preload gives it. */

import { readFile, stat } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import { pageSettings, readSettings } from '../../src/shared/settings';
import { type Content, fileContent, redirect, textContent } from './content';

const START_PAGE = '/page/index.html';
const SETTINGS_SCRIPT = '/settings.js';
const SETTINGS_MARKER = '<!-- settings -->';

/** The page's settings; the server that serves the page is also the one that it asks. */
function settingsScript(): string {
  const settings = JSON.stringify(pageSettings(readSettings(process.env)));
  return `window.KavoronConfig = Object.freeze({ ...${settings}, serverAddress: location.origin });\n`;
}

/** The file at a decoded path below the folder, or undefined when there is none. */
export async function webContent(
  webRoot: string,
  path: string,
  search: string,
): Promise<Content | undefined> {
  // Other apps' links carry their code in the query.
  if (path === '/') return redirect(`${START_PAGE}${search && `?${search}`}`);
  if (path === SETTINGS_SCRIPT) return textContent(settingsScript(), 'text/javascript');

  const root = resolve(webRoot);
  const file = join(root, path);
  if (!file.startsWith(root + sep) || path.includes('\0')) return undefined;
  const found = await stat(file).catch(() => undefined);
  if (!found?.isFile()) return undefined;

  if (extname(file) !== '.html') return fileContent(file);
  const page = await readFile(file, 'utf8');
  return textContent(
    page.replace(SETTINGS_MARKER, `<script src="${SETTINGS_SCRIPT}"></script>`),
    'text/html',
  );
}
