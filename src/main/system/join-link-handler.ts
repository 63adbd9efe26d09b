/** Links like kavoron://join/AB12CD open the program and let its user join a jam. */
import { app } from 'electron';
import { extractJoinCode } from '../../shared/join-code';
import { getMainWindow, holdJoinCode, joinJam } from '../windows/main-window';
import { exitMiniPlayer } from '../windows/mini-window';

const linkAmong = (args: readonly string[]) => args.find((argument) => argument.startsWith('kavoron://'));

function handleJoinUrl(address: string | undefined): void {
  const code = extractJoinCode(address ?? '');
  if (!code) return;
  if (getMainWindow()) exitMiniPlayer();
  joinJam(code);
}

/** From the source folder, the system must be told the program beside Electron's binary. */
export function claimJoinLinks(): void {
  if (app.isPackaged) app.setAsDefaultProtocolClient('kavoron');
  else app.setAsDefaultProtocolClient('kavoron', process.execPath, [app.getAppPath()]);
}

export function receiveJoinLinks(): void {
  app.on('second-instance', (_event, args) => handleJoinUrl(linkAmong(args)));
  // macOS hands links over as events.
  app.on('open-url', (event, address) => {
    event.preventDefault();
    handleJoinUrl(address);
  });
}

/** The link that started the program waits for the main window. */
export function holdOwnJoinLink(): void {
  const link = linkAmong(process.argv);
  if (link) holdJoinCode(extractJoinCode(link));
}
