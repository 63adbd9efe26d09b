/** What the equalizer is set to: on the live chain, kept aside while it is switched off, and stored. */
import { state } from '../../core/page';
import { readJson, readText, writeJson, writeText } from '../../core/storage';

const STATE_KEY = 'kavoron_eq_state';
const ENABLED_KEY = 'kavoron_eq_enabled';

export const gainOf = (decibels: number) => 10 ** (decibels / 20);
export const decibelsOf = (gain: number) => 20 * Math.log10(gain);
/** Levels come from storage and other windows; what is no number counts as 0 dB. */
export const level = (value: unknown) => Number(value) || 0;

/** The preamp as a linear gain, and the bands in dB. */
interface EqualizerValues {
  preamp: number;
  bands: readonly number[];
}

/** The chain's, one for each band. */
let filters: readonly BiquadFilterNode[] = [];
/** What is set while the equalizer is off. */
let aside: EqualizerValues | undefined;

export const isEqualizerOn = (): boolean => !aside;

export const equalizerValues = (): EqualizerValues =>
  aside ?? {
    preamp: state.eqPreampGain?.gain.value ?? 1,
    bands: filters.map(({ gain }) => gain.value),
  };

function setLive(preamp: number, bands: readonly number[]): void {
  if (state.eqPreampGain) state.eqPreampGain.gain.value = preamp;
  filters.forEach(({ gain }, band) => {
    gain.value = bands[band] ?? 0;
  });
}

/** Changes values; while the equalizer is off they wait with the others for its return. */
export function changeValues(change: { preamp?: number; bands?: readonly number[] }): void {
  const values = equalizerValues();
  const preamp = change.preamp === undefined ? values.preamp : gainOf(change.preamp);
  const bands = values.bands.map((before, band) => (change.bands ? (change.bands[band] ?? 0) : before));
  if (aside) aside = { preamp, bands };
  else setLive(preamp, bands);
  writeJson(STATE_KEY, { preamp: Math.round(decibelsOf(preamp) * 10) / 10, bands });
}

export function switchEqualizer(on: boolean): void {
  writeText(ENABLED_KEY, on ? '1' : '0');
  setSwitch(on);
}

function setSwitch(on: boolean): void {
  if (on === isEqualizerOn()) return;
  const { preamp, bands } = equalizerValues();
  aside = on ? undefined : { preamp, bands };
  if (on) setLive(preamp, bands);
  else setLive(1, []);
}

/** Puts the stored values into the filters of a chain that was just built. */
export function restoreEqualizer(built: readonly BiquadFilterNode[]): void {
  filters = built;
  const stored = readJson(STATE_KEY);
  if (typeof stored === 'object' && stored && 'bands' in stored && Array.isArray(stored.bands)) {
    const preamp = 'preamp' in stored ? level(stored.preamp) : 0;
    setLive(gainOf(preamp), stored.bands.map(level));
  }
  if (readText(ENABLED_KEY) === '0') setSwitch(false);
}
