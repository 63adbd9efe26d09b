/** The page's one light rig: what is set, what is done by hand, and what the lamps show. */
import { songMapOf } from '../../dj/song-map/song-map';
import type { LightShow } from '../../facades/lights';
import { type LightRig, newRig } from '../light-core/rig';
import { emit } from './light-events';
import { parseSetup, readLightSettings, saveSoon } from './light-settings';
import { getCues } from './own-cues';

export const rig: LightRig = newRig({
  settings: readLightSettings(),
  songMap: songMapOf,
  cues: getCues,
  emit,
});

/** To be called after each change of the settings. */
export function save(): void {
  saveSoon(rig.settings);
  emit('change');
}

export const exportConfig: LightShow['exportConfig'] = () => JSON.stringify(rig.settings, null, 1);

/**
 * Takes over a setup from a file; fails when the text is none. Whoever made it was asked about other people, so it doesn't
 * allow strobe effects: answers whether it would.
 */
export function importConfig(text: string): boolean {
  const mayStrobe = rig.settings.strobe;
  rig.settings = parseSetup(text, rig.settings);
  const wouldStrobe = rig.settings.strobe && !mayStrobe;
  if (wouldStrobe) rig.settings.strobe = false;
  save();
  return wouldStrobe;
}
