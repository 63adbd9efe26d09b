/**
 * Keeps a lamp from flashing more often than eyes bear without harm, while the user hasn't allowed strobe effects. Looks
 * and music meet in too many ways for each look to see to that by itself.
 */
import type { HeadState } from '../../facades/lights';
import { MOST_FLASHES } from './show-moment';

/** What changes a colour's brightness by less is no flash. */
const FLASH = 0.1;
/** In seconds: a flash is left out rather than hurried, and colours that rise at once are one flash. */
const SHORTEST_PAUSE = 0.3;
const TOGETHER = 0.06;

const CHANNELS = ['r', 'g', 'b'] as const;

class Watch {
  /** When the last flashes began, the latest first. */
  private readonly flashes = Array<number>(MOST_FLASHES).fill(Number.NEGATIVE_INFINITY);
  /** Where each colour's brightness turned last, and whether it has risen since. */
  private readonly turns = [0, 0, 0];
  private readonly rises = [false, false, false];
  private shown = { dim: 0, r: 0, g: 0, b: 0 };
  private refused = 0;

  spare(head: HeadState, now: number): void {
    const { dim, r, g, b } = head;
    const flashes = CHANNELS.some(
      (channel, i) => !this.rises[i] && dim * head[channel] > (this.turns[i] ?? 0) + FLASH,
    );
    if (flashes && !this.allows(dim * Math.max(r, g, b), now)) {
      Object.assign(head, this.shown, { dim: Math.min(dim, this.shown.dim) });
    }
    this.shown = { dim: head.dim, r: head.r, g: head.g, b: head.b };
    for (const [i, channel] of CHANNELS.entries()) this.follow(i, head.dim * head[channel]);
  }

  private allows(light: number, now: number): boolean {
    const { flashes } = this;
    const [last = 0] = flashes;
    if (now - last < TOGETHER) return true;
    // What is already fading when its turn comes would only look late.
    const isFading = light < this.refused;
    this.refused = light;
    if (isFading || now - last < SHORTEST_PAUSE || now - (flashes.at(-1) ?? 0) < 1) return false;
    this.refused = 0;
    flashes.pop();
    flashes.unshift(now);
    return true;
  }

  private follow(channel: number, light: number): void {
    const turn = this.turns[channel] ?? 0;
    const change = this.rises[channel] ? turn - light : light - turn;
    if (change > FLASH) this.rises[channel] = !this.rises[channel];
    if (change > FLASH || change < 0) this.turns[channel] = light;
  }
}

const watches = new WeakMap<HeadState, Watch>();

export function spareEyes(head: HeadState, now: number): void {
  const watch = watches.get(head) ?? new Watch();
  watches.set(head, watch);
  watch.spare(head, now);
}
