/** Gives the functions that choose the picture's quality what they need of the manager. */
import { byId } from '../../../ui/markup/elements';
import { autoTune } from '../../live-stream/automatic-quality';
import type { BroadcastDesk } from '../../live-stream/broadcast-desk';
import { netTest } from '../../live-stream/connection-test';
import { askOnAir } from '../../on-air/on-air-request';
import { renderBar } from '../frame/status-bar';
import { addManagerActions, onManager, tellManager } from '../manager-events';
import { cfg, saveCfg } from '../manager-settings';
import { manager } from '../manager-state';

export const desk: BroadcastDesk = {
  cfg,
  ask: askOnAir,
  isLive: () => manager.sid !== null,
  applyQuality() {
    saveCfg();
    tellManager('size');
  },
  showAutoInfo(text) {
    manager.autoInfo = text;
    renderBar();
  },
  testButton: () => byId('oamNet', HTMLButtonElement),
};

export function startQualityDesk(): void {
  addManagerActions({ nettest: () => void netTest(desk, true) });
  onManager('auto', () => void autoTune(desk, true));
  onManager('opened', () => {
    if (cfg.auto !== false && cfg.mode !== 'obs') void autoTune(desk, false);
  });
}
