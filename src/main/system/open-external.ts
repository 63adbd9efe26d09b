/** Opens addresses outside the program. They come from pages, so only harmless kinds go through. */
import { shell } from 'electron';

const HARMLESS = new Set(['http:', 'https:', 'mailto:']);

export function openExternalSafe(address: string): void {
  if (!URL.canParse(address)) return;
  const { href, protocol } = new URL(address);
  if (HARMLESS.has(protocol)) shell.openExternal(href).catch(() => {});
}
