/**
 * Keeps a lamp from flashing more often than eyes bear without harm, while the user hasn't allowed strobe effects. Looks
 * and music meet in too many ways for each look to see to that by itself.
 */
import type { HeadState } from '../../facades/lights';
import { MOST_FLASHES } from './show-moment';

/** What changes a colour's brightness by less is no flash. */
const FLASH = 0.1;
/** In seconds. Colours that rise at once are one flash; the next is left out rather than hurried. */
const TOGETHER = 0.06;
const SHORTEST_PAUSE = 0.3;
/** A second, and almost a step of the show, by which a flash may seem to come early. */
const PERIOD = 1.02;

/** The head's brightness, and that of each of its colours: white and red in turn flash as well. */
const lightsOf = ({ dim, r, g, b }: HeadState) => [dim, dim * r, dim * g, dim * b];

class Watch {
  /** When the last flashes began, the latest first. */
  private readonly flashes = Array<number>(MOST_FLASHES).fill(Number.NEGATIVE_INFINITY);
  /** Where each light turned last, whether it has risen since, and when it last began to. */
  private readonly turns = [0, 0, 0, 0];
  private readonly rises = [false, false, false, false];
  private readonly risenAt = Array<number>(4).fill(Number.NEGATIVE_INFINITY);
  private shown = { dim: 0, r: 0, g: 0, b: 0 };
  private refused = 0;

  spare(head: HeadState, now: number): void {
    const wanted = lightsOf(head);
    const rising = wanted.flatMap((light, i) => (this.isFlash(i, light) ? [i] : []));
    if (rising.length > 0 && !this.joins(rising, now) && !this.allows(Math.max(...wanted.slice(1)), now)) {
      Object.assign(head, this.shown, { dim: Math.min(head.dim, this.shown.dim) });
    }
    this.shown = { dim: head.dim, r: head.r, g: head.g, b: head.b };
    for (const [i, light] of lightsOf(head).entries()) this.follow(i, light, now);
  }

  private isFlash(index: number, light: number): boolean {
    return !this.rises[index] && light > (this.turns[index] ?? 0) + FLASH;
  }

  /** Whether these lights belong to the flash that has just begun. */
  private joins(rising: readonly number[], now: number): boolean {
    const [last = 0] = this.flashes;
    return now - last < TOGETHER && rising.every((i) => (this.risenAt[i] ?? 0) < last);
  }

  private allows(light: number, now: number): boolean {
    const { flashes } = this;
    const [last = 0] = flashes;
    // What is already fading when its turn comes would only look late.
    const isFading = light < this.refused;
    this.refused = light;
    if (isFading || now - last < SHORTEST_PAUSE || now - (flashes.at(-1) ?? 0) < PERIOD) return false;
    this.refused = 0;
    flashes.pop();
    flashes.unshift(now);
    return true;
  }

  private follow(index: number, light: number, now: number): void {
    const turn = this.turns[index] ?? 0;
    const change = this.rises[index] ? turn - light : light - turn;
    if (change > FLASH) {
      this.rises[index] = !this.rises[index];
      if (this.rises[index]) this.risenAt[index] = now;
    }
    if (change > FLASH || change < 0) this.turns[index] = light;
  }
}

const watches = new WeakMap<HeadState, Watch>();

export function spareEyes(head: HeadState, now: number): void {
  const watch = watches.get(head) ?? new Watch();
  watches.set(head, watch);
  watch.spare(head, now);
}
