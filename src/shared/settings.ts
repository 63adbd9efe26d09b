/**
 * The addresses and ids that differ between installations, in one place for the main process and the pages.
 * An environment variable overrides each without a rebuild, and `npm run dist` builds in what they say. The defaults
 * belong to the practice server, so that the program runs from a fresh clone.
 */

export const PRACTICE_SERVER_PORT = 4780;

const definitions = {
  /** Base address of the central server, without a trailing slash. */
  serverAddress: { variable: 'KAVORON_SERVER', value: `http://127.0.0.1:${PRACTICE_SERVER_PORT}` },
  /** Numeric address that the phone host falls back to. */
  mainServerIp: { variable: 'KAVORON_SERVER_IP', value: '127.0.0.1' },
  /** Where update descriptions are looked for, in order, separated by blanks; a path alone lies on the server. */
  updateAddresses: {
    variable: 'KAVORON_UPDATES',
    value: [
      '/download/update.php?platform=windows',
      '/kavoron-update.php?platform=windows',
      '/download/files/kavoron/windows/update.php',
    ].join(' '),
  },
  /** The maker's page with the program for every system; a path alone lies on the server. */
  downloadAddress: { variable: 'KAVORON_DOWNLOADS', value: '/download/files/kavoron/' },
  /** What the maker's web site is called. */
  websiteName: { variable: 'KAVORON_WEBSITE', value: 'Kavoron-Website' },
  /** The name in the code signature that an installer must carry to be started. */
  updatePublisher: { variable: 'KAVORON_PUBLISHER', value: 'Kavoron' },
  /** Application id under which Discord shows what is playing; empty switches the presence off. */
  discordApplicationId: { variable: 'KAVORON_DISCORD_ID', value: '' },
  /** Where the local server for streaming software listens; programs that run side by side need one each. */
  overlayPort: { variable: 'KAVORON_OVERLAY_PORT', value: '5757' },
  /** Base address of the public interface that knows 30-second previews, without a trailing slash. */
  previewAddress: { variable: 'KAVORON_PREVIEWS', value: 'https://api.deezer.com' },
  /** "1" leaves it to the web engine whether it draws on the graphics card, for computers on which that fails. */
  safeGraphics: { variable: 'KAVORON_SAFE_GPU', value: '0' },
} as const;

/** The environment variables that name them. */
export const settingVariables: readonly string[] = Object.values(definitions).map(({ variable }) => variable);

export type Settings = Readonly<Record<keyof typeof definitions, string>>;

/** The share of the settings that pages may know; they find it as `window.KavoronConfig`. */
export type PageSettings = Pick<
  Settings,
  'serverAddress' | 'mainServerIp' | 'downloadAddress' | 'websiteName' | 'overlayPort'
>;

export function readSettings(environment: Readonly<Record<string, string | undefined>>): Settings {
  const entries = Object.entries(definitions).map(([name, { variable, value }]) => [
    name,
    environment[variable] ?? value,
  ]);
  return Object.freeze(Object.fromEntries(entries) as Record<keyof Settings, string>);
}

export function pageSettings(settings: Settings): PageSettings {
  const { serverAddress, mainServerIp, downloadAddress, websiteName, overlayPort } = settings;
  return Object.freeze({ serverAddress, mainServerIp, downloadAddress, websiteName, overlayPort });
}

/** By this id Windows knows that the program belongs to the shortcuts that its installer made. */
export const APP_ID = 'com.kavoron.desktop';

/** Begins the argument by which the main process hands a window's preload the page's settings, as JSON. */
export const SETTINGS_ARGUMENT = '--kavoron-settings=';
