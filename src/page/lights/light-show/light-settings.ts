/** The light show's settings: one record, which the light studio and the PC lighting change in place before they save. */
import { createLateWrite } from '../../core/late-write';
import { readJson } from '../../core/storage';
import type { LightSettings } from '../../facades/lights';
import { checkRoom } from '../fixtures/room-placement';
import { checkFixture, checkProfile, isFixture, isProfile } from './fixture-check';

const KEY = 'kavoron_licht_v1';

/** How many frames a second lamps can be sent. */
export const RATES: readonly number[] = [40, 30, 20];

const defaults = (): LightSettings => ({
  on: false,
  show: false,
  master: 1,
  style: 'auto',
  intensity: 0.7,
  strobe: false,
  dropFx: 'konzert',
  scene: 'auto',
  sceneColors: true,
  chatLight: false,
  chatToast: true,
  laser: true,
  fog: false,
  artColors: true,
  palette: 'party',
  custom: ['#ff0033', '#0044ff', '#ffcc00'],
  idle: 'glow',
  delay: 0,
  remoteDelay: 150,
  outDelay: 0,
  bassFx: 0.8,
  avoidWalls: true,
  motorCare: 1,
  audioSrc: 'kavoron',
  audioDev: '',
  cover: 1,
  change: 32,
  calm: 1,
  whiteHit: true,
  dropFlash: true,
  strobeSpeed: 1,
  laserFrom: 1,
  fogGap: 45,
  fogLen: 2.5,
  skip: [],
  quality: 'auto',
  rate: 40,
  unis: 1,
  glow: false,
  imported: [],
  fixtures: [],
  room: { w: 6, d: 5, h: 2.8 },
  iface: { type: 'none', host: '', universe: 0, portInfo: null },
});

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

/** Takes over what is found, also what the defaults don't know; a value of another kind than theirs is none. */
function overlay<Base extends object>(base: Base, found: unknown): Base {
  if (!isRecord(found)) return base;
  const fits = ([key, value]: [string, unknown]) =>
    !Object.hasOwn(base, key) || kindOf(value) === kindOf(Reflect.get(base, key));
  return { ...base, ...Object.fromEntries(Object.entries(found).filter(fits)) };
}

function settingsOf(found: unknown): LightSettings {
  const base = defaults();
  const { iface, room, ...rest } = isRecord(found) ? found : {};
  const settings = overlay(base, rest);
  return {
    ...settings,
    // One frame in an hour would look like none.
    rate: RATES.includes(settings.rate) ? settings.rate : base.rate,
    iface: overlay(base.iface, iface),
    room: checkRoom(overlay(base.room, room)),
    fixtures: settings.fixtures.filter(isFixture).map(checkFixture),
    imported: settings.imported.filter(isProfile).map(checkProfile),
  };
}

/** Four heads of this one stood at their slowest. */
function speedUp({ fixtures }: LightSettings): void {
  for (const fixture of fixtures) {
    const { pid, ch, speedFix } = fixture;
    if (pid !== 'cameo/hydrabeam-4000-rgbw' || ch.length !== 56 || speedFix) continue;
    for (const index of [4, 18, 32, 46]) {
      const channel = ch[index];
      if (channel?.t === 'x' && channel.v === 255) channel.v = 0;
    }
    fixture.speedFix = 1;
  }
}

export function readLightSettings(): LightSettings {
  const settings = settingsOf(readJson(KEY));
  speedUp(settings);
  return settings;
}

/** A setup from a file, to take the place of the current one; fails when the text is none. */
export function parseSetup(text: string, { on }: Pick<LightSettings, 'on'>): LightSettings {
  const found: unknown = JSON.parse(text);
  if (!isRecord(found) || !Array.isArray(found['fixtures']) || !found['fixtures'].every(isFixture)) {
    throw new Error('Format');
  }
  return { ...settingsOf(found), on };
}

export const { soon: saveSoon, now: saveNow } = createLateWrite(KEY);
