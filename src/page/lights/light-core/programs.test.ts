import { beforeEach, expect, it } from 'vitest';
import { smallRig } from '../../../../dev/light-charts/whole-show';
import { newPrograms, nextProgram, PROGS, setProgram } from './programs';
import { type LightRig, newRig } from './rig';

let rig: LightRig;

beforeEach(() => {
  rig = newRig({ settings: smallRig(), songMap: () => null, cues: () => [], emit: () => {} });
  rig.music.level = 1;
});

/** What is chosen in a hundred beats. */
function choices(kind: 'par' | 'mh'): Set<string> {
  const chosen = new Set<string>();
  for (; rig.music.beatNo < 100; rig.music.beatNo++) {
    newPrograms(rig);
    chosen.add(rig.programs[kind]);
  }
  rig.music.beatNo = 0;
  return chosen;
}

it('never repeats a program, but for the only one that is allowed', () => {
  for (let beat = 0; beat < 50; beat++) {
    const { par, mh } = rig.programs;
    newPrograms(rig);
    expect([rig.programs.par === par, rig.programs.mh === mh]).toEqual([false, false]);
  }
  rig.settings.skip = PROGS.par.filter((program) => program !== 'alt');
  expect(choices('par')).toEqual(new Set(['alt']));
  rig.settings.skip = [...PROGS.par];
  expect(choices('par').size).toBeGreaterThan(5);
});

it.each([
  ['the calm of a chill scene at a drop', { scene: 'chill' }, 'par', 'breathe duo rainbow wave'],
  ['a raw drop', { scene: 'off' }, 'mh', 'alternate ballyhoo bounce cross flyout jump kickjump snap vshape'],
] as const)('suits %s', (_, settings, kind, programs) => {
  Object.assign(rig.settings, settings);
  Object.assign(rig.music, { map: true, sec: 'drop', raw: true, level: 2 });
  expect([...choices(kind)].sort().join(' ')).toBe(programs);
});

it('moves heads that can only tilt as they can', () => {
  for (const fixture of rig.settings.fixtures) fixture.ch = fixture.ch.filter(({ t }) => t !== 'pan');
  rig.music.level = 0;
  expect([...choices('mh')].sort()).toEqual(['slowcircle', 'slowfan']);
  rig.music.level = 1;
  expect(choices('mh')).not.toContain('sweep');
});

it('keeps what the user has fixed until it is released', () => {
  setProgram(rig, 'mh', 'nod');
  expect(choices('mh')).toEqual(new Set(['nod']));
  setProgram(rig, 'par', 'duo');
  setProgram(rig, 'mh', '');
  expect(rig.manual).toMatchObject({ mhProg: null, parProg: 'duo' });
  expect(rig.programs).toMatchObject({ par: 'duo' });
  nextProgram(rig);
  expect(rig.programs.par).not.toBe('duo');
});
