/** Fixtures from a file or an older version, made good enough for the show to run with them 40 times a second. */
import type { Fixture, FixtureChannel, FixtureKind, FixtureProfile, FixtureZone } from '../../facades/lights';
import { KINDS } from './fixture-words';

/** More would be no fixture, and would take up the memory. */
const MOST_HEADS = 64;

/** Whether anything can be made of it. */
export function isFixture(found: unknown): found is Partial<Fixture> & Pick<Fixture, 'id' | 'addr' | 'ch'> {
  if (typeof found !== 'object' || found === null) return false;
  const { id, addr, ch } = found as Partial<Fixture>;
  return typeof id === 'string' && id !== '' && Number.isFinite(addr) && Array.isArray(ch);
}

const isPair = (value: unknown) => Array.isArray(value) && value.length === 2 && value.every(Number.isFinite);
const isSlot = (slot: unknown) =>
  Array.isArray(slot) && Number.isFinite(slot[0]) && /^#[\da-f]{6}$/i.test(String(slot[1]));

function hasValues({ t, s }: FixtureChannel): boolean {
  if (t === 'sh') return isPair(s);
  return Array.isArray(s) && s.every(t === 'cw' ? isSlot : Number.isFinite);
}

/** What isn't a channel still has its place, and sends 0. */
function checkChannel(found: FixtureChannel): FixtureChannel {
  if (typeof found !== 'object' || found === null) return { t: 'x' };
  const { h, s, d, r, ...channel } = found;
  return {
    ...channel,
    ...(h !== undefined && Number.isInteger(h) && h >= 0 && h < MOST_HEADS && { h }),
    ...(s && hasValues(found) && { s }),
    ...(d && isPair(d) && { d }),
    ...(r && isPair(r) && { r }),
  };
}

const isText = (value: unknown): value is string => typeof value === 'string';

/** Whether fixtures can be made of what was once taken from a file. */
export function isProfile(found: unknown): found is FixtureProfile {
  if (typeof found !== 'object' || found === null) return false;
  const { id, n, m = '', modes } = found as Partial<FixtureProfile>;
  const isMode = (mode: unknown) =>
    typeof mode === 'object' && mode !== null && 'c' in mode && Array.isArray(mode.c) && mode.c.length > 0;
  return [id, n, m].every(isText) && Array.isArray(modes) && modes.length > 0 && modes.every(isMode);
}

export const checkProfile = (profile: FixtureProfile): FixtureProfile => ({
  ...profile,
  modes: profile.modes.map((mode) => ({ ...mode, c: mode.c.map(checkChannel) })),
});

const isNumber = (value: unknown): value is number => Number.isFinite(value);

export function checkFixture(found: Partial<Fixture> & Pick<Fixture, 'id' | 'addr' | 'ch'>): Fixture {
  const { name, k, pos, pr, tr, panC, tiltC, size, zones } = found;
  const fixture: Fixture = {
    pid: '',
    mode: '',
    mount: 'ceil',
    invPan: false,
    invTilt: false,
    ...found,
    name: isText(name) ? name : '',
    k: Object.hasOwn(KINDS, k ?? '') ? (k as FixtureKind) : 'other',
    ch: found.ch.map(checkChannel),
    pos: {
      x: isNumber(pos?.x) ? pos.x : 0,
      y: isNumber(pos?.y) ? pos.y : 0,
      z: isNumber(pos?.z) ? pos.z : 1,
    },
    pr: isNumber(pr) && pr > 0 ? pr : 540,
    tr: isNumber(tr) && tr > 0 ? tr : 270,
    panC: isNumber(panC) ? panC : 0.5,
    tiltC: isNumber(tiltC) ? tiltC : 0.5,
    size: isNumber(size) ? size : 0.6,
  };
  const isZone = (zone: Partial<FixtureZone> | null) => [zone?.p, zone?.t, zone?.w, zone?.h].every(isNumber);
  if (zones && !(Array.isArray(zones) && zones.every(isZone))) delete fixture.zones;
  return fixture;
}
