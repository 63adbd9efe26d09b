// The arguments of this start, and the switches that Chromium gets.
import { fileURLToPath } from 'node:url';
import { complete } from './complete';

/** Flags of Node's that take their value from the next argument. */
const withValue = new Set(['-r', '--require']);

export const executable = fileURLToPath(new URL('electron', import.meta.url));
export const args = process.argv.slice(2);
export const preloadedModules: string[] = [];
export const switches = new Map<string, string>();
export let entry = '.';

{
  let hasEntry = false;
  for (let index = 0; index < args.length; index++) {
    const arg = args[index] ?? '';
    if (!hasEntry && withValue.has(arg)) preloadedModules.push(args[++index] ?? '');
    else if (arg.startsWith('--')) {
      const [name = '', ...value] = arg.slice(2).split('=');
      switches.set(name, value.join('='));
    } else if (!hasEntry && !arg.startsWith('-')) {
      entry = arg;
      hasEntry = true;
    }
  }
}

export const commandLine = complete('app.commandLine', {
  appendSwitch(name: string, value = ''): void {
    const key = name.toLowerCase();
    // Lists of features add up, as the stand-in and test tools give some as well.
    const listed = key.endsWith('-features') && switches.get(key);
    switches.set(key, listed ? `${listed},${value}` : String(value));
  },
  removeSwitch: (name: string): void => void switches.delete(name.toLowerCase()),
  hasSwitch: (name: string): boolean => switches.has(name.toLowerCase()),
  getSwitchValue: (name: string): string => switches.get(name.toLowerCase()) ?? '',
});

/** What the pages' language is, as `navigator.language` tells it. */
export const language = (): string => switches.get('lang') || 'de-DE';

/** A pointer that hovers and points finely. */
const mouse = 'primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4';

/** Flags that the stand-in sees to. */
const ours = new Set([
  'inspect',
  'inspect-brk',
  'user-data-dir',
  'no-sandbox',
  'disable-features',
  'enable-features',
]);

const needlessFeatures = [
  // Pages of a development server ask the loopback server behind own schemes.
  'LocalNetworkAccessChecks',
  'HttpsUpgrades',
  'MediaRouter',
  'OptimizationHints',
  // Each of these keeps a page process of its own.
  'SpareRendererForSitePerProcess',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'WebUIOmniboxPopup',
];

export function chromiumSwitches(profile: string, isHeadless: boolean): string[] {
  const features = (name: string, list: string[]): string =>
    `--${name}=${[...list, ...commandLine.getSwitchValue(name).split(',')].filter(Boolean).join(',')}`;
  const chosen = [...switches].filter(([name]) => !ours.has(name));
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    features('disable-features', needlessFeatures),
    // One process less.
    features('enable-features', ['NetworkServiceInProcess2']),
    '--no-startup-window',
    '--no-first-run',
    '--no-default-browser-check',
    '--allow-file-access-from-files',
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-backgrounding-occluded-windows',
    '--disable-breakpad',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-extensions',
    '--disable-popup-blocking',
    '--disable-sync',
    '--disable-infobars',
    '--hide-crash-restore-bubble',
    '--metrics-recording-only',
    '--password-store=basic',
    ...(isHeadless ? ['--headless', '--screen-info={1920x1080}', '--use-fake-device-for-media-stream'] : []),
    // Chromium's sandbox refuses to run for root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    `--accept-lang=${language()}`,
    // Without a display, Chromium takes the pointer for a finger.
    `--blink-settings=${mouse}`,
    ...chosen.map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
  ];
}
