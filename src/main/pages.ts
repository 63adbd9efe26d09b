/** Where the program's own pages lie, and how an address is recognised as one of them. */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

const renderer = join(import.meta.dirname, '../renderer');

export const preloadFile = join(import.meta.dirname, '../preload/index.cjs');
export const mainPageFile = join(renderer, 'page/index.html');
export const splashPageFile = join(renderer, 'splash/index.html');
/** What streaming software shows; the overlay server hands it out. */
export const overlayPageFile = join(renderer, 'overlay.html');
export const iconFile = join(renderer, 'img/icon.png');

const mainPageFolder = pathToFileURL(join(renderer, 'page/')).href.toLowerCase();

export function isMainPage(address: string): boolean {
  return address.toLowerCase().startsWith(mainPageFolder);
}
