// Joins the functions under in-page/ to the scripts that Chromium runs before a page's own.
import { readFileSync } from 'node:fs';
import { makeBridge } from './in-page/bridge';
import { makeCodec } from './in-page/codec';
import { offerDevices } from './in-page/devices';
import { watchDragAreas } from './in-page/drag-areas';
import { type PageSettings, pageWorld } from './in-page/page-world';
import { type PreloadSettings, preloadWorld } from './in-page/preload-world';
import { watchRightClicks } from './in-page/right-clicks';
import { workerWorld } from './in-page/worker-world';

/**
 * Offset and length are passed because an array may be a view of part of a larger buffer, and the
 * rest must not be encoded.
 */
export const codec = makeCodec(
  (bytes) => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
  (text) => Buffer.from(text, 'base64'),
);

/** tsx marks functions with their names through a helper that pages don't have. */
const nameHelper = 'const __name = (named) => named;';

export function pageScript(settings: PageSettings): string {
  // The functions are inserted as source text. They can't reach imports or variables of their
  // modules, so whatever they need has to come in as an argument, and settings have to survive
  // JSON.
  return `{ ${nameHelper} (${pageWorld})(${JSON.stringify(settings)}, ${makeBridge}, ${offerDevices}); }`;
}

export function workerScript(schemes: PageSettings['schemes']): string {
  return `{ ${nameHelper} (${workerWorld})(${JSON.stringify(schemes)}); }`;
}

export function preloadScript(settings: PreloadSettings, preloadFile: string | undefined): string {
  // The wrapper gives the preload its CommonJS names as parameters. The line breaks matter: a file
  // that ends in a line comment would otherwise swallow the closing brace. Without a file, the
  // word `undefined` lands in the script.
  const preload = preloadFile
    ? `(require, module, exports, process, global) => {\n${readPreload(preloadFile)}\n}`
    : undefined;
  return `{ ${nameHelper} (${preloadWorld})(${JSON.stringify(settings)}, ${makeBridge}, ${makeCodec}, ${watchDragAreas}, ${watchRightClicks}, ${preload}); }`;
}

function readPreload(file: string): string {
  try {
    // Thrown here to share the report below: like an unreadable file, it is logged, and the page
    // goes on with an empty preload.
    if (file.endsWith('.mjs')) throw new Error('The stand-in for Electron runs only CommonJS preloads');
    return readFileSync(file, 'utf8');
  } catch (error) {
    console.error(`Unable to load preload script: ${file}\n`, error);
    return '';
  }
}
