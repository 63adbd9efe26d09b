/** The DJ's recordings; each broadcast leaves one. */
import { onSignInChange } from '../../../core/session';
import { byId } from '../../../ui/markup/elements';
import { showOwnRecordings } from '../../on-air/own-recordings';
import { onManager } from '../manager-events';

/** In milliseconds, until the server has finished one. */
const RECORDING_TAKES = 9000;

export function startRecordingsPane(): void {
  const load = showOwnRecordings(byId('oamVods'));
  onManager('opened', load);
  onManager('onAir', (isLive) => void (isLive || setTimeout(load, RECORDING_TAKES)));
  onSignInChange(load);
}
