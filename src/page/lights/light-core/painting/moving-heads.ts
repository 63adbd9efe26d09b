/** Moves a fixture's heads and lights them. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture, HeadState } from '../../../facades/lights';
import { MOTOR, motorCare, panRange, spareWalls, tiltRange } from '../../fixtures/beams';
import { sharesPan } from '../../fixtures/heads';
import { FAN, panReach, REACH, tiltReach } from '../../fixtures/reach';
import { zoneOf } from '../../fixtures/zones';
import { colorAt, mixColors, WHITE } from '../light-colors';
import type { LightRig } from '../rig';
import { chance, mix, wrap } from '../show-math';
import { followsHits, lead } from './head-light';
import { isFixedMove, type MovingHead, type Offset, offsetOf } from './head-moves';
import { pulsesOf, type ShowMoment } from './show-moment';
import { turnsWhite } from './wash-light';
import { hit, type Look } from './wash-looks';

/** No beam rises further from the vertical, in degrees. */
const STEEPEST = 82;

interface HeadFixture {
  fixture: Fixture;
  heads: readonly HeadState[];
  /** Its place among the fixtures with moving heads, from the left. */
  index: number;
  count: number;
}

/** `light` is called for each head once it is aimed. */
export function moveHeads(
  rig: LightRig,
  { fixture, heads, index, count }: HeadFixture,
  moment: ShowMoment,
  light: (head: HeadState) => void,
): void {
  const pans = heads.map((_, head) => fixture.ch.some(({ t, h = 0 }) => t === 'pan' && h === head));
  const isBar = heads.length > 1;
  const turnsWhole = sharesPan(fixture);
  const place = count > 1 ? (index / (count - 1)) * 2 - 1 : 0;
  const pace = paceOf(rig, fixture, pans.includes(true), moment);
  for (const [number, head] of heads.entries()) {
    const side = isBar ? (number / (heads.length - 1)) * 2 - 1 : place;
    const phase = (count > 1 ? index / count : 0) + number * 0.22;
    let [x, y] = offsetFor(rig, { ...pace, side, phase, sign: (index + number) % 2 ? -1 : 1 }, moment);
    // What can't turn sideways shows the movement by its tilt.
    if (isBar && !pans[number] && !turnsWhole) y = 0.6 * (x + y);
    if (fixture.still) [x, y] = [0, 0];
    const fan = isBar ? side * (fixture.spread ?? 0) : 0;
    if (pans[number]) aimPan(rig, fixture, head, number, x, turnsWhole ? 0 : fan);
    else head.pan = zoneOf(fixture, number)?.p ?? fixture.panC;
    aimTilt(rig, fixture, head, number, y, fan);
    if (!zoneOf(fixture, number)) spareWalls(rig.settings, fixture, head);
    motorCare(rig.settings, fixture, head, moment.dt);
    if (turnsWhole && heads[0]) head.pan = head._mp = heads[0].pan;
    head.gobo = goboOf(moment, index);
    light(head);
  }
}

function goboOf({ playing, music: { level }, bar }: ShowMoment, index: number): number {
  if (!playing || level === 0) return 0;
  return Math.floor(bar / 8) + (level === 2 ? index % 2 : 0);
}

/** How fast heads move, and how many beats a jump takes with these motors. Where even four are too few, it is shorter. */
function paceOf(
  { settings }: LightRig,
  fixture: Fixture,
  canPan: boolean,
  { beatLength, inDrop, isHot, lead: melody }: ShowMoment,
): Pick<MovingHead, 'speed' | 'jumpBeats' | 'jumpSize'> {
  const motor = MOTOR[Math.trunc(settings.motorCare)];
  const size = 1.3 * (settings.cover ?? 1);
  const way = canPan ? size * REACH.pan * 540 : Math.min(164, size * REACH.tilt * tiltRange(fixture));
  const motorSpeed = canPan ? (motor?.pan ?? 400) : (motor?.tilt ?? 600);
  const settling = motor ? 2.5 * motor.tau : 0.1;
  const beats = (way / motorSpeed + settling) / beatLength;
  return {
    speed: (0.6 + 0.8 * settings.intensity) * (inDrop ? 1 + 0.5 * melody : 1) * (isHot ? 1.4 : 1),
    jumpBeats: beats <= 1.05 ? 1 : beats <= 2.1 ? 2 : 4,
    jumpSize: beats <= 2.1 ? 1 : clamp(((2 * beatLength - settling) * motorSpeed) / way, 0.45),
  };
}

function offsetFor({ programs }: LightRig, head: MovingHead, moment: ShowMoment): Offset {
  const { playing, music, settings, kick, build, isHot } = moment;
  if (!playing) return [0.5 * head.side, 0.2];
  const [x, y] = offsetOf(programs, head, moment);
  if (isFixedMove(programs.mh) || build > 0.04 || music.level === 0) return [x, y];
  // The kicks jerk them.
  return [x, y - kick * (isHot ? 0.22 : 0.16 * settings.bassFx)];
}

/** Eases an offset into a zone's edge. */
const withinZone = (offset: number) => clamp(Math.tanh(1.4 * offset) / Math.tanh(1.4), -1);

function aimPan(
  { settings }: LightRig,
  fixture: Fixture,
  head: HeadState,
  number: number,
  offset: number,
  fan: number,
): void {
  const zone = zoneOf(fixture, number);
  const sign = fixture.invPan ? -1 : 1;
  head.pan = clamp(
    zone
      ? zone.p + (sign * withinZone(offset) * zone.w) / panRange(fixture)
      : fixture.panC + sign * (offset * panReach(settings, fixture) + FAN.pan * fan),
  );
}

function aimTilt(
  { settings }: LightRig,
  fixture: Fixture,
  head: HeadState,
  number: number,
  offset: number,
  fan: number,
): void {
  const zone = zoneOf(fixture, number);
  const sign = fixture.invTilt ? -1 : 1;
  const most = STEEPEST / tiltRange(fixture);
  const wanted = clamp(offset, -1) * tiltReach(settings, fixture) + FAN.tilt * fan;
  head.tilt = clamp(
    zone
      ? zone.t + (sign * withinZone(offset) * zone.h) / tiltRange(fixture)
      : fixture.tiltC + sign * most * Math.tanh(wanted / most),
  );
}

/** Lights the head of a fixture whose place among the others is `index`. */
export function lightBeam(rig: LightRig, head: HeadState, index: number, moment: ShowMoment): void {
  const { playing, settings, palette, now, music, strobes, isPhraseEnd, isGap, isDropHit } = moment;
  if (!playing) {
    lead(
      head,
      { dim: settings.idle === 'glow' ? 0.18 : 0, color: colorAt(palette, now / 10), pace: 'hard' },
      moment,
    );
    return;
  }
  const isStrobing = strobes && (music.drop > 0.6 || isPhraseEnd);
  const [color, dim]: Look = isDropHit
    ? [WHITE, 1]
    : [beamColor(rig, index, moment), beamBrightness(moment) * (isGap ? 0.04 : 1)];
  const strobe = isStrobing ? 0.9 * (settings.strobeSpeed ?? 1) : 0;
  lead(head, { dim, color, strobe, pace: followsHits(moment) ? 'hit' : 'hard' }, moment);
}

function beamBrightness(moment: ShowMoment): number {
  const { music, settings, decay, build, dropLevel, place, kick, isHot, lead: melody } = moment;
  const { level } = music;
  const bass = settings.bassFx;
  const base = [0.45 * (settings.calm ?? 1), 0.7 + 0.3 * decay, 1][level] ?? 1;
  if (build > 0.04 && dropLevel === 2) {
    const rest = 1 - wrap(pulsesOf(moment, build > 0.5 ? 4 : build > 0.25 ? 2 : 1) * place, 1);
    return 0.05 + 0.95 * rest ** 3 * (0.5 + 0.5 * build);
  }
  if (build > 0.04) return mix(base, 0.35 + 0.65 * build, build);
  if (isHot) {
    const stab = melody > 0.6 ? (1 - wrap(pulsesOf(moment, 2) * place, 1)) ** 3 * (melody - 0.6) * 2.2 : 0;
    return 0.05 + 0.95 * Math.max(hit(kick), stab);
  }
  if (level === 0 || bass <= 0) return base;
  return dropLevel === 2 && level === 1 ? 0.15 + 0.85 * hit(kick) : base * (1 - 0.5 * bass) + kick * bass;
}

function beamColor({ programs }: LightRig, index: number, moment: ShowMoment): Look[0] {
  const { music, settings, palette, seed, beat, bar, build, kick, isHardKick, isHot, dropLevel } = moment;
  const isJumping = music.level === 2 && programs.mh === 'jump';
  const color = isJumping
    ? colorAt(palette, chance(seed, beat + index) * palette.length)
    : colorAt(palette, Math.floor(bar / (music.level > 0 ? 1 : 2)) + (index % 2));
  const whiter = build > 0.04 ? mixColors(color, WHITE, 0.4 * build) : color;
  const isWhite =
    (isHardKick && settings.bassFx > 0.5 && dropLevel > 0) || (isHot && turnsWhite(programs, moment));
  return isWhite ? mixColors(whiter, WHITE, 0.6 * kick) : whiter;
}
