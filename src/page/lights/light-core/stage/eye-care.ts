/**
 * Keeps lights from flashing more often than eyes bear without harm, while the user hasn't allowed strobe effects. Looks,
 * music, cues and the user's hand meet in too many ways for each to see to that by itself.
 */
import { assign } from '../../../../shared/assign';
import type { Fixture, HeadState, LightInterface, LightSettings } from '../../../facades/lights';
import { UNIVERSE } from '../../fixtures/patch';
import { MOST_FLASHES } from '../painting/show-moment';
import { headStates, type LightRig, newHeadState } from '../rig';
import { renderFixture, sentFixtures } from './dmx-values';
import { hasLight, lightsOf, type Shine } from './lamp-light';

/** What changes a light by less is no flash. A little less than a tenth, since lamps round what they are sent. */
const FLASH = 0.09;
/** In seconds. Colours that rise at once are one flash; the next is left out rather than hurried. */
const TOGETHER = 0.06;
const SHORTEST_PAUSE = 0.3;
/** A second, and two steps of the show: lamps may get the one late and the next in time. */
const PERIOD = 1.05;
/** For lamps that are told their light more rarely: one flash may show a tenth of a second late, and the next in time. */
export const SLOW_PERIOD = 1.15;
/** What has lost so much light since the last step is already going out. */
const FADING = 0.01;

const DARKNESS = newHeadState();

/** Whether a level has risen since it turned last, how far it has come and from where, and when it rose last. */
interface Level {
  rises: boolean;
  turn: number;
  from: number;
  rose: number;
}

const UNSEEN: Level = { rises: false, turn: 0, from: 0, rose: Number.NEGATIVE_INFINITY };

/** The least time between two flashes, and from one to the third after it. */
interface Rest {
  pause?: number;
  period?: number;
}

/** Light that eyes see as one. It is given as levels from 0 to 1: white and red in turn flash as well. */
export class FlashWatch {
  /** When the last flashes could be seen, the latest first, and when that one began. */
  private readonly flashes = Array<number>(MOST_FLASHES).fill(Number.NEGATIVE_INFINITY);
  private began = Number.NEGATIVE_INFINITY;
  private readonly levels: Level[] = [];
  private refused = 0;

  /** Whether the light may look like this now. Where it may not, no level may rise. */
  allows(
    levels: readonly number[],
    now: number,
    { pause = SHORTEST_PAUSE, period = PERIOD }: Rest = {},
  ): boolean {
    const { refused } = this;
    this.refused = 0;
    if (!this.begins(levels, now)) return true;
    // What goes out already when its turn comes would only look late.
    const isFading = Math.max(...levels) < refused - FADING;
    const isRested = now - this.began >= pause && now - (this.flashes.at(-1) ?? 0) >= period;
    if (isRested && !isFading) return true;
    this.refuse(levels);
    return false;
  }

  /** Takes note of a light that isn't to be shown. */
  refuse(levels: readonly number[]): void {
    this.refused = Math.max(this.refused, ...levels);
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
        if (known.rises) known.from = known.turn;
      } else if (change >= 0) continue;
      // What rises slowly, or joins in late, may be seen only now.
      if (known.rises && known.turn < known.from + 2 * FLASH) this.flashes[0] = now;
      if (known.rises) known.rose = now;
      known.turn = level;
    }
  }

  /** Whether a level begins to rise that doesn't belong to the flash that has just begun. */
  begins(levels: readonly number[], now: number): boolean {
    const isJust = now - this.began < TOGETHER;
    for (let i = 0; i < levels.length; i++) {
      const { rises, turn, rose } = this.levels[i] ?? UNSEEN;
      if (!rises && (levels[i] ?? 0) > turn + FLASH && !(isJust && rose < this.began)) return true;
    }
    return false;
  }
}

/** The levels of a colour: how bright it is to the eye, the mean of its parts, and each of them. */
export const levelsOfColor = (r: number, g: number, b: number): number[] => [
  0.2126 * r + 0.7152 * g + 0.0722 * b,
  (r + g + b) / 3,
  r,
  g,
  b,
];

const levelsOf = ([r, g, b, ultraviolet]: Shine): number[] => [...levelsOfColor(r, g, b), ultraviolet];

/** Lets nothing rise above what the head has shown. */
function hold(head: HeadState, { dim, r, g, b, uv, lon }: HeadState): void {
  const least = { dim: Math.min(head.dim, dim), uv: Math.min(head.uv, uv), lon: Math.min(head.lon, lon) };
  Object.assign(head, { r, g, b }, least);
}

const meanOf = (lights: readonly (readonly number[])[]): number[] =>
  (lights[0] ?? []).map((_, i) => lights.reduce((sum, light) => sum + (light[i] ?? 0), 0) / lights.length);

/** Where a fixture's values are looked at before they are sent. */
const FIRST_PLACE = { uni: 0, addr: 1 };

const placeOf = ({ uni = 0, addr }: Fixture): number => uni * UNIVERSE + addr;

/** Watches a fixture's heads, and all of them together: from afar they are one lamp. */
class Lamp {
  private readonly watches: FlashWatch[] = [];
  private readonly whole = new FlashWatch();
  private readonly shown: HeadState[] = [];
  private readonly values = new Uint8Array(UNIVERSE);
  private lights: number[][] = [];
  private shownLights: readonly number[][] = [];

  /** What all heads together shine with. */
  get light(): number[] {
    return meanOf(this.lights);
  }

  /** Holds the heads that would flash too often. */
  spare(rig: LightRig, fixture: Fixture, now: number, rest: Rest): void {
    this.look(rig, fixture);
    const allowed = this.lights.map((light, i) => this.watchOf(i).allows(light, now, rest));
    if (allowed.includes(false)) {
      this.holdBack(rig, fixture, (i) => !allowed[i]);
      // Where heads share a dimmer, one still rises with the others.
      const rises = (i: number) => !allowed[i] && this.watchOf(i).begins(this.lights[i] ?? [], now);
      if (allowed.some((_, i) => rises(i))) this.holdBack(rig, fixture);
    }
    if (allowed.length > 1 && !this.whole.allows(this.light, now, rest)) this.holdBack(rig, fixture);
  }

  holdBack(rig: LightRig, fixture: Fixture, isMeant = (_head: number) => true): void {
    const heads = headStates(rig, fixture);
    for (const [i, head] of heads.entries()) {
      if (!isMeant(i)) continue;
      this.watchOf(i).refuse(this.lights[i] ?? []);
      hold(head, this.shown[i] ?? DARKNESS);
    }
    this.look(rig, fixture);
    // A colour wheel without a dimmer is white in place of dark: there the brightness stays as well.
    const rises = heads.map((_, i) => isMeant(i) && this.isBrighter(i));
    if (!rises.includes(true)) return;
    for (const [i, head] of heads.entries()) if (rises[i]) head.dim = this.shown[i]?.dim ?? 0;
    this.look(rig, fixture);
  }

  /** Takes note of what is shown in the end. */
  follow(rig: LightRig, fixture: Fixture, now: number): void {
    for (const [i, light] of this.lights.entries()) this.watchOf(i).follow(light, now);
    if (this.lights.length > 1) this.whole.follow(this.light, now);
    this.shownLights = this.lights;
    for (const [i, head] of headStates(rig, fixture).entries())
      this.shown[i] = assign(this.shown[i] ?? newHeadState(), head);
  }

  private isBrighter(head: number): boolean {
    const shown = this.shownLights[head] ?? [];
    return (this.lights[head] ?? []).some((level, i) => level > (shown[i] ?? 0) + FLASH);
  }

  private look(rig: LightRig, fixture: Fixture): void {
    renderFixture(rig, fixture, this.values, FIRST_PLACE);
    const heads = headStates(rig, fixture);
    // A colour that fades while its lamp brightens may hide a flash, so the brightness counts by itself as well.
    this.lights = lightsOf(fixture, this.values).map((shine, i) => [...levelsOf(shine), heads[i]?.dim ?? 0]);
  }

  private watchOf(index: number): FlashWatch {
    const watch = this.watches[index] ?? new FlashWatch();
    this.watches[index] = watch;
    return watch;
  }
}

/** Their cables and adapters take no new frame before the last one is through. */
const SLOW_ADAPTERS: ReadonlySet<LightInterface> = new Set(['opendmx', 'siudi', 'udmx']);
const USUAL_RATE = 40;

const isSlow = ({ rate, iface }: LightSettings): boolean =>
  (rate > 0 && rate < USUAL_RATE) || SLOW_ADAPTERS.has(iface.type);

export interface EyeCare {
  /**
   * Changes the picture where it would flash too often. To be called with each one that is shown. What is done by hand
   * needn't wait for the last flash to end.
   */
  spare(rig: LightRig, now: number, isByHand: boolean): void;
}

export function createEyeCare(): EyeCare {
  const lamps = new Map<string, Lamp>();
  /**
   * Lamps that take turns light the room more often than each of them flashes. Each level has a watch of its own: some colour
   * always changes slowly somewhere, and a drop needn't wait for that.
   */
  const room = levelsOf([0, 0, 0, 0]).map(() => new FlashWatch());
  return {
    spare(rig, now, isByHand) {
      if (rig.settings.strobe) return lamps.clear();
      const rest = {
        ...(isByHand && { pause: 0 }),
        ...(isSlow(rig.settings) && { period: SLOW_PERIOD }),
      };
      const all: (readonly [Lamp, Fixture])[] = [];
      for (const fixture of rig.settings.fixtures) {
        if (fixture.off) {
          // Switched on again, it lights up from darkness.
          lamps.delete(fixture.id);
          continue;
        }
        const lamp = lamps.get(fixture.id) ?? new Lamp();
        lamps.set(fixture.id, lamp);
        // A frozen picture, or one that comes late, may be from when the user still allowed it.
        for (const head of headStates(rig, fixture)) head.strobe = 0;
        lamp.spare(rig, fixture, now, rest);
        all.push([lamp, fixture]);
      }
      const lit = sentFixtures(rig.settings).filter((fixture) => fixture.k !== 'fog' && hasLight(fixture));
      // Those in one place all show what the last of them is sent.
      const lampAt = new Map(lit.map((fixture) => [placeOf(fixture), lamps.get(fixture.id)]));
      const levels = () => meanOf(lit.map((fixture) => lampAt.get(placeOf(fixture))?.light ?? []));
      const allowed = levels().map((level, i) => room[i]?.allows([level], now, rest));
      if (allowed.includes(false)) for (const [lamp, fixture] of all) lamp.holdBack(rig, fixture);
      for (const [i, level] of levels().entries()) room[i]?.follow([level], now);
      for (const [lamp, fixture] of all) lamp.follow(rig, fixture, now);
    },
  };
}
