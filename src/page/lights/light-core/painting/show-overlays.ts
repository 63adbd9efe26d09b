/** What lies over the looks of the whole show: the concert's strobe, and the user's own cues. */
import { assign } from '../../../../shared/assign';
import { clamp } from '../../../../shared/clamp';
import type { Fixture, HeadState } from '../../../facades/lights';
import { hasShutter } from '../../fixtures/heads';
import { mixColors, WHITE } from '../light-colors';
import { headStates, type LightRig } from '../rig';
import { wrap } from '../show-math';
import { pulsesOf, type ShowMoment } from './show-moment';

const STROBING: ReadonlySet<Fixture['k']> = new Set(['par', 'bar', 'mh', 'dimmer', 'strobe', 'other']);

const paint = (head: HeadState, [r, g, b]: readonly [number, number, number]) => assign(head, { r, g, b });

interface Strobe {
  strength: number;
  /** Flashes in a beat. */
  rate: number;
  /** Whether fixtures use their own strobe. */
  own: boolean;
}

function strobeOf(rig: LightRig, moment: ShowMoment): Strobe | null {
  const { playing, settings, music, build, dropLevel, strobes, isGap, isHot, isPhraseEnd, isFirstBar } =
    moment;
  if (!playing || isGap) return null;
  const speed = settings.strobeSpeed ?? 1;
  const fast = speed > 0.66 ? 4 : speed > 0.33 ? 2 : 1;
  const burst = (allowed: boolean): Strobe => ({ strength: 1, rate: allowed ? fast : 1, own: allowed });
  if (rig.hearing.cues.active?.type.startsWith('strobe')) return burst(settings.strobe);
  if (dropLevel < 2) return null;
  if (isFirstBar || (isHot && isPhraseEnd)) return burst(strobes);
  const isBuilding = music.map ? music.sec === 'build' : music.level < 2;
  if (!strobes || !isBuilding || build <= 0.75) return null;
  const rate = build > 0.92 ? fast : build > 0.84 ? Math.min(2, fast) : 1;
  return { strength: 0.55 + 0.45 * build, rate, own: false };
}

function layStrobe(rig: LightRig, moment: ShowMoment): void {
  const strobe = strobeOf(rig, moment);
  if (!strobe) return;
  for (const fixture of rig.settings.fixtures) {
    const { k, role, off } = fixture;
    if (!STROBING.has(k) || role === 'static' || off) continue;
    const shutter = hasShutter(fixture);
    // Real strobes know their moments themselves.
    if (k === 'strobe' && shutter) continue;
    for (const head of headStates(rig, fixture)) {
      if (rig.settings.strobe) flash(head, strobe, shutter, moment);
      else pulse(head, strobe, moment);
    }
  }
}

function flash(head: HeadState, { strength, rate, own }: Strobe, shutter: boolean, moment: ShowMoment): void {
  const usesOwn = own && shutter;
  const isLit = wrap(moment.place * rate, 1) < (rate > 1 ? 0.35 : 0.3);
  head.dim = usesOwn ? Math.max(head.dim, strength) : isLit ? strength : 0;
  head.strobe = usesOwn ? clamp(0.85 * (moment.settings.strobeSpeed ?? 1), 0.05) : 0;
  paint(head, WHITE);
}

/** Without strobe effects a drop is one white blaze, out of which the beats come forth. */
function pulse(head: HeadState, { strength, rate }: Strobe, moment: ShowMoment): void {
  const beat = (1 - wrap(moment.place * pulsesOf(moment, rate), 1)) ** 1.6;
  const light = strength * Math.max(beat, moment.music.drop);
  head.dim = Math.max(head.dim, light);
  paint(head, mixColors([head.r, head.g, head.b], WHITE, light));
}

const FLASH_LENGTH = 0.5;

export function layOverlays(rig: LightRig, moment: ShowMoment): void {
  layStrobe(rig, moment);
  const { playing, music, now, isBeforeDrop } = moment;
  const { flashT, active } = rig.hearing.cues;
  const hasCues = playing && music.map;
  const flash = hasCues ? 1 - (now - flashT) / FLASH_LENGTH : 0;
  const isDark = isBeforeDrop || (hasCues && active?.type.startsWith('black'));
  if (flash <= 0 && !isDark) return;
  for (const fixture of rig.settings.fixtures) {
    if (fixture.k === 'fog') continue;
    for (const head of headStates(rig, fixture)) {
      if (flash > 0 && fixture.k !== 'laser') {
        head.dim = Math.max(head.dim, flash);
        paint(head, mixColors([head.r, head.g, head.b], WHITE, flash));
      }
      if (isDark) assign(head, { dim: 0, strobe: 0, lon: 0, uv: 0 });
    }
  }
}
