/** What the user chose for autoplay. */
import { assign } from '../../../shared/assign';
import { readSettings, writeJson } from '../../core/storage';
import type { InstantPlaySettings } from '../../facades/music';

const KEY = 'kavoron_sofort_v1';

export const autoplaySettings: InstantPlaySettings = readSettings(KEY, { autoplay: true, mix: 0.5 });

export function changeSettings(changes: Partial<InstantPlaySettings>): void {
  assign(autoplaySettings, changes);
  writeJson(KEY, autoplaySettings);
}
