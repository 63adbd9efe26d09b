/** Puts the bridge to the main process, and the page's settings beside it, into every window of the main page. */
import { contextBridge, ipcRenderer } from 'electron';
import { bridgeTable } from '../shared/bridge';
import { SETTINGS_ARGUMENT } from '../shared/settings';

type Callback = (...values: unknown[]) => void;

const memberOf = {
  flag: () => true,
  ask:
    (name: string) =>
    (...args: unknown[]) =>
      ipcRenderer.invoke(name, ...args),
  tell:
    (name: string) =>
    (...args: unknown[]) =>
      ipcRenderer.send(name, ...args),
  listener: (name: string) => (callback: Callback) => {
    ipcRenderer.on(name, (_event, ...values) => callback(...values));
  },
};
const members = Object.entries(bridgeTable).map(([name, { kind }]) => [name, memberOf[kind](name)]);
contextBridge.exposeInMainWorld('DesktopBridge', Object.fromEntries(members));

const settings = process.argv.find((argument) => argument.startsWith(SETTINGS_ARGUMENT));
contextBridge.exposeInMainWorld(
  'KavoronConfig',
  Object.freeze(JSON.parse(settings?.slice(SETTINGS_ARGUMENT.length) ?? '{}')),
);
