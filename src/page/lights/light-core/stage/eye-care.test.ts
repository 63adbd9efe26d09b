import { expect, it } from 'vitest';
import { LampFlashes, watchRoom } from '../../../../../dev/light-charts/flashes';
import { scoreOf } from '../../../../../dev/light-charts/score';
import { STEP } from '../../../../../dev/light-charts/whole-show';
import { songs } from '../../../../../dev/server/music/catalogue';
import type { Fixture, LightCue, LightSettings } from '../../../facades/lights';
import { GEN } from '../../fixtures/general-fixtures';
import { UNIVERSE } from '../../fixtures/patch';
import { parseSetup } from '../../light-show/light-settings';
import { analyse } from '../hearing/analyse';
import type { Heard } from '../hearing-state';
import { headStates, type LightRig, newHeadState, newRig } from '../rig';
import { chance } from '../show-math';
import { render } from './dmx-values';
import { createEyeCare, FlashWatch } from './eye-care';
import { createStage } from './stage';

/** Each way to make light: with and without a dimmer, with white, amber and ultraviolet, by a wheel, with many heads. */
const LAMPS = ['par-rgb 0', 'par-rgbwauv 0', 'par-rgbwauv 1', 'bar8 1', 'mh-spot 0', 'uv 0'];

function roomWith(lamps: readonly string[], changes: Partial<LightSettings>): LightSettings {
  let addr = 1;
  const fixtures = lamps.map((lamp, i) => {
    const [name, mode] = lamp.split(' ');
    const { id: pid, k, modes = [] } = GEN.find(({ id }) => id === `gen:${name}`) ?? {};
    const ch = modes[Number(mode)]?.c ?? [];
    const pos = { x: i / 3, y: 0, z: 2 };
    addr += ch.length;
    return { id: i === lamps.indexOf(lamp) ? lamp : `${lamp} ${i}`, pid, k, ch, pos, addr: addr - ch.length };
  });
  return parseSetup(JSON.stringify({ show: true, ...changes, fixtures }), { on: true });
}

interface Evening {
  lamps?: readonly string[];
  settings?: Partial<LightSettings>;
  cues?: readonly LightCue[];
  /** Of all songs but the last only so many seconds are played, up to their end. */
  lead?: number;
  /** By how many seconds timers may be late. */
  late?: number;
  /** What happens besides, at each step; it may change what is heard. */
  at?(rig: LightRig, time: number, heard: Heard): void;
}

/** Plays one song after the other. Answers how often each lamp, and the whole room, flashes within a second at most. */
function flashesOf(
  evening: readonly (typeof songs)[number][],
  { lamps = LAMPS, settings, cues = [], lead = 0, late = 0, at }: Evening = {},
) {
  const setup = roomWith(lamps, settings ?? {});
  const scores = new Map(evening.map((song) => [song.trackName, scoreOf(song)]));
  const songMap = (track: string) => scores.get(track)?.map ?? null;
  const rig = newRig({ settings: setup, songMap, cues: () => cues, emit: () => {} });
  const frames = new Uint8Array(UNIVERSE);
  const stage = createStage(rig, frames);
  const eyes = watchRoom(setup.fixtures);
  let clock = 1000;
  let sentAt = 0;
  for (const [track, { analysis, levels }] of scores) {
    const first = track === evening.at(-1)?.trackName ? 0 : levels.length - Math.round(lead / STEP);
    for (const [step, heardNow] of levels.entries()) {
      if (step < first) continue;
      const time = step * STEP;
      clock += STEP;
      const now = clock + late * chance(1, step);
      const heard: Heard = {
        track,
        remote: '',
        playing: true,
        position: time,
        levels: heardNow,
        beatId: null,
        analysis,
      };
      at?.(rig, time, heard);
      stage.next(now, STEP, analyse(rig, heard, now, STEP));
      if (now - sentAt < 0.9 / setup.rate) continue;
      sentAt = now;
      eyes.see(frames, now);
    }
  }
  return eyes.most();
}

const tooOften = (flashes: Record<string, number>) => Object.entries(flashes).filter(([, most]) => most > 3);

// Each after the end of another one, since lamps may also flash where songs change.
it.each(songs.map((song, i) => [song.trackName, song, songs.at(i - 1) ?? song] as const))(
  'flashes neither a lamp nor the room more than three times a second in "%s"',
  { timeout: 120_000 },
  (_, song, before) => {
    expect(tooOften(flashesOf([before, song], { lead: 10 }))).toEqual([]);
  },
);

const SONG = songs.filter(({ id }) => id === 'letters-to-the-tide');

it.each([
  ['four equal lamps', Array(4).fill('par-rgb 0')],
  ['moving heads', ['mh-wash 0', 'mh-wash 0', 'mh-spot 0', 'mh-spot 0']],
  ['a dozen lamps and bars', [...Array(8).fill('par-rgbw 0'), 'bar8 0', 'bar8 2', 'mh-bar4 1', 'dimmer 1']],
])('flashes %s no more often when they take turns', { timeout: 120_000 }, (_, lamps) => {
  expect(tooOften(flashesOf(SONG, { lamps }))).toEqual([]);
});

it('flashes nothing more often where only some of the frames are sent', { timeout: 120_000 }, () => {
  const fast = songs.filter(({ bpm }) => bpm === 174);
  expect(tooOften(flashesOf(fast, { settings: { rate: 20 }, late: 0.02 }))).toEqual([]);
});

/** Somebody who tries everything, faster than anybody could. */
function play({ manual, music, remote, settings }: LightRig, time: number, heard: Heard): void {
  const step = Math.round(time / STEP);
  const isEvery = (seconds: number) => step % Math.round(seconds / STEP) === 0;
  const part = Math.floor(time / 10) % 8;
  if (isEvery(0.1)) {
    manual.flash = part === 0 && !manual.flash;
    manual.blackout = part === 1 && !manual.blackout;
    manual.strobe = part === 2 && !manual.strobe;
    manual.identify = part === 3 && !manual.identify ? 'par-rgb 0' : null;
    settings.show = part !== 4 || !settings.show;
    remote.col = part === 5 && !remote.col ? '#0000ff' : '';
  }
  manual.fx = part === 6 ? (['police', 'sparkle', 'uv', 'white'][Math.floor(time * 4) % 4] ?? null) : null;
  heard.playing = part !== 7 || Math.floor(time * 5) % 2 === 0;
  manual.demo = part === 7;
  settings.outDelay = Math.floor(time / 80) % 2 === 0 ? 0 : 300;
  if (isEvery(2.5)) music.drop = 1;
}

const CUES = ['flash', 'black1', 'strobe', 'flash', 'drop', 'flash', 'blackbar'].flatMap(
  (type, i): LightCue[] => Array.from({ length: 40 }, (_, round) => ({ t: 4 * round + 0.25 * i, type })),
);
const ALL = { at: play, cues: CUES.sort((one, other) => one.t - other.t) };

it('flashes nothing more often whatever is done by hand, by cues, by others and in pauses', {
  timeout: 120_000,
}, () => {
  expect(tooOften(flashesOf(SONG, ALL))).toEqual([]);
  // Unless the user allows it.
  expect(tooOften(flashesOf(SONG, { ...ALL, settings: { strobe: true } })).length).toBeGreaterThan(5);
});

const DIMMER = { t: 'dim' };
const WHEEL = {
  t: 'cw',
  s: [
    [0, '#ffffff'],
    [9, '#0000ff'],
  ],
};
const at = (addr: number, count = 1, place: Partial<Fixture> = {}) =>
  Array.from({ length: count }, (_, i) => ({ id: `${addr} ${i}`, addr, ch: [DIMMER], ...place }));

/** A rig with these fixtures, and what the last two of them show. */
function rigWith(fixtures: readonly object[]) {
  const settings = parseSetup(JSON.stringify({ show: true, fixtures }), { on: true });
  const rig = newRig({ settings, songMap: () => null, cues: () => [], emit: () => {} });
  const lamps = settings.fixtures.slice(-2);
  return { rig, lamps, heads: lamps.map((lamp) => headStates(rig, lamp)[0] ?? newHeadState()) };
}

it.each<[what: string, before: object[], channel?: object, lit?: number]>([
  ['beside lamps beyond what is sent', at(3, 16, { uni: 1 })],
  ['beside lamps that only choose their own programs', at(3, 16, { ch: [{ t: 'x' }] })],
  ['in the place of others', [...at(1, 8), ...at(2, 8)]],
  ['with wheels that are white in place of dark', [], WHEEL],
  ['with such wheels, in short flashes', [], WHEEL, 2],
])('sees two lamps that take turns as they are lit: %s', (_, before, channel = DIMMER, lit = 4) => {
  const own = [1, 2].map((addr) => ({ id: `lamp ${addr}`, addr, ch: [channel] }));
  const { rig, lamps, heads } = rigWith([...before, ...own]);
  const [eyes, frames, seen] = [createEyeCare(), new Uint8Array(UNIVERSE), watchRoom(lamps)];
  for (let step = 0; step < 200; step++) {
    for (const [i, head] of heads.entries()) {
      Object.assign(head, { dim: (step + 8 * i) % 16 < lit ? 1 : 0, b: 1 });
    }
    eyes.spare(rig, step * STEP, false);
    render(rig, frames);
    seen.see(frames, step * STEP);
  }
  expect(tooOften(seen.most())).toEqual([]);
});

it('leaves out a flash that fades while the room waits, so that a drop is in time', () => {
  const { rig, heads } = rigWith([...at(1), ...at(2)]);
  const eyes = createEyeCare();
  // The steps at which each lamp flashes. The fourth flash is one too many; the drop is for both.
  const flashes = [
    [0, 28, 60],
    [14, 40, 60],
  ];
  const wanted = [0, 0];
  for (let step = 0; step <= 60; step++) {
    for (const [i, head] of heads.entries()) {
      wanted[i] = flashes[i]?.includes(step) ? 1 : 0.9 * (wanted[i] ?? 0);
      head.dim = wanted[i] ?? 0;
    }
    eyes.spare(rig, step * STEP, false);
  }
  expect(heads.map(({ dim }) => dim)).toEqual([1, 1]);
});

it('takes a colour that flickers while another rises for a flash of its own', () => {
  const [watch, seen] = [new FlashWatch(), new LampFlashes()];
  let shown = [0, 0];
  // By steps: when red and blue change, and to what.
  const changes = new Map([
    [0, [0, 0.095]],
    [20, [1, 0.3]],
    [21, [1, 0.1]],
    [22, [1, 1]],
    [23, [1, 0]],
    [36, [1, 1]],
    [37, [1, 0]],
    [50, [1, 1]],
  ]);
  let wanted = shown;
  for (let step = 0; step < 60; step++) {
    const now = step * STEP;
    wanted = changes.get(step) ?? wanted;
    if (watch.allows(wanted, now)) shown = wanted;
    else shown = wanted.map((level, i) => Math.min(level, shown[i] ?? 0));
    watch.follow(shown, now);
    seen.see([shown[0] ?? 0, 0, shown[1] ?? 0, 0], now);
  }
  expect(seen.most).toBeLessThanOrEqual(3);
});
