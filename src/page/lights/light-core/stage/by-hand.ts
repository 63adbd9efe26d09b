/**
 * What the user does by hand. It lies over the show's picture and wins at once, also while that is frozen or comes
 * late; the show itself knows nothing of it.
 */
import { assign } from '../../../../shared/assign';
import { clamp } from '../../../../shared/clamp';
import type { Fixture, HeadState, ManualState } from '../../../facades/lights';
import { hasShutter, sharesPan } from '../../fixtures/heads';
import { zoneOf } from '../../fixtures/zones';
import { headStates, type LightRig } from '../rig';

type Change = Partial<HeadState>;

const WHITE: Change = { r: 1, g: 1, b: 1 };
const BLACK: Change = { r: 0, g: 0, b: 0 };
const LIT: Change = { dim: 1, ...WHITE };
const DARK: Change = { dim: 0, strobe: 0, lon: 0, fog: 0 };
/** What would disturb while the user sets up where a fixture points. */
const PLAIN: Change = { strobe: 0, uv: 0, lon: 0, fog: 0, gobo: 0 };

function changeAll(rig: LightRig, change: (fixture: Fixture) => Change): void {
  for (const fixture of rig.settings.fixtures) {
    const changes = change(fixture);
    for (const head of headStates(rig, fixture)) assign(head, changes);
  }
}

/** Whether a fixture strobes; where the user hasn't allowed that, it shines without flicker instead. */
const strobes = ({ manual, settings }: LightRig, { k }: Fixture) =>
  manual.strobe && settings.strobe && k !== 'fog' && k !== 'laser';

const shines = ({ manual, settings }: LightRig, { k }: Fixture) =>
  k !== 'fog' && (manual.flash || (manual.strobe && !settings.strobe && k !== 'laser'));

const isHeld = ({ identify, blackout, flash, strobe, fog }: ManualState) =>
  identify !== null || blackout || flash || strobe || fog;

/** Lays what is held over the running show. */
function layHolds(rig: LightRig, now: number): void {
  const { identify, blackout, fog } = rig.manual;
  changeAll(rig, (fixture) => {
    if (identify === fixture.id) return { ...DARK, ...LIT, lon: 1, uv: 1 };
    if (identify) return { ...DARK, ...BLACK };
    if (blackout) return { ...DARK, uv: 0, spin: 0 };
    if (fixture.k === 'fog') return fog ? { fog: 1 } : {};
    if (!strobes(rig, fixture)) return shines(rig, fixture) ? LIT : {};
    // Without a shutter the brightness itself flashes.
    const isLit = (now * 10) % 1 < 0.35 || hasShutter(fixture);
    return { ...WHITE, dim: isLit ? 1 : 0, strobe: 1 };
  });
}

/** The picture while no show runs: dark but for what is held, and moving heads at rest. */
export function showNothing(rig: LightRig): void {
  const { identify, blackout, fog } = rig.manual;
  changeAll(rig, (fixture) => {
    const isMeant = identify === fixture.id;
    const isStrobing = !blackout && strobes(rig, fixture);
    const isLit = isMeant || (!blackout && shines(rig, fixture));
    return {
      ...(isLit || isStrobing ? LIT : { ...BLACK, dim: 0 }),
      uv: isLit ? 1 : 0,
      strobe: isStrobing ? 1 : 0,
      lon: isMeant ? 1 : 0,
      spin: 0,
      fog: fog && !blackout ? 1 : 0,
      // From there the motors set out when the show begins.
      ...(fixture.k === 'mh' && {
        pan: fixture.panC,
        tilt: fixture.tiltC,
        _mp: fixture.panC,
        _mt: fixture.tiltC,
      }),
    };
  });
}

/** Shows a fixture's zones: the chosen heads circle on the rims of theirs. */
function layZones(rig: LightRig, now: number): void {
  const { zone } = rig.manual;
  if (!zone) return;
  for (const fixture of rig.settings.fixtures) {
    const isMine = fixture.id === zone.id;
    const heads = headStates(rig, fixture);
    for (const [index, head] of heads.entries()) {
      const isChosen = isMine && (zone.all || zone.hi === index);
      const dim = isChosen ? 1 : isMine ? 0.12 : 0;
      Object.assign(head, PLAIN, isMine ? WHITE : BLACK, { dim });
      const cone = isMine && fixture.k === 'mh' && zoneOf(fixture, index, true);
      if (!cone) continue;
      const radius = zone.sweep && isChosen ? 1 : 0;
      const angle = now * 1.8 + index * 1.3;
      const { invPan, invTilt, pr, tr } = fixture;
      head.pan = clamp(cone.p + ((invPan ? -radius : radius) * Math.cos(angle) * cone.w) / pr);
      head.tilt = clamp(cone.t + ((invTilt ? -radius : radius) * Math.sin(angle) * cone.h) / tr);
    }
    const chosen = heads[zone.hi] ?? heads[0];
    if (!isMine || !chosen || !sharesPan(fixture)) continue;
    for (const head of heads) head.pan = chosen.pan;
  }
}

/** Has one fixture stand in a pose while the user says where it really points. */
function layPose(rig: LightRig): void {
  const { cal } = rig.manual;
  if (!cal) return;
  const { id, pan, tilt } = cal;
  // From there the motors go on afterwards.
  const pose = { ...PLAIN, ...LIT, pan, tilt, _mp: pan, _mt: tilt };
  changeAll(rig, (fixture) => (fixture.id === id ? pose : { ...PLAIN, ...BLACK, dim: 0 }));
}

/** Whether there is anything to lay over the picture. */
export const isByHand = (manual: ManualState) =>
  isHeld(manual) || Boolean(manual.zone) || manual.cal !== null;

export function layByHand(rig: LightRig, now: number): void {
  if (rig.settings.show && isHeld(rig.manual)) layHolds(rig, now);
  layZones(rig, now);
  layPose(rig);
}
