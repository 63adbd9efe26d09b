// Answers `import … from 'electron'` and `require('electron')` in the main process.
import Module, { register } from 'node:module';
import { app } from './app';
import { complete, lacks } from './complete';
import { webContents } from './contents';
import { ipcMain } from './ipc-main';
import { session } from './session';
import * as system from './system';
import { BrowserWindow } from './windows';

const offered = {
  ...system,
  app,
  BrowserWindow,
  ipcMain,
  session,
  webContents: complete('webContents', webContents),
  get protocol() {
    return session.defaultSession.protocol;
  },
};

/** A module's imports must exist by name, so these do, and fail when they are used. */
const lacking = [
  'autoUpdater',
  'BaseWindow',
  'BrowserView',
  'contentTracing',
  'crashReporter',
  'inAppPurchase',
  'MessageChannelMain',
  'nativeTheme',
  'Notification',
  'pushNotifications',
  'safeStorage',
  'ShareMenu',
  'systemPreferences',
  'TouchBar',
  'Tray',
  'utilityProcess',
  'View',
  'WebContentsView',
  'webFrameMain',
];

const electron = complete('electron', {
  ...offered,
  ...Object.fromEntries(
    lacking.map((name) => {
      const fail = (): never => {
        throw lacks(name);
      };
      // The proxy stands on a class because only something constructible can be called with `new`
      // and reach the `construct` trap. Importing `Tray` works; calling it, constructing it or
      // reading a property of it throws.
      return [name, new Proxy(class {}, { construct: fail, get: fail, apply: fail })];
    }),
  ),
});

/**
 * Takes 'electron', 'electron/main' and 'electron/common', but not 'electron/renderer' or a
 * package whose name merely begins this way.
 */
const names = /^electron(\/(main|common))?$/;
const globalName = 'kavoron.electron';

export function answerElectron(): void {
  // The module generated below can't share this file's variables, so it finds the object through
  // the global symbol registry. This must be set before anyone imports 'electron'. Each key also
  // becomes an `export const`, so it has to be a valid identifier.
  Object.assign(globalThis, { [Symbol.for(globalName)]: electron });

  // Modules come from a loader of their own, which knows only addresses.
  const source = [
    `const electron = globalThis[Symbol.for('${globalName}')];`,
    'export default electron;',
    ...Object.keys(electron).map((name) => `export const ${name} = electron.${name};`),
  ].join('\n');
  const toUrl = (script: string): string => `data:text/javascript,${encodeURIComponent(script)}`;
  const answer = JSON.stringify({ url: toUrl(source), format: 'module', shortCircuit: true });
  register(
    toUrl(
      `export const resolve = (name, context, next) => ${names}.test(name) ? ${answer} : next(name, context);`,
    ),
  );

  const loader = Module as unknown as { _load(name: string, ...rest: unknown[]): unknown };
  const load = loader._load;
  // `require` gets the same object that `import` exports. All other names go to the loader that
  // was there before, with `this` and the remaining arguments unchanged.
  loader._load = function (name, ...rest) {
    return names.test(name) ? electron : load.call(this, name, ...rest);
  };
}
