import { expect, it } from 'vitest';
import type { Fixture, FixtureChannel, HeadState, LightSettings } from '../../../facades/lights';
import { UNIVERSE } from '../../fixtures/patch';
import { parseSetup } from '../../light-show/light-settings';
import { headStates, newRig } from '../rig';
import { render } from './dmx-values';

type Lamp = Partial<Fixture> & { ch: FixtureChannel[] };

/** A running show with these fixtures, whose heads show what is given. */
function rigWith(lamps: Lamp[], heads: Partial<HeadState>[], settings: Partial<LightSettings> = {}) {
  const fixtures = lamps.map((lamp, index) => ({ id: `f${index}`, addr: 1, ...lamp }));
  const setup = parseSetup(JSON.stringify({ show: true, fixtures, ...settings }), { on: true });
  const rig = newRig({ settings: setup, songMap: () => null, cues: () => [], emit: () => {} });
  for (const fixture of setup.fixtures) {
    for (const [index, head] of headStates(rig, fixture).entries()) Object.assign(head, heads[index]);
  }
  return rig;
}

const frames = new Uint8Array(2048);

const wheel = { t: 'cw', s: [[5, '#ffffff'], [20, '#ff0000'], [40, '#0000ff']] } as const; // biome-ignore format: one line
const dimming = { t: 'sh', c: 3, o: 255, s: [200, 240], d: [10, 110] } as const;

it.each<[what: string, lamp: Lamp, heads: Partial<HeadState>[], values: number[], settings?: object]>([
  ['colours are dimmed where no dimmer is', { ch: [{ t: 'r' }, { t: 'w' }] }, [{ dim: 0.5, r: 1 }], [128, 0]],
  [
    'one dimmer follows the brighter head, and the colours make up for it',
    { ch: [{ t: 'dim' }, { t: 'r' }, { t: 'r', h: 1 }] },
    [
      { dim: 0.8, r: 1 },
      { dim: 0.4, r: 1 },
    ],
    [204, 255, 128],
  ],
  [
    "a further head's dimmer is its own",
    {
      ch: [
        { t: 'r', h: 1 },
        { t: 'dim', h: 2 },
      ],
    },
    [{}, { dim: 0.5, r: 1 }, { dim: 0 }],
    [128, 0],
  ],
  ['a range begins above dark', { ch: [{ t: 'dim', r: [10, 200] }] }, [{ dim: 0.002 }], [0]],
  ['a range scales', { ch: [{ t: 'dim', r: [10, 200] }] }, [{ dim: 0.5 }], [105]],
  ['the middle', { ch: [{ t: 'pan' }, { t: 'panf' }] }, [{ pan: 0.5 }], [128, 0]],
  ['the end', { ch: [{ t: 'tilt' }, { t: 'tiltf' }] }, [{ tilt: 1 }], [255, 255]],
  ['a dark shutter that dims', { ch: [dimming] }, [{ dim: 0 }], [3]],
  ['a lit shutter that dims', { ch: [dimming] }, [{ dim: 1 }], [60], { master: 0.5 }],
  ['a shutter that strobes', { ch: [dimming] }, [{ dim: 1, strobe: 0.5 }], [220]],
  ['nothing but UV', { ch: [{ t: 'uv' }] }, [{ dim: 1 }], [255]],
  ['the nearest colour of a wheel', { ch: [{ t: 'dim' }, wheel] }, [{ dim: 1, b: 0.9 }], [255, 40]],
  ['a gobo beyond the wheel', { ch: [{ t: 'gw', s: [0, 16, 32] }] }, [{ gobo: 4 }], [16]],
  ['a laser that is off', { k: 'laser', ch: [{ t: 'on' }, { t: 'lpat' }] }, [{ lpat: 1 }], [0, 0]],
  [
    'a laser that is on',
    { k: 'laser', ch: [{ t: 'on', v: 99 }, { t: 'lpat' }] },
    [{ lon: 1, lpat: 1 }],
    [99, 255],
  ],
  ['a stopped show', { ch: [{ t: 'on' }, { t: 'x', v: 7 }] }, [{}], [0, 7], { show: false }],
  [
    'a stopped show, and a shutter alone',
    { ch: [{ t: 'r' }, { t: 'sh', o: 8, h: 1 }] },
    [],
    [0, 0],
    { show: false },
  ],
])('renders %s', (_, lamp, heads, values, settings) => {
  render(rigWith([lamp], heads, settings), frames);
  expect([...frames.subarray(0, values.length)]).toEqual(values);
});

it('keeps fixtures within their universe, and sends only those that the interface has', () => {
  const ch: FixtureChannel[] = Array.from({ length: 5 }, () => ({ t: 'x', v: 9 }));
  const lamps = [
    { ch, addr: 510 },
    { ch: ch.slice(1), addr: 3, uni: 1 },
  ];
  render(rigWith(lamps, []), frames);
  expect([frames.indexOf(9), frames.lastIndexOf(9)]).toEqual([509, 511]);
  render(rigWith(lamps, [], { unis: 2, iface: { type: 'artnet' } } as object), frames);
  expect(frames.lastIndexOf(9)).toBe(UNIVERSE + 5);
});
