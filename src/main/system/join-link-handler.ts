/** Links like kavoron://join/AB12CD open the program and let its user join a jam. */
import { app } from 'electron';
import { extractJoinCode } from '../../shared/join-code';
import { getMainWindow, joinJam } from '../windows/main-window';
import { exitMiniPlayer } from '../windows/mini-window';

function follow(address: string): void {
  const code = extractJoinCode(address);
  if (!code) return;
  if (getMainWindow()) exitMiniPlayer();
  joinJam(code);
}

function followAmong(startArguments: readonly string[]): void {
  follow(startArguments.find((argument) => argument.startsWith('kavoron://')) ?? '');
}

/** Before the platform is ready: macOS hands over the link that started the program as its first event. */
export function startJoinLinks(): void {
  // From the source folder, the system must be told the program beside Electron's binary.
  if (app.isPackaged) app.setAsDefaultProtocolClient('kavoron');
  else app.setAsDefaultProtocolClient('kavoron', process.execPath, [app.getAppPath()]);

  followAmong(process.argv);
  app.on('second-instance', (_event, args) => followAmong(args));
  app.on('open-url', (event, address) => {
    event.preventDefault();
    follow(address);
  });
}
