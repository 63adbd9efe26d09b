/** Switches the sources on and off. They run on while the view is closed, and across the end of a broadcast. */
import { page } from '../../../core/page';
import { onSignInChange } from '../../../core/session';
import { t } from '../../../core/text';
import { onManager, tellManager } from '../manager-events';
import { cfg, saveCfg } from '../manager-settings';
import { type CapturedKind, manager } from '../manager-state';
import { applyMix, hasSound, joinMix, leaveMix } from './broadcast-mixer';
import { captureFailure, captures, screenConstraints, stopStream } from './captures';
import { listDevices } from './device-lists';

/** The newest start of each source that is still under way. One that was replaced or called off is dropped as it arrives. */
const starting = new Map<CapturedKind, symbol>();

export const isStarting = (kind: CapturedKind): boolean => starting.has(kind);

/** Whoever shows or sends the sources hears of it after the mixer has followed. */
function tellSource(kind: CapturedKind | 'music'): void {
  applyMix();
  tellManager('source', kind);
}

async function startSrc(kind: CapturedKind): Promise<void> {
  const mine = Symbol(kind);
  starting.set(kind, mine);
  tellManager('starting');
  try {
    const stream = await captures[kind]();
    if (starting.get(kind) !== mine) return stopStream(stream);
    starting.delete(kind);
    if (stream) run(kind, stream);
  } catch (failure) {
    if (starting.get(kind) !== mine) return;
    starting.delete(kind);
    // It may have started, but not found its way into the mixer.
    stopStream(manager[kind]);
    manager[kind] = null;
    manager.err = captureFailure(failure);
  }
  tellSource(kind);
  // Devices have names only once one of them was allowed.
  await listDevices();
}

function run(kind: CapturedKind, stream: MediaStream): void {
  manager[kind] = stream;
  manager.err = '';
  // The screen has brought the same sound along, which would be heard twice.
  if (kind === 'screen' && manager.pc && stream.getAudioTracks().length > 0) stopSrc('pc');
  if (hasSound(kind)) joinMix(kind);
  const [track] = [...stream.getVideoTracks(), ...stream.getAudioTracks()];
  // The system has ended the sharing, or the device was unplugged.
  track?.addEventListener('ended', () => {
    if (manager[kind] === stream) stopSrc(kind);
  });
}

function stopSrc(kind: CapturedKind): void {
  starting.delete(kind);
  stopStream(manager[kind]);
  manager[kind] = null;
  if (hasSound(kind)) leaveMix(kind);
  tellSource(kind);
}

/** Has a running source follow a new choice of its device. */
export async function restartSrc(kind: CapturedKind): Promise<void> {
  if (!manager[kind] && !isStarting(kind)) return;
  stopSrc(kind);
  await startSrc(kind);
}

export async function toggleSrc(kind: CapturedKind | 'music'): Promise<void> {
  if (kind === 'music') {
    cfg.musicOn = !cfg.musicOn;
    saveCfg();
    tellSource(kind);
  } else if (manager[kind]) stopSrc(kind);
  else if (kind === 'pc' && manager.screen?.getAudioTracks().length)
    page.showToast(t('Der PC-Ton läuft schon über „Bildschirm teilen“ mit.'));
  else if (!isStarting(kind)) await startSrc(kind);
}

/** Has a shared screen deliver what the picture needs from now on. */
function followSize(): void {
  const [track] = manager.screen?.getVideoTracks() ?? [];
  track?.applyConstraints(screenConstraints()).catch(() => {});
}

export function startSourceSwitches(): void {
  onManager('size', followSize);
  // Nobody goes live with the camera of who was here before.
  onSignInChange(() => {
    for (const kind of Object.keys(captures) as CapturedKind[]) {
      if (manager[kind] || isStarting(kind)) stopSrc(kind);
    }
  });
}
