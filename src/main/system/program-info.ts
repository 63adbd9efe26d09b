/** Tells pages which version runs, on which computer. */
import { hostname } from 'node:os';
import { app } from 'electron';
import { bridgeTable } from '../../shared/bridge';
import { answer } from '../page-bridge';

export function startProgramInfo(): void {
  answer('getAppVersion', () => app.getVersion());
  answer('getDeviceName', () => hostname() || bridgeTable.getDeviceName.neutral);
}
