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

/** Filters, and which colour each takes from white light. */
const FILTERS = ['c_', 'm_', 'y_'] as const;

/** A light's flashes. What changes it by less than a tenth is none. */
class FlashCount {
  /** Within any second. */
  most = 0;
  private turn = 0;
  private isRising = false;
  private times: number[] = [];

  see(light: number, time: number): void {
    const change = this.isRising ? this.turn - light : light - this.turn;
    if (change >= 0.1) {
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

const levelOf = ({ r }: FixtureChannel, value = 0): number =>
  r ? value && (value - r[0]) / (r[1] - r[0]) : value / 255;

/** What the head of a fixture shines with while its channels have these values. */
function readerOf({ ch }: Fixture, head: number): (values: Uint8Array) => Shine {
  const channelsOf = (index: number) => [...ch.entries()].filter(([, { h = 0 }]) => h === index);
  const first = channelsOf(0);
  const isLight = (t: FixtureChannel['t']) => t in EMITTERS || t === 'dim' || t === 'sh' || t === 'cw';
  // What a head lacks itself, it shares with the others: that counts as the first one's.
  const its = channelsOf(head);
  const own = its.some(([, { t }]) => isLight(t)) ? its : first;
  const find = (type: FixtureChannel['t']) => {
    const isMeant = ([, { t }]: (typeof own)[number]) => t === type;
    return own.some(isMeant) ? own.filter(isMeant) : first.filter(isMeant);
  };
  const emitters = own.flatMap(([i, channel]) => {
    const color = EMITTERS[channel.t];
    return color ? [[i, channel, color] as const] : [];
  });
  const dimmers = find('dim');
  const shutters = find('sh');
  const switches = find('on');
  const wheels = find('cw');
  const filters = FILTERS.map((type) => find(type).map(([place]) => place));
  /** Whether it is dark where it doesn't strobe. */
  const onlyStrobes =
    own.every(([, { t }]) => t !== 'dim' && !EMITTERS[t]) && own.some(([, { t }]) => t === 'sh');

  return (values) => {
    let light = 1;
    for (const [i, channel] of dimmers) light *= levelOf(channel, values[i]);
    for (const [i, { o, c }] of shutters) if ((o !== c || onlyStrobes) && values[i] === c) light = 0;
    for (const [i] of switches) if (values[i] === 0) light = 0;
    if (emitters.length === 0) {
      const shine = [light, light, light];
      for (const [place, { s }] of wheels) {
        const slots = (s ?? []) as readonly (readonly [number, string])[];
        const slot = slots.findLast(([from]) => (values[place] ?? 0) >= from);
        for (const [i, part] of colorOf(slot?.[1] ?? '#ffffff').entries()) shine[i] = (shine[i] ?? 0) * part;
      }
      for (const [i, places] of filters.entries()) {
        for (const place of places) shine[i] = (shine[i] ?? 0) * (1 - (values[place] ?? 0) / 255);
      }
      return [shine[0] ?? 0, shine[1] ?? 0, shine[2] ?? 0, 0];
    }
    const shine: [number, number, number, number] = [0, 0, 0, 0];
    for (const [i, channel, color] of emitters) {
      const level = levelOf(channel, values[i]);
      for (let c = 0; c < 4; c++) shine[c] = (shine[c] ?? 0) + (color[c] ?? 0) * level;
    }
    return shine.map((sum) => light * sum) as unknown as Shine;
  };
}

const meanOf = (shines: readonly Shine[]): Shine => {
  const mean = (part: 0 | 1 | 2 | 3) => shines.reduce((sum, shine) => sum + shine[part], 0) / shines.length;
  return [mean(0), mean(1), mean(2), mean(3)];
};

/** Watches each head of a fixture, and all of them together. */
function watchFixture(fixture: Fixture): { most(): number; see(frames: Uint8Array, time: number): Shine } {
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
      const shines = heads.map(({ read, flashes }) => {
        const shine = read(values);
        flashes.see(shine, time);
        return shine;
      });
      const mean = meanOf(shines);
      whole.see(mean, time);
      return mean;
    },
  };
}

/** Watches each of a room's lamps, and all of them together: those that take turns light the room more often. */
export function watchRoom(fixtures: readonly Fixture[]): {
  /** By the lamps' ids; the room's own is "room". */
  most(): Record<string, number>;
  see(frames: Uint8Array, time: number): void;
} {
  const lamps = fixtures.map((fixture) => ({ id: fixture.id, ...watchFixture(fixture) }));
  const room = new LampFlashes();
  return {
    most: () => Object.fromEntries([['room', room.most], ...lamps.map(({ id, most }) => [id, most()])]),
    see: (frames, time) => room.see(meanOf(lamps.map((lamp) => lamp.see(frames, time))), time),
  };
}
