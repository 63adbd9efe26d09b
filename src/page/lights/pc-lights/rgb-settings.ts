/** What the user has set for the lights in and around the PC: one record, which is changed in place before it is saved. */
import { isIpAddress } from '../../core/ip-address';
import { createLateWrite } from '../../core/late-write';
import { readSettings } from '../../core/storage';
import type { RgbSettings } from '../../facades/lights';

const KEY = 'kavoron_rgb_v1';

export const HOST = '127.0.0.1';
export const PORT = 6742;
export const MOST_LEDS = 490;

const defaults = (): RgbSettings => ({
  on: false,
  fx: 'pulse',
  bright: 1,
  bass: 0.8,
  idle: 'glow',
  rate: 25,
  orgb: { on: false, host: HOST, port: PORT, off: [] },
  govee: [],
  wled: [],
});

const listOf = <Entry>(found: readonly Entry[]): Entry[] => (Array.isArray(found) ? found : []);

export function readRgbSettings(): RgbSettings {
  const base = defaults();
  const found = readSettings(KEY, base);
  const orgb = { ...base.orgb, ...found.orgb };
  const lamps = <Lamp extends { ip: string }>(list: readonly Lamp[]) =>
    listOf(list).filter((lamp) => isIpAddress(lamp?.ip));
  return {
    ...found,
    orgb: { ...orgb, off: listOf(orgb.off) },
    govee: lamps(found.govee),
    wled: lamps(found.wled),
  };
}

export const settings = readRgbSettings();

const { soon, now } = createLateWrite(KEY);

export const save = (): void => soon(settings);
export const saveNow = now;
