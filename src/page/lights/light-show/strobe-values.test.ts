// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { parseSetup } from './light-settings';
import { rig } from './show-rig';
import { learnStrobeValues } from './strobe-values';

const lamp = (pid: string, mode: string, types: string) => ({
  id: pid,
  pid,
  mode,
  addr: 1,
  ch: types.split(' ').map((t) => ({ t })),
});

it('has lamps that the user has had for long learn what the list knows by now, once', async () => {
  const fixtures = [
    lamp('ledj/slimline-36-rgba', '2 Channel', 'dim x'),
    lamp('qxf:Cameo:Multi Par 3', '6-Channel', 'r g b w dim dim'),
    {
      ...lamp('chauvet/colorstrip-mini-fx', '7 Channel', 'x x x x x x x'),
      ch: Array(7).fill({ t: 'sh', o: 125, c: 0, s: [0, 249] }),
    },
    lamp('gen:par-rgb', '4 Kanäle (Dimmer, R, G, B)', 'dim r g b'),
    {
      ...lamp('showtec/qfx-multi', '9 Channel', 'r g b dim x'),
      ch: [
        ...'r g b dim x'.split(' ').map((t) => ({ t })),
        ...Array(4).fill({ t: 'sh', o: 7, c: 0, s: [10, 255] }),
      ],
    },
  ];
  rig.settings = parseSetup(JSON.stringify({ fixtures, knowsStrobes: true }), { on: false });
  const channels = () => rig.settings.fixtures.map(({ ch }) => ch);
  await learnStrobeValues();
  const [bar = [], par = [], strip = [], general, withLasers = []] = channels();
  expect(bar[0]).toEqual({ t: 'dim', r: [0, 240] });
  expect(par.slice(4)).toEqual([{ t: 'dim' }, { t: 'sh', o: 0, c: 0, s: [129, 255] }]);
  expect(strip).toContainEqual({ t: 'sh', o: 0, c: 0, s: [0, 249] });
  expect(general).toEqual(fixtures[3]?.ch);
  expect([withLasers[5], withLasers[8]]).toEqual([
    { t: 'x', v: 0 },
    { t: 'sh', o: 0, c: 0, s: [10, 255] },
  ]);

  // What the user sets afterwards stays.
  bar[0] = { t: 'dim' };
  await learnStrobeValues();
  expect(channels()[0]?.[0]).toEqual({ t: 'dim' });
});
