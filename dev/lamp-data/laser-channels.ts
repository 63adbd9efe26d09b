/** What the channels of lasers do. QLC+ has no words for most of it, so their names have to tell. */
import type { ChannelType, FixtureChannel } from '../../src/page/facades/lights';
import {
  type Capability,
  readCapabilities,
  readChannel,
} from '../../src/page/lights/fixtures/qlc-definitions';

/** The first that fits a channel's name decides; `null` is for what the show leaves alone. */
const NAMES: readonly (readonly [name: RegExp, type: ChannelType | null])[] = [
  [/speed|strob|macro|program|group|led\b/i, null],
  [/(x.?axis|horizontal).*mov|^moving x|position x|^pan$/i, 'lx'],
  [/(y.?axis|vertical).*mov|^moving y|position y|^tilt$/i, 'ly'],
  [/[xy].?axis|horizontal|vertical/i, null],
  [/rotat|roll/i, 'lrot'],
  [/zoom|size/i, 'lzoom'],
  [/pattern|gobo/i, 'lpat'],
  [/colou?r/i, 'lcol'],
];

/** Here the desk is in command, or the light simply on. */
const STEERED = /dmx|manual (control )?mode|^manual$|static pattern|\b(on|open)$/i;
const DARK = /\b(off|blackout|closed)\b/i;

const middle = ({ min, max }: Capability): number => Math.round((min + max) / 2);

export function readLaserChannel(channel: Element): FixtureChannel {
  const capabilities = readCapabilities(channel);
  const [first, second] = capabilities;
  const steered = capabilities.find(({ name }) => STEERED.test(name));
  if (steered) return { t: 'on', v: middle(steered) };
  const type = NAMES.find(([name]) => name.test(channel.getAttribute('Name') ?? ''))?.[1];
  if (type === undefined) return readChannel(channel, 'laser');
  if (type === null) return { t: 'x' };
  // A colour that is "off" first would take the light away.
  if (first && second && DARK.test(first.name)) return { t: 'on', v: middle(second) };
  // Higher values often start movements of the laser's own.
  const isManual = first && second && type !== 'lpat' && type !== 'lcol' && first.max >= 60;
  return isManual ? { t: type, r: [first.min, first.max] } : { t: type };
}
