/** What the equalizer is set to: on the live chain, kept aside while it is switched off, and stored. */
import { provide, state } from '../../core/page';
import { readJson, readText, writeJson, writeText } from '../../core/storage';

declare module '../../core/page' {
  interface PageState {
    /** The bands in dB while the equalizer is off; null while it is on. */
    eqStoredBands: number[] | null;
    /** The preamp's linear gain while the equalizer is off. */
    eqStoredPreamp: number;
  }
}
provide(state, { eqStoredBands: null, eqStoredPreamp: 1 });

const STATE_KEY = 'kavoron_eq_state';
const ENABLED_KEY = 'kavoron_eq_enabled';

export const gainOf = (decibels: number) => 10 ** (decibels / 20);
export const decibelsOf = (gain: number) => 20 * Math.log10(gain);
/** Levels come from storage and other windows; what is no number counts as 0 dB. */
export const level = (value: unknown) => Number(value) || 0;

/** The set values: those kept aside while the equalizer is off. */
export function equalizerValues(): { preamp: number; bands: number[] } {
  return {
    preamp: state.eqStoredBands ? state.eqStoredPreamp : (state.eqPreampGain?.gain.value ?? 1),
    bands: state.eqStoredBands ?? state.eqFilters.map(({ gain }) => gain.value),
  };
}

function setLive(preamp: number, bands: readonly number[]): void {
  if (state.eqPreampGain) state.eqPreampGain.gain.value = preamp;
  state.eqFilters.forEach(({ gain }, band) => {
    gain.value = bands[band] ?? 0;
  });
}

/** Changes values; while the equalizer is off they wait with the others for its return. */
export function changeValues(change: { preamp?: number; bands?: readonly number[] }): void {
  const values = equalizerValues();
  const preamp = change.preamp === undefined ? values.preamp : gainOf(change.preamp);
  const bands = values.bands.map((before, band) => (change.bands ? (change.bands[band] ?? 0) : before));
  if (state.eqStoredBands) {
    state.eqStoredPreamp = preamp;
    state.eqStoredBands = bands;
  } else setLive(preamp, bands);
  writeJson(STATE_KEY, { preamp: Math.round(decibelsOf(preamp) * 10) / 10, bands });
}

export function switchEqualizer(on: boolean): void {
  writeText(ENABLED_KEY, on ? '1' : '0');
  setSwitch(on);
}

function setSwitch(on: boolean): void {
  const { eqStoredBands } = state;
  if (on === !eqStoredBands) return;
  if (eqStoredBands) {
    state.eqStoredBands = null;
    setLive(state.eqStoredPreamp, eqStoredBands);
  } else {
    const { preamp, bands } = equalizerValues();
    state.eqStoredPreamp = preamp;
    state.eqStoredBands = bands;
    setLive(1, []);
  }
}

/** Puts the stored values into a chain that was just built. */
export function restoreEqualizer(): void {
  const stored = readJson(STATE_KEY);
  if (typeof stored === 'object' && stored && 'bands' in stored && Array.isArray(stored.bands)) {
    const preamp = 'preamp' in stored ? level(stored.preamp) : 0;
    setLive(gainOf(preamp), stored.bands.map(level));
  }
  if (readText(ENABLED_KEY) === '0') setSwitch(false);
}
