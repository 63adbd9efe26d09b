/**
 * Keeps lights from flashing more often than eyes bear without harm, while the user hasn't allowed strobe effects. Looks,
 * music, cues and the user's hand meet in too many ways for each to see to that by itself.
 */
import type { Fixture, HeadState, LightColor } from '../../../facades/lights';
import { colorOf } from '../light-colors';
import { MOST_FLASHES } from '../painting/show-moment';
import { nearestSlot, type WheelSlots } from '../palettes';
import { headStates, type LightRig, newHeadState } from '../rig';
import { amberOf, whiteOf } from './dmx-values';

/** What changes a light by less is no flash. A little less than a tenth, since lamps round what they are sent. */
const FLASH = 0.09;
/** In seconds. Colours that rise at once are one flash; the next is left out rather than hurried. */
const TOGETHER = 0.06;
const SHORTEST_PAUSE = 0.3;
/** A second, and two steps of the show: lamps may get the one late and the next in time. */
const PERIOD = 1.05;
/** What has lost so much light since the last step is already going out. */
const FADING = 0.01;

const DARKNESS = newHeadState();
/** Below it what is only switched is off. */
const DARK = 0.004;
const DIMMED = ['dim', 'r', 'g', 'b', 'w', 'a', 'uv'] as const;

/** Whether a level has risen since it turned last, how far it has come, from where, and since when. */
interface Level {
  rises: boolean;
  turn: number;
  from: number;
  since: number;
}

const UNSEEN: Level = { rises: false, turn: 0, from: 0, since: Number.NEGATIVE_INFINITY };

/** Light that eyes see as one. It is given as levels from 0 to 1: white and red in turn flash as well. */
export class FlashWatch {
  /** When the last flashes could be seen, the latest first, and when that one began. */
  private readonly flashes = Array<number>(MOST_FLASHES).fill(Number.NEGATIVE_INFINITY);
  private began = Number.NEGATIVE_INFINITY;
  private readonly levels: Level[] = [];
  private refused = 0;

  /** `period` is longer for lamps that are told their colours only now and then. */
  constructor(private readonly period = PERIOD) {}

  /** Whether the light may look like this now. Where it may not, no level may rise. `pause` is the least since the last. */
  allows(levels: readonly number[], now: number, pause = SHORTEST_PAUSE): boolean {
    const isFlash = this.begins(levels, now);
    const light = isFlash ? Math.max(...levels) : 0;
    // What goes out already when its turn comes would only look late.
    const isFading = light < this.refused - FADING;
    this.refused = 0;
    if (!isFlash) return true;
    const isRested = now - this.began >= pause && now - (this.flashes.at(-1) ?? 0) >= this.period;
    if (isRested && !isFading) return true;
    this.refused = light;
    return false;
  }

  /** Takes note of how the light looks now. */
  follow(levels: readonly number[], now: number): void {
    if (this.begins(levels, now)) {
      this.began = now;
      this.flashes.pop();
      this.flashes.unshift(now);
    }
    for (let i = 0; i < levels.length; i++) {
      const level = levels[i] ?? 0;
      const known = this.levels[i] ?? { ...UNSEEN };
      this.levels[i] = known;
      const change = known.rises ? known.turn - level : level - known.turn;
      if (change > FLASH) {
        known.rises = !known.rises;
        if (known.rises) Object.assign(known, { from: known.turn, since: now });
      } else if (change >= 0) continue;
      // What rises slowly, or joins in late, may be seen only now.
      if (known.rises && known.turn < known.from + 2 * FLASH) this.flashes[0] = now;
      known.turn = level;
    }
  }

  /** Whether a level begins to rise that doesn't belong to the flash that has just begun. */
  private begins(levels: readonly number[], now: number): boolean {
    const isJust = now - this.began < TOGETHER;
    for (let i = 0; i < levels.length; i++) {
      const { rises, turn, since } = this.levels[i] ?? UNSEEN;
      if (!rises && (levels[i] ?? 0) > turn + FLASH && !(isJust && since < this.began)) return true;
    }
    return false;
  }
}

/** The levels of a colour: how bright it is to the eye, the mean of its parts, and each of them. */
export const levelsOfColor = (r: number, g: number, b: number): number[] => [
  0.2126 * r + 0.7152 * g + 0.0722 * b,
  (r + g + b) / 3,
  ...[r, g, b],
];

/** Says what a fixture's heads shine with. Colour wheels jump where colours glide, as does what is only switched. */
function lightReader({ ch }: Fixture): (head: HeadState) => number[] {
  const types = new Set(ch.map(({ t }) => t));
  const wheel = ch.find(({ t }) => t === 'cw')?.s as WheelSlots | undefined;
  const [hasWhite, hasAmber, hasDimmer] = [types.has('w'), types.has('a'), types.has('dim')];
  const hasColors = hasWhite || types.has('r') || types.has('g') || types.has('b');
  const isSwitched = types.has('sh') && !DIMMED.some((type) => types.has(type)) && !ch.some(({ d }) => d);
  return (head) => {
    const light = isSwitched && head.dim > DARK ? 1 : head.dim;
    const [r, g, b] = wheel?.[0] ? wheelColor(wheel, head) : [head.r, head.g, head.b];
    const white = hasWhite ? whiteOf(head) : 0;
    const amber = hasAmber ? amberOf(head) : 0;
    const uv = hasDimmer ? light * head.uv : hasColors ? head.uv : Math.max(light, head.uv);
    const colors = levelsOfColor(r + white + amber, g + white + 0.6 * amber, b + white);
    return [light, ...colors.map((level) => light * level), uv, head.lon];
  };
}

function wheelColor(slots: WheelSlots, { r, g, b }: HeadState): LightColor {
  const chosen = nearestSlot(slots, r, g, b);
  return colorOf(slots.find(([value]) => value === chosen)?.[1] ?? '#ffffff');
}

/** Lets nothing rise above what the head has shown. */
function hold(head: HeadState, { dim, r, g, b, uv, lon }: HeadState): void {
  const least = { dim: Math.min(head.dim, dim), uv: Math.min(head.uv, uv), lon: Math.min(head.lon, lon) };
  Object.assign(head, { r, g, b }, least);
}

const meanOf = (lights: readonly (readonly number[])[]): number[] =>
  (lights[0] ?? []).map((_, i) => lights.reduce((sum, light) => sum + (light[i] ?? 0), 0) / lights.length);

/** Watches a fixture's heads, and all of them together: from afar they are one lamp. */
class Lamp {
  private readonly watches: FlashWatch[] = [];
  private readonly whole = new FlashWatch();
  private readonly shown: HeadState[] = [];

  spare(fixture: Fixture, heads: readonly HeadState[], now: number, pause?: number): void {
    const read = lightReader(fixture);
    let lights = heads.map(read);
    const holdThose = (isMeant: (index: number) => boolean) => {
      for (const [i, head] of heads.entries()) if (isMeant(i)) hold(head, this.shown[i] ?? DARKNESS);
      lights = heads.map(read);
    };
    const allowed = lights.map((light, i) => this.watchOf(i).allows(light, now, pause));
    if (allowed.includes(false)) holdThose((i) => !allowed[i]);
    const areMany = heads.length > 1;
    if (areMany && !this.whole.allows(meanOf(lights), now, pause)) holdThose(() => true);

    for (const [i, light] of lights.entries()) this.watchOf(i).follow(light, now);
    if (areMany) this.whole.follow(meanOf(lights), now);
    for (const [i, head] of heads.entries())
      this.shown[i] = Object.assign(this.shown[i] ?? newHeadState(), head);
  }

  private watchOf(index: number): FlashWatch {
    const watch = this.watches[index] ?? new FlashWatch();
    this.watches[index] = watch;
    return watch;
  }
}

export interface EyeCare {
  /**
   * Changes the picture where it would flash too often. To be called with each one that is shown. What is done by hand
   * needn't wait for the last flash to end.
   */
  spare(rig: LightRig, now: number, isByHand: boolean): void;
}

export function createEyeCare(): EyeCare {
  const lamps = new Map<string, Lamp>();
  return {
    spare(rig, now, isByHand) {
      if (rig.settings.strobe) return lamps.clear();
      for (const fixture of rig.settings.fixtures) {
        const lamp = lamps.get(fixture.id) ?? new Lamp();
        lamps.set(fixture.id, lamp);
        const heads = headStates(rig, fixture);
        // A frozen picture, or one that comes late, may be from when the user still allowed it.
        for (const head of heads) head.strobe = 0;
        lamp.spare(fixture, heads, now, isByHand ? 0 : undefined);
      }
    },
  };
}
