/** Counts how often lamps flash, by what is sent to them. */
import type { Fixture, FixtureChannel } from '../../src/page/facades/lights';
import { headCount } from '../../src/page/lights/fixtures/heads';
import { UNIVERSE } from '../../src/page/lights/fixtures/patch';
import { colorOf } from '../../src/page/lights/light-core/light-colors';

/** Red, green, blue and ultraviolet, each from 0 to 1. */
type Shine = readonly [red: number, green: number, blue: number, ultraviolet: number];

const WHITE: Shine = [1, 1, 1, 0];
const EMITTERS: Readonly<Partial<Record<FixtureChannel['t'], Shine>>> = {
  r: [1, 0, 0, 0],
  g: [0, 1, 0, 0],
  b: [0, 0, 1, 0],
  w: WHITE,
  a: [1, 0.6, 0, 0],
  uv: [0, 0, 0, 1],
};

/** A light's flashes. What changes it by less than a tenth is none, nor is what stays above four fifths. */
class FlashCount {
  /** Within any second. */
  most = 0;
  private turn = 0;
  private isRising = false;
  private times: number[] = [];

  see(light: number, time: number): void {
    const change = this.isRising ? this.turn - light : light - this.turn;
    if (change >= 0.1 && Math.min(this.turn, light) < 0.8) {
      this.isRising = !this.isRising;
      this.turn = light;
      if (!this.isRising) return;
      this.times = [...this.times.filter((it) => it > time - 1), time];
      this.most = Math.max(this.most, this.times.length);
    } else if (change < 0) this.turn = light;
  }
}

/** Counts by how bright a lamp is to the eye, by the mean of its colours, and by each colour and ultraviolet alone. */
export class LampFlashes {
  private readonly counts = Array.from({ length: 6 }, () => new FlashCount());

  get most(): number {
    return Math.max(...this.counts.map(({ most }) => most));
  }

  see([r, g, b, uv]: Shine, time: number): void {
    const lights = [0.2126 * r + 0.7152 * g + 0.0722 * b, (r + g + b) / 3, r, g, b, uv];
    for (let i = 0; i < lights.length; i++) this.counts[i]?.see(lights[i] ?? 0, time);
  }
}

/** What the head of a fixture shines with while its channels have these values. */
function readerOf({ ch }: Fixture, head: number): (values: Uint8Array) => Shine {
  const all = [...ch.entries()];
  const own = all.filter(([, { h = 0 }]) => h === head);
  const find = (type: FixtureChannel['t']) => {
    const isMeant = ([, { t }]: (typeof all)[number]) => t === type;
    return own.some(isMeant) ? own.filter(isMeant) : all.filter(isMeant);
  };
  const emitters = own.flatMap(([i, { t }]) => (EMITTERS[t] ? [[i, EMITTERS[t]] as const] : []));
  const dimmers = find('dim');
  const shutters = find('sh');
  const [wheel] = find('cw');

  return (values) => {
    let light = 1;
    for (const [i] of dimmers) light *= (values[i] ?? 0) / 255;
    for (const [i, { o, c }] of shutters) if (o !== c && values[i] === c) light = 0;
    if (emitters.length === 0) {
      const slots = (wheel?.[1].s ?? []) as readonly (readonly [number, string])[];
      const slot = slots.findLast(([from]) => (values[wheel?.[0] ?? 0] ?? 0) >= from);
      const [r, g, b] = slot ? colorOf(slot[1]) : WHITE;
      return [r * light, g * light, b * light, 0];
    }
    const shine: [number, number, number, number] = [0, 0, 0, 0];
    for (const [i, color] of emitters) {
      for (let c = 0; c < 4; c++) shine[c] = (shine[c] ?? 0) + ((color[c] ?? 0) * (values[i] ?? 0)) / 255;
    }
    return shine.map((sum) => light * Math.min(1, sum)) as unknown as Shine;
  };
}

/** Watches each head of a fixture, and all of them together. */
export function watchFixture(fixture: Fixture): {
  most(): number;
  see(frames: Uint8Array, time: number): void;
} {
  const start = (fixture.uni ?? 0) * UNIVERSE + fixture.addr - 1;
  const heads = Array.from({ length: headCount(fixture) }, (_, head) => ({
    read: readerOf(fixture, head),
    flashes: new LampFlashes(),
  }));
  const whole = new LampFlashes();
  return {
    most: () => Math.max(whole.most, ...heads.map(({ flashes }) => flashes.most)),
    see(frames, time) {
      const values = frames.subarray(start, start + fixture.ch.length);
      const mean: [number, number, number, number] = [0, 0, 0, 0];
      for (const { read, flashes } of heads) {
        const shine = read(values);
        flashes.see(shine, time);
        for (let c = 0; c < 4; c++) mean[c] = (mean[c] ?? 0) + (shine[c] ?? 0) / heads.length;
      }
      whole.see(mean, time);
    },
  };
}
