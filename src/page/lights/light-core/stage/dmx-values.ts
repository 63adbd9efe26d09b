/** Turns what the heads show into the values of their DMX channels. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture, FixtureChannel, HeadState, LightSettings } from '../../../facades/lights';
import { realPan, realTilt } from '../../fixtures/calibration';
import { UNIVERSE, uniCount } from '../../fixtures/patch';
import { nearestSlot } from '../palettes';
import { headStates, type LightRig, newHeadState } from '../rig';

/** Below it a head counts as dark. */
const DARK = 0.004;

const dims = ({ t, d }: FixtureChannel) => t === 'dim' || (t === 'sh' && d !== undefined);
const colors = ({ t }: FixtureChannel) => t === 'r' || t === 'g' || t === 'b' || t === 'w';

/** How a fixture dims, which decides what its colours must do. */
interface Lamp {
  fixture: Fixture;
  /** The brightness of everything, from 0 to 1. */
  master: number;
  /** Whether the show lights up at all. */
  isActive: boolean;
  dimmers: readonly FixtureChannel[];
  hasColors: boolean;
  /** The brightest head, where all share one dimmer. */
  shared: number | undefined;
}

function lampOf({ settings, manual }: LightRig, fixture: Fixture, heads: readonly HeadState[]): Lamp {
  const dimmers = fixture.ch.filter(dims);
  // What belongs to a further head is its own.
  const isShared = heads.length > 1 && dimmers.length === 1 && !dimmers[0]?.h;
  return {
    fixture,
    dimmers,
    master: settings.master * (fixture.bright ?? 1),
    isActive: settings.show && !manual.blackout,
    hasColors: fixture.ch.some(colors),
    shared: isShared ? Math.max(...heads.map(({ dim }) => dim)) : undefined,
  };
}

/** By how much a colour is dimmed where no dimmer does it. */
function colorShare(
  { dimmers, master, shared }: Lamp,
  { h = 0 }: FixtureChannel,
  { dim }: HeadState,
): number {
  if (shared !== undefined) return shared > 0.001 ? dim / shared : 0;
  return dimmers.some((dimmer) => (dimmer.h ?? 0) === h) ? 1 : dim * master;
}

function scale({ r: range }: FixtureChannel, value: number): number {
  if (!range) return value * 255;
  const [from, to] = range;
  return value <= 0.002 ? 0 : from + (to - from) * value;
}

const within = ([from, to]: readonly [from: number, to: number], value: number) => from + (to - from) * value;

function shutterValue(lamp: Lamp, channel: FixtureChannel, { strobe }: HeadState, dim: number): number {
  const { dimmers, hasColors, master, fixture, isActive } = lamp;
  const { o: open = 255, c: closed = 0, s, d } = channel;
  // Some bars have lights with nothing but a shutter beside others that dim.
  if (dim <= DARK && (d || !isActive || (dimmers.length === 0 && !hasColors))) return closed;
  if (strobe > 0 && s) return within(s as [number, number], strobe);
  return d && !fixture.ch.some(({ t }) => t === 'dim') ? within(d, dim * master) : open;
}

/** What the white and the amber light of a lamp add to its colours. */
const whiteOf = ({ r, g, b }: HeadState): number => Math.min(r, g, b);
const amberOf = ({ r, g, b }: HeadState): number => clamp(Math.min(r, 2.2 * g) - 2 * b) * 0.8;

/** Pan and tilt have 65,536 steps, in two channels. */
const coarse = (value: number) => Math.round(value * 65_535) >> 8;
const fine = (value: number) => Math.round(value * 65_535) & 255;

function channelValue(lamp: Lamp, channel: FixtureChannel, head: HeadState): number {
  const { fixture, master, isActive, dimmers, hasColors, shared } = lamp;
  const { r, g, b, lon } = head;
  const dim = shared ?? head.dim;
  const isLit = dim > DARK || dimmers.length > 0;
  const color = (value: number) => scale(channel, value * colorShare(lamp, channel, head));
  const without = (value: number) => scale(channel, isLit ? 1 - value : 0);
  switch (channel.t) {
    case 'dim':
      return scale(channel, dim * master);
    case 'r':
    case 'g':
    case 'b':
      return color(head[channel.t]);
    case 'w':
      return color(whiteOf(head));
    case 'a':
      return color(amberOf(head));
    case 'c_':
      return without(r);
    case 'm_':
      return without(g);
    case 'y_':
      return without(b);
    case 'uv':
      if (dimmers.length > 0) return scale(channel, head.uv);
      // What has nothing but UV shines with it like any other lamp.
      return scale(channel, (hasColors ? head.uv : Math.max(head.dim, head.uv)) * master);
    case 'pan':
      return coarse(realPan(fixture, head.pan));
    case 'panf':
      return fine(realPan(fixture, head.pan));
    case 'tilt':
      return coarse(realTilt(fixture, head.tilt));
    case 'tiltf':
      return fine(realTilt(fixture, head.tilt));
    case 'sh':
      return shutterValue(lamp, channel, head, dim);
    case 'cw': {
      const slots = channel.s as readonly (readonly [number, string])[] | undefined;
      if (!slots?.[0]) return 0;
      return isLit ? nearestSlot(slots, r, g, b) : slots[0][0];
    }
    case 'gw': {
      const slots = (channel.s ?? []) as readonly number[];
      return slots.at(Math.trunc(head.gobo) % slots.length) ?? 0;
    }
    case 'fog':
      return head.fog ? 255 : 0;
    case 'spin':
      return head.spin * 255;
    case 'on':
      return isActive && (fixture.k !== 'laser' || lon) ? (channel.v ?? 255) : 0;
    case 'lpat':
      return lon ? scale(channel, head.lpat) : 0;
    case 'lrot':
    case 'lx':
    case 'ly':
    case 'lzoom':
    case 'lcol':
      return scale(channel, head[channel.t]);
    default:
      return channel.v ?? 0;
  }
}

const NO_HEAD = newHeadState();
const toByte = (value: number) => clamp(value, 0, 255);

/** Writes a fixture's channels where it lies, or to another place. */
export function renderFixture(
  rig: LightRig,
  fixture: Fixture,
  frames: Uint8Array,
  { uni = 0, addr }: Pick<Fixture, 'uni' | 'addr'> = fixture,
): void {
  const heads = headStates(rig, fixture);
  const lamp = lampOf(rig, fixture, heads);
  const { test } = rig.manual;
  const byHand = test?.id === fixture.id ? test.vals : undefined;
  const start = uni * UNIVERSE;
  for (const [index, channel] of fixture.ch.entries()) {
    const place = addr - 1 + index;
    if (place < 0 || place >= UNIVERSE) continue;
    const head = heads[channel.h ?? 0] ?? heads[0] ?? NO_HEAD;
    const value = byHand?.[index];
    frames[start + place] =
      value === undefined ? toByte(Math.round(channelValue(lamp, channel, head))) : toByte(Math.trunc(value));
  }
}

/** The fixtures that are sent anything: all that are switched on and lie in a universe of the interface. */
export function sentFixtures(settings: LightSettings): Fixture[] {
  const universes = uniCount(settings);
  return settings.fixtures.filter(({ off, uni = 0 }) => !off && uni < universes);
}

/** Writes the universes anew, one after the other. Of two fixtures in one place the later one counts. */
export function render(rig: LightRig, frames: Uint8Array): void {
  frames.fill(0);
  for (const fixture of sentFixtures(rig.settings)) renderFixture(rig, fixture, frames);
}
