// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import type { ChannelType, FixtureProfile, LightShow } from '../../facades/lights';
import { fixtureOperations } from '../light-show/fixture-operations';
import { chList } from './fixture-facts';
import { findModels } from './fixture-search';

const channels = (types: string) => types.split(' ').map((t) => ({ t: t as ChannelType }));
const model = (n: string, m?: string): FixtureProfile => ({
  ...{ id: n, n, k: 'par', modes: [{ n: '', c: channels('r g b') }] },
  ...(m && { m }),
});

beforeEach(() => {
  const cfg = { imported: [model('Eigenbau', 'Wir')] } as LightShow['cfg'];
  window.KavoronLicht = Object.assign({} as LightShow, fixtureOperations, { cfg });
});

it('finds models by parts of words, also of what their kind is called, and lists the database only when it is searched', () => {
  const database = Array.from({ length: 100 }, (_, index) => model(`Bühne ${index}`, 'Lumen'));
  const found = (search: string) => {
    const { own, general, fromDatabase } = findModels(search, database);
    return [own, general, fromDatabase].map((models) => models.map(({ n }) => n));
  };
  const rgb = ['LED-PAR RGB', 'LED-PAR RGBW', 'LED-PAR RGBWA+UV'];
  expect(found(' PAR  rgb ')).toEqual([[], rgb, []]);
  expect(found('lumen bühne 42')).toEqual([[], [], ['Bühne 42']]);
  expect(found('scheinwerfer').map(({ length }) => length)).toEqual([1, 5, 80]);
  expect(found('').map(({ length }) => length)).toEqual([1, fixtureOperations.GEN.length, 0]);
});

it.each([
  ['pan tilt cw dim dim dim dim', 'Pan, Tilt, Farbrad, 4× Dimmer'],
  ['on on r neu', '2× Ein-Wert, Rot, neu'],
  ['r g '.repeat(7).trim(), `${'Rot, Grün, '.repeat(7).slice(0, -2)}`],
  [`${'r g '.repeat(7)}r`, `${'Rot, Grün, '.repeat(7).slice(0, -2)} …`],
])('tells the channels %s in words', (types, words) => {
  expect(chList(channels(types))).toBe(words);
});
