/** How the user wants songs to follow each other. */
import { readSettings, writeJson } from '../../core/storage';
import type { TransitionSettings } from '../../facades/dj';

const KEY = 'kavoron_crossfade_v1';

const DEFAULTS: TransitionSettings = {
  mode: 'smart',
  seconds: 6,
  smoothPause: true,
  normalize: true,
  style: 'party',
  bridge: true,
  mashup: 0,
  shorten: 'full',
  fx: true,
  order: 3,
};

/** Older versions only knew plain crossfades, on or off. */
function readStored(): TransitionSettings {
  const stored = readSettings<Partial<TransitionSettings> & { enabled?: unknown }>(KEY, {});
  const mode = typeof stored.enabled === 'boolean' ? (stored.enabled ? 'crossfade' : 'off') : DEFAULTS.mode;
  return { ...DEFAULTS, mode, ...stored };
}

export const settings = readStored();

export const storeSettings = () => writeJson(KEY, settings);
