/** Follows the bass from step to step, and finds the kicks in it. */
import { clamp } from '../../../shared/clamp';
import type { BeatReading } from '../../facades/dj';

/** Kicks are at least so far apart, and stand out from the lowest level of so long before; in milliseconds. */
const SHORTEST_GAP = 110;
const DIP_TIME = 75;
/** Over this time the rises of the bass are compared. */
const RISE_TIME = 650;
/** The smallest range between quiet and loud, so that a hum isn't taken for music. */
const LEAST_RANGE = 0.08;

interface Moment {
  at: number;
  value: number;
}

export class KickFinder {
  /** Follows the level up at once, and down within a moment. */
  private fast = 0;
  private slow = 0;
  /** The quietest and the loudest of late. */
  private floor = 0;
  private peak = 0.3;
  private lastLevel: number | undefined;
  private lastKickAt = 0;
  private readonly levels: Moment[] = [];
  private readonly rises: Moment[] = [];

  /** Takes in the level that the bass had at a time in milliseconds, for so many seconds. */
  follow(reading: BeatReading, level: number, at: number, length: number): void {
    const range = this.measure(level, length * 60);
    const rise = this.riseTo(level, at);
    const threshold = Math.max(0.04 * range, 1.6 * this.usualRise(rise, at));
    reading.level = clamp((this.fast - this.floor) / range);
    reading.punch = clamp((this.fast - this.slow) / (0.55 * range));
    if (rise <= threshold || reading.level <= 0.35 || at - this.lastKickAt <= SHORTEST_GAP) return;
    this.lastKickAt = at;
    reading.beat = true;
    reading.beatId++;
    reading.strength = clamp(0.4 + 0.7 * reading.punch + rise / range, 0.35);
  }

  /** Answers the range from quiet to loud; `frames` are sixtieths of a second. */
  private measure(level: number, frames: number): number {
    const near = (value: number, kept: number) => value + (level - value) * (1 - kept ** frames);
    this.fast = level > this.fast ? level : near(this.fast, 0.78);
    this.slow = near(this.slow, 0.965);
    this.floor = near(this.floor, level < this.floor ? 0.7 : 0.995);
    this.peak = level > this.peak ? level : Math.max(this.floor + LEAST_RANGE, this.peak - 0.0025 * frames);
    return Math.max(LEAST_RANGE, this.peak - this.floor);
  }

  /** From the lowest level of the last moments: a short dip is enough to tell a kick from the bass line around it. */
  private riseTo(level: number, at: number): number {
    const { levels } = this;
    while (levels[0] && at - levels[0].at > DIP_TIME) levels.shift();
    let lowest = levels[0]?.value ?? this.lastLevel ?? level;
    for (const { value } of levels) lowest = Math.min(lowest, value);
    levels.push({ at, value: level });
    this.lastLevel = level;
    return Math.max(0, level - lowest);
  }

  private usualRise(rise: number, at: number): number {
    const { rises } = this;
    rises.push({ at, value: rise });
    while (rises.length > 2 && rises[0] && at - rises[0].at > RISE_TIME) rises.shift();
    let sum = 0;
    for (const { value } of rises) sum += value;
    return sum / rises.length;
  }
}
