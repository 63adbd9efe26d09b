import { beforeEach, expect, it } from 'vitest';
import { smallRig } from '../../../../../dev/light-charts/whole-show';
import type { LightCue } from '../../../facades/lights';
import { type LightRig, newRig } from '../rig';
import { applyCues } from './light-cues';

const CUES: readonly LightCue[] = [
  { t: 2, type: 'flash' },
  { t: 4, type: 'color', v: '#00ff00' },
  { t: 4, type: 'black1' },
  { t: 6, type: 'calm' },
  { t: 8, type: 'colorauto' },
  { t: 8, type: 'drop' },
  { t: 10, type: 'auto' },
];

let rig: LightRig;
let events: unknown[];

beforeEach(() => {
  events = [];
  const emit = (event: unknown, ..._: unknown[]) => void events.push(event);
  rig = newRig({ settings: smallRig(), songMap: () => null, cues: () => CUES, emit });
});

/** Plays on to this position, with beats of half a second; a jump takes one step. */
function go(to: number, isJump = false): LightRig['hearing']['cues'] {
  const { cues } = rig.hearing;
  for (let at = cues.position ?? 0; !isJump && at < to; at += 0.025) applyCues(rig, at, 0.5, 100 + at);
  applyCues(rig, to, 0.5, 100 + to);
  return cues;
}

it('lets cues hold, last or happen once as they are played', () => {
  expect(go(3).flashT).toBeCloseTo(102, 1);
  expect(go(4.2)).toMatchObject({ color: '#00ff00', mode: '', active: { type: 'black1' } });
  expect(go(7)).toMatchObject({ color: '#00ff00', mode: 'calm', active: null });
  expect(events).toEqual([]);
  expect(go(9)).toMatchObject({ color: '', mode: 'calm' });
  expect([events, rig.music.level]).toEqual([['drop'], 2]);
  expect(go(11).mode).toBe('');
});

it('takes over what holds after a jump, but nothing that was jumped over', () => {
  go(1);
  const { flashT } = rig.hearing.cues;
  expect(go(9, true)).toMatchObject({ flashT, mode: 'calm', color: '' });
  expect(go(5, true)).toMatchObject({ mode: '', color: '#00ff00' });
  expect(events).toEqual([]);
});
