/** The presets that the equalizer panel offers: the built-in ones, then the user's own as they are stored by now. */
import type { EqualizerPreset } from '../../../shared/records';
import { isAndroid } from '../../core/host';
import { writeJson } from '../../core/storage';
import { CUSTOM_PRESETS_KEY, EQ_BUILTIN_PRESET_COUNT, EQ_PRESETS, ownPresets } from '../sound/equalizer';

/** The preamp's level, then the bands', in dB. */
export type Levels = readonly number[];

export interface PanelPreset {
  name: string;
  levels: Levels;
  isOwn: boolean;
}

const forPanel = ({ name, preamp, bands }: EqualizerPreset, isOwn: boolean): PanelPreset => ({
  name: name === 'Flach (zurücksetzen)' ? 'Flach' : name,
  // The Android app's equalizer has no preamp.
  levels: [isAndroid ? 0 : preamp, ...bands],
  isOwn,
});

export function panelPresets(): PanelPreset[] {
  return [
    ...EQ_PRESETS.slice(0, EQ_BUILTIN_PRESET_COUNT).map((preset) => forPanel(preset, false)),
    ...ownPresets().map((preset) => forPanel(preset, true)),
  ];
}

const SAME = 0.01;

export function matchingPreset(levels: Levels): PanelPreset | undefined {
  return panelPresets().find((preset) =>
    levels.every((level, index) => Math.abs(level - (preset.levels[index] ?? 0)) < SAME),
  );
}

const othersThan = (name: string) => ownPresets().filter((preset) => preset.name !== name);

/** Takes the place of an own preset of the same name; says whether it could be stored. */
export function savePreset(name: string, [preamp = 0, ...bands]: Levels): boolean {
  return writeJson(CUSTOM_PRESETS_KEY, [...othersThan(name), { name, preamp, bands }]);
}

export function deletePreset(name: string): void {
  writeJson(CUSTOM_PRESETS_KEY, othersThan(name));
}
