import { expect, it } from 'vitest';
import { CODE_START, DEF, designCode, hexOf, merge, readDesignCode } from './overlay-design';
import { PRESETS, presetOver } from './overlay-presets';

it('lays a given design over the defaults, group by group, and leaves these alone', () => {
  const red = merge(DEF, { theme: { accent: '#ff0000' }, viz: 'all', own: 7 });
  expect(red).toEqual({ ...DEF, theme: { ...DEF.theme, accent: '#ff0000' }, own: 7 });
  red.fx.pulse = 9;
  expect(merge(DEF, null).fx.pulse).toBe(0.5);
  const neon = presetOver(red, 'neon');
  neon.theme.accent = '#000000';
  expect(presetOver(red, 'neon').theme.accent).toBe('#ff2bd6');
});

it('takes nothing from a foreign code that reaches beyond the record', () => {
  const code = CODE_START + btoa('{"__proto__":{"layout":"viz"},"theme":{"__proto__":{"bad":1},"radius":3}}');
  const design = readDesignCode(code);
  expect(design).toEqual({ ...DEF, theme: { ...DEF.theme, radius: 3 } });
  expect('bad' in design.theme).toBe(false);
});

it('passes designs on as codes', () => {
  const design = merge(DEF, { labelText: 'Jetzt läuft 🎧', txtTemplate: '{artist} – {title}' });
  const code = designCode(design);
  expect(readDesignCode(`  ${code}\n`)).toEqual(design);
  expect(readDesignCode(code.slice(CODE_START.length))).toEqual(design);
  expect(readDesignCode(CODE_START + btoa('7'))).toEqual(DEF);
  for (const wrong of ['KAVORON-OVERLAY:!', btoa('{"a"'), btoa('"\xff"')]) {
    expect(() => readDesignCode(wrong)).toThrow();
  }
});

it('leaves the text file to the user when a preset is loaded', () => {
  const texts = { writeTxt: true, txtTemplate: '{title}', txtWhenPaused: 'Pause' };
  const design = merge(DEF, { ...texts, layout: 'big' });
  expect(presetOver(design, 'glass')).toEqual({ ...DEF, ...texts });
  for (const { id } of PRESETS) expect(presetOver(design, id)).toMatchObject(texts);
});

it.each([
  ['#0df', '#00ddff'],
  ['#00d9ff', '#00d9ff'],
  ['"><img src=x>', '#000000'],
  ['red;background:url(//x)', '#000000'],
  [{}, '#000000'],
  [undefined, '#000000'],
])('reads the colour %j as %s', (given, color) => {
  expect(hexOf(given)).toBe(color);
});
