/** Whether the user streams: the desktop program has a switch for that. */
import { readText, writeText } from '../../core/storage';

const KEY = 'kavoron_streamer_mode_shown';

export const isStreamerModeOn = (): boolean => readText(KEY) === '1';

export function keepStreamerMode(on: boolean): void {
  writeText(KEY, on ? '1' : '0');
}

/** The desktop program has an overlay of its own; a browser gets that of the server. */
export const isDesktop = (): boolean => window.DesktopBridge?.overlayEvent !== undefined;

export const isStreamer = (): boolean => !isDesktop() || isStreamerModeOn();
