/** What lamps shine with, by the values that their channels are sent: whatever lights them, and however they dim. */
import type { ChannelType, Fixture, FixtureChannel } from '../../../facades/lights';
import { headCount } from '../../fixtures/heads';
import { colorOf } from '../light-colors';
import type { WheelSlots } from '../palettes';

/** Each from 0 to 1, and more where white adds to the colours. */
export type Shine = readonly [red: number, green: number, blue: number, ultraviolet: number];

const DARK: Shine = [0, 0, 0, 0];
const WHITE: Shine = [1, 1, 1, 0];
const ALL: Shine = [1, 1, 1, 1];
const COLORS: Readonly<Partial<Record<ChannelType, Shine>>> = {
  r: [1, 0, 0, 0],
  g: [0, 1, 0, 0],
  b: [0, 0, 1, 0],
  w: WHITE,
  a: [1, 0.6, 0, 0],
  uv: [0, 0, 0, 1],
};
/** They take a colour from white light. */
const FILTERS: Readonly<Partial<Record<ChannelType, Shine>>> = {
  c_: [1, 0, 0, 0],
  m_: [0, 1, 0, 0],
  y_: [0, 0, 1, 0],
};

/** What a head's own channels say. */
interface Head {
  color?: Shine;
  /** Whether it mixes its colour from red and green light. */
  mixes?: boolean;
  /** How much light they let through: filters and colour wheels, dimmers, shutters. */
  filter?: Shine;
  wheel?: Shine;
  dimmer?: number;
  shutter?: number;
  /** The same for a head without any other light, which only shines while it strobes. */
  strobe?: number;
}

const add = ([r, g, b, uv]: Shine, color: Shine, level: number): Shine => [
  r + color[0] * level,
  g + color[1] * level,
  b + color[2] * level,
  uv + color[3] * level,
];
const filtered = ([r, g, b, uv]: Shine, by: Shine): Shine => [r * by[0], g * by[1], b * by[2], uv * by[3]];

/** How far a value has come within its range. */
function levelIn(range: FixtureChannel['r'], value: number): number {
  if (!range) return value / 255;
  const [from, to] = range;
  return value === 0 || from === to ? 0 : (value - from) / (to - from);
}

function colorOfWheel({ s }: FixtureChannel, value: number): Shine {
  const slot = ((s ?? []) as WheelSlots).findLast(([from]) => value >= from);
  return slot ? [...colorOf(slot[1]), 1] : ALL;
}

function readShutter(head: Head, { o = 255, c = 0, d }: FixtureChannel, value: number): void {
  const isDimming = d && value >= Math.min(...d) && value <= Math.max(...d);
  const light = value === c ? 0 : isDimming ? levelIn(d, value) : 1;
  head.strobe = (head.strobe ?? 1) * light;
  // Where a shutter only strobes, other lights are steady at its closed value.
  head.shutter = (head.shutter ?? 1) * (o === c ? 1 : light);
}

function readChannel(head: Head, channel: FixtureChannel, value: number): void {
  const { t, r } = channel;
  const color = COLORS[t];
  const filter = FILTERS[t] && add(ALL, FILTERS[t], -levelIn(r, value));
  if (t === 'r' || t === 'g') head.mixes = true;
  if (color) head.color = add(head.color ?? DARK, color, levelIn(r, value));
  else if (t === 'cw') head.wheel = filtered(head.wheel ?? ALL, colorOfWheel(channel, value));
  else if (filter) head.filter = filtered(head.filter ?? ALL, filter);
  else if (t === 'dim') head.dimmer = (head.dimmer ?? 1) * levelIn(r, value);
  else if (t === 'on') head.dimmer = (head.dimmer ?? 1) * (value > 0 ? 1 : 0);
  else if (t === 'sh') readShutter(head, channel, value);
}

/** Whether the show can tell what it shines with: by some channels a lamp only chooses programs of its own. */
export const hasLight = ({ ch }: Fixture): boolean =>
  ch.some(({ t }) => t in COLORS || t in FILTERS || /^(cw|dim|on|sh)$/.test(t));

/** By heads. What one lacks it shares with the others: that counts as the first one's. */
export function lightsOf(fixture: Fixture, values: Uint8Array): Shine[] {
  const heads = Array.from({ length: headCount(fixture) }, (): Head => ({}));
  for (const [place, channel] of fixture.ch.entries()) {
    const head = heads[channel.h ?? 0];
    if (head) readChannel(head, channel, values[place] ?? 0);
  }
  const [first = {}] = heads;
  return heads.map((head) => {
    const own = Object.keys(head).length > 0 ? head : first;
    const isSteady = own.color !== undefined || own.dimmer !== undefined;
    const shutter = (isSteady ? own.shutter : own.strobe) ?? first.shutter ?? 1;
    const light = shutter * (own.dimmer ?? first.dimmer ?? 1);
    const filter = own.mixes ? undefined : (own.filter ?? first.filter);
    // White that is named beside filters only tints their light; beside red and green, "filters" are further LEDs.
    const color = (filter ? undefined : own.color) ?? WHITE;
    return add(DARK, filtered(filtered(color, filter ?? ALL), own.wheel ?? first.wheel ?? ALL), light);
  });
}
