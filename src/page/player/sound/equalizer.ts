/** The equalizer's presets, and its operations on the page's own chain. */
import type { EqualizerPreset } from '../../../shared/records';
import { isAndroid } from '../../core/host';
import { API, provide } from '../../core/page';
import { readJson } from '../../core/storage';
import { answer } from '../../server/replies';
import { EQ_FREQS, ensureAudioGraph } from './audio-chain';
import {
  changeValues,
  decibelsOf,
  equalizerValues,
  isEqualizerOn,
  level,
  switchEqualizer,
} from './equalizer-state';

const preset = (name: string, preamp: number, ...bands: number[]): EqualizerPreset => ({
  name,
  preamp,
  bands,
});

const FLAT = preset('Flach (zurücksetzen)', 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
const BUILT_IN = [
  FLAT,
  preset('Bass-Boost', 0, 6, 5, 4, 2, 0, 0, 0, 0, 0, 0),
  preset('Höhen-Boost', 0, 0, 0, 0, 0, 0, 0, 2, 4, 5, 6),
  preset('Vocal-Boost', -1, -2, -1, 0, 2, 4, 4, 3, 1, 0, -1),
  preset('Pop', 0, -1, 1, 3, 3, 1, 0, -1, -1, 1, 2),
  preset('Rock', 0, 4, 3, 1, -1, -2, 0, 2, 3, 4, 4),
  preset('Elektronisch', 1, 5, 4, 1, 0, -2, 1, 0, 1, 3, 5),
  preset('Akustisch', 0, 3, 3, 2, 1, 1, 1, 2, 3, 3, 2),
];
export const EQ_BUILTIN_PRESET_COUNT = BUILT_IN.length;

export const CUSTOM_PRESETS_KEY = 'kavoron_custom_eq_presets';

/** The user's own presets as they are stored now, without entries that are none. */
export function ownPresets(): EqualizerPreset[] {
  const stored = readJson(CUSTOM_PRESETS_KEY);
  if (!Array.isArray(stored)) return [];
  return stored
    .filter((entry) => typeof entry?.name === 'string')
    .map(({ name, preamp, bands }) => ({
      name,
      preamp: level(preamp),
      bands: EQ_FREQS.map((_, band) => level(Array.isArray(bands) ? bands[band] : 0)),
    }));
}

/** The built-in presets, then the user's own as they were when the page loaded. */
export const EQ_PRESETS: readonly EqualizerPreset[] = [...BUILT_IN, ...ownPresets()];

const toHalf = (decibels: number) => Math.round(decibels * 2) / 2;

export function startEqualizer(): void {
  if (isAndroid) return;
  provide(API, {
    async equalizerInfo() {
      ensureAudioGraph();
      const { preamp, bands } = equalizerValues();
      return {
        ok: true,
        minLevel: -15,
        maxLevel: 15,
        preampMinLevel: -12,
        preampMaxLevel: 12,
        preampLevel: toHalf(decibelsOf(preamp)),
        bands: bands.map((gain, band) => ({ band, freqHz: EQ_FREQS[band] ?? 0, level: toHalf(gain) })),
        enabled: isEqualizerOn(),
        presets: EQ_PRESETS.map(({ name }) => name),
      };
    },
    async setEqualizerBand(band, decibels) {
      ensureAudioGraph();
      changeValues({
        bands: equalizerValues().bands.map((before, i) => (i === band ? level(decibels) : before)),
      });
      return answer({});
    },
    async setEqualizerPreamp(decibels) {
      ensureAudioGraph();
      changeValues({ preamp: level(decibels) });
      return answer({});
    },
    async setEqualizerPreset(index) {
      ensureAudioGraph();
      changeValues(EQ_PRESETS[index] ?? FLAT);
      return answer({});
    },
    async setEqualizerValues(preamp, bands) {
      ensureAudioGraph();
      switchEqualizer(true);
      changeValues({ preamp: level(preamp), bands: bands.map(level) });
      return answer({});
    },
    async setEqualizerEnabled(enabled) {
      ensureAudioGraph();
      switchEqualizer(enabled);
      return answer({});
    },
  });
}
