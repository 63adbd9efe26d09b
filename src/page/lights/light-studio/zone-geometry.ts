/** Which zone of a moving head is edited, and what its heads share: on some bars one motor turns all of them. */
import type { Fixture, FixtureZone } from '../../facades/lights';
import { headCount, sharesPan } from '../fixtures/heads';
import { lights, studio } from './studio-state';

export interface PanInfo {
  /** For each head, whether it has a pan channel of its own. */
  own: readonly boolean[];
  /** Whether the first head's turns all of them. */
  shared: boolean;
}

export function panInfo(fixture: Fixture): PanInfo {
  const own = Array.from({ length: headCount(fixture) }, (_, head) =>
    fixture.ch.some(({ t, h = 0 }) => t === 'pan' && h === head),
  );
  return { own, shared: sharesPan(fixture) };
}

export interface ZoneGeometry {
  z: FixtureZone;
  /** The middle and half the width that count for this head. */
  p: number;
  w: number;
  canPan: boolean;
}

export function zoneGeo(
  fixture: Fixture,
  zones: readonly FixtureZone[],
  index: number,
  { own, shared }: PanInfo = panInfo(fixture),
): ZoneGeometry {
  const z = zones[index] as FixtureZone;
  const { p, w } = (shared && zones[0]) || z;
  const canPan = shared || own[index] === true;
  return { z, p, w: canPan ? w : 0, canPan };
}

type Pan = Partial<Pick<FixtureZone, 'p' | 'w'>>;

/** Changes a head's zone; `setPan` reaches all heads that turn with it. */
export function zoneSet(
  fixture: Fixture,
  index: number,
  edit: (zone: ZoneGeometry, setPan: (pan: Pan) => void) => void,
): void {
  const zones = lights().initZones(fixture);
  const pans = panInfo(fixture);
  const zone = zoneGeo(fixture, zones, index, pans);
  edit(zone, (pan) => {
    for (const each of pans.shared ? zones : [zone.z]) Object.assign(each, pan);
  });
}

/** The fixture whose zones are edited: a moving head that is open in the editor and has some. */
export function zoneEditFx(): Fixture | undefined {
  const { tab, editing } = studio;
  if (tab !== 'fx' || !editing) return undefined;
  return lights().cfg.fixtures.find(({ id, k, zoneOn }) => id === editing && k === 'mh' && zoneOn);
}
