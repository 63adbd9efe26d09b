/** Lights one lamp of the row: the program's look, shaped by build-ups, kicks, drops and pauses. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture, HeadState, LightColor } from '../../../facades/lights';
import { colorAt, mixColors, WHITE } from '../light-colors';
import type { LightRig } from '../rig';
import { mix, wrap } from '../show-math';
import { followsHits, lead, paceOf } from './head-light';
import { pulsesOf, type ShowMoment } from './show-moment';
import { FOLLOWS_KICKS, hit, type Look, lookOf, type Pixel } from './wash-looks';

const RAW_RED: LightColor = [1, 0.05, 0.02];

export function lightWash(
  rig: LightRig,
  fixture: Fixture,
  head: HeadState,
  pixel: Pixel,
  moment: ShowMoment,
): void {
  const { playing, music, settings, isPhraseEnd, isClub, strobes } = moment;
  const [color, dim] = playing
    ? playingLook(rig, fixture, pixel, moment)
    : restingLook(fixture, pixel, moment);
  const mayStrobe = playing && strobes && fixture.role !== 'static';
  const isStrobing = mayStrobe && (music.drop > 0.75 || (isPhraseEnd && isClub));
  const strobe = isStrobing ? 0.85 * (settings.strobeSpeed ?? 1) : 0;
  lead(head, { dim, color, strobe, pace: followsHits(moment) ? 'hit' : paceOf(music) }, moment);
  const [r, g, b] = color;
  // Violet has some ultraviolet, which goes with the lamp's own light.
  head.uv = playing && b > 0.6 && r > 0.3 && g < 0.35 ? 0.7 * head.dim : 0;
}

function restingLook({ k, role }: Fixture, { x }: Pixel, { settings, palette, now, bar }: ShowMoment): Look {
  const glows = settings.idle === 'glow';
  if (k === 'dimmer') return [WHITE, glows ? 0.15 : 0];
  if (role === 'bass') return [WHITE, 0];
  if (role === 'static') return [colorAt(palette, bar / 4), settings.idle === 'off' ? 0 : 0.35];
  const at = wrap(now / 14 + 0.3 * x, 1) * palette.length;
  return [mixColors(colorAt(palette, at), colorAt(palette, at + 1), at % 1), glows ? 0.22 : 0];
}

function playingLook(rig: LightRig, { k, role }: Fixture, pixel: Pixel, moment: ShowMoment): Look {
  const { music, kick, palette, bar } = moment;
  if (k === 'dimmer') return [WHITE, dimmerLight(moment)];
  if (role === 'static') return [colorAt(palette, bar / 4), 0.75];
  const [color, dim] = moment.isDropHit ? ([WHITE, 1] as const) : musicalLook(rig, pixel, moment);
  if (role === 'bass') return [color, music.level > 0 || music.kickS > 0.6 ? kick : 0];
  return [color, dim];
}

/** Lamps without colour just breathe with the beat. */
function dimmerLight({ music: { level }, kick, decay, settings }: ShowMoment): number {
  if (level === 0) return 0.25;
  const bass = settings.bassFx;
  return (
    0.15 + 0.85 * Math.max(kick * (0.4 + 0.6 * bass), decay * (level === 2 ? 0.6 : 0.4) * (1 - 0.6 * bass))
  );
}

function musicalLook(rig: LightRig, pixel: Pixel, moment: ShowMoment): Look {
  const { programs } = rig;
  const { music, settings, inDrop, lead: melody, decay, isGap } = moment;
  let look = lookOf(programs.par, pixel, moment);
  if (moment.parFade < 1 && programs.prevPar) {
    const [color, dim] = lookOf(programs.prevPar, pixel, moment);
    look = [mixColors(color, look[0], moment.parFade), mix(dim, look[1], moment.parFade)];
  }
  look = withBuild(look, pixel, moment);
  if (!FOLLOWS_KICKS.has(programs.par)) look = withBass(rig, look, moment);
  let [color, dim] = look;
  if (music.level === 0) dim *= settings.calm ?? 1;
  if (inDrop && !music.raw) dim = clamp(dim + 0.18 * melody * decay);
  return [color, isGap ? dim * 0.04 : dim];
}

/** On the way to a drop the lamps pulse faster and faster, and turn white. */
function withBuild([color, dim]: Look, pixel: Pixel, moment: ShowMoment): Look {
  const { build, place, dropLevel } = moment;
  if (build <= 0.04) return [color, dim];
  if (dropLevel === 2) {
    return [
      mixColors(color, WHITE, clamp((build - 0.15) * 1.15)),
      0.04 + 0.96 * concertPulse(pixel, moment) * (0.55 + 0.45 * build),
    ];
  }
  const pulse = 1 - wrap(pulsesOf(moment, build > 0.7 ? 4 : build > 0.35 ? 2 : 1) * place, 1);
  return [
    mixColors(color, WHITE, 0.45 * build),
    mix(dim, 0.2 + 0.8 * pulse ** 2 * (0.5 + 0.5 * build), build),
  ];
}

function concertPulse(pixel: Pixel, moment: ShowMoment): number {
  const { build, place } = moment;
  const { index, count, x } = pixel;
  const rest = 1 - wrap(pulsesOf(moment, build > 0.5 ? 4 : build > 0.25 ? 2 : 1) * place, 1);
  if (build < 0.25 && count > 2) {
    // From the ends to the middle, within each bar.
    const isReached = Math.abs(x - 0.5) * 2 >= 0.95 - wrap(place, 4) / 4;
    return rest ** 2.5 * (isReached ? 1 : 0.08);
  }
  if (build < 0.5 && count > 1) {
    return (1 - wrap((pulsesOf(moment, 4) / 2) * place + 0.5 * (index % 2), 1)) ** 2.5;
  }
  if (build < 0.8 && count > 1) {
    const at = wrap(Math.floor(pulsesOf(moment, 4) * place), count);
    return index === at ? rest ** 1.2 : 0.04;
  }
  return rest ** (build > 0.5 ? 4 : 2.5);
}

function withBass({ programs }: LightRig, [color, dim]: Look, moment: ShowMoment): Look {
  const { music, settings, kick, build, dropLevel } = moment;
  const bass = settings.bassFx;
  if (moment.isHot) {
    const base = music.raw && music.kickNo % 2 === 1 ? RAW_RED : color;
    return [
      turnsWhite(programs, moment) ? mixColors(base, WHITE, 0.8 * kick) : base,
      0.04 + 0.96 * hit(kick) * (0.08 + 0.92 * Math.min(1, 1.25 * dim)),
    ];
  }
  if (bass <= 0 || music.level === 0) return [color, dim];
  if (dropLevel === 2 && music.level === 1 && build < 0.04) return [color, 0.3 * dim + 0.7 * hit(kick)];
  if (build >= 0.3) return [color, dim];
  const isWhite = moment.isHardKick && bass > 0.5 && dropLevel > 0;
  return [
    isWhite ? mixColors(color, WHITE, (kick - 0.55) * bass) : color,
    dim * (1 - 0.45 * bass) + kick * bass * (0.55 + 0.45 * music.kickS),
  ];
}

/** Whether the kicks of a concert's peak flash white: in every other variation, and in no colour that was asked for. */
export const turnsWhite = (
  programs: LightRig['programs'],
  { music, settings, isTinted }: ShowMoment,
): boolean => (!music.map || programs.var % 2 === 0) && settings.whiteHit !== false && !isTinted;
