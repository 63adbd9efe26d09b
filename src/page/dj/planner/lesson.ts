/** What everybody's ratings say about changes between two kinds of songs. */
import type { MixLearnRecord, MixTechnique } from '../../facades/dj';

export class Lesson {
  /** Whether it changed anything. */
  taught = false;
  private readonly rule: MixLearnRecord['b'][string];

  /** Without a rule of its own, a bucket follows the one for all styles whose tempos meet in the same way. */
  constructor(record: MixLearnRecord | null | undefined, bucket: string, way: string) {
    this.rule = record?.b?.[bucket] ?? record?.b?.[`*|${way}`] ?? {};
  }

  avoids(technique: MixTechnique): boolean {
    return this.heed(this.rule.avoid?.includes(technique) ?? false);
  }

  prefers(ending: 'echo' | 'cut'): boolean {
    return this.heed(this.rule.prefer === ending);
  }

  /** The number of bars, or fewer. */
  limit(bars: number): number {
    const { maxBars = bars } = this.rule;
    return this.heed(maxBars < bars) ? maxBars : bars;
  }

  private heed(speaks: boolean): boolean {
    this.taught ||= speaks;
    return speaks;
  }
}
