/** Computes the light show of a whole song at once, as the page would while it plays. */
import type { SongMapRecord } from '../../src/page/facades/dj';
import type { HeadState, LightSettings, MusicState } from '../../src/page/facades/lights';
import { GEN } from '../../src/page/lights/fixtures/general-fixtures';
import { UNIVERSE, UNIVERSES } from '../../src/page/lights/fixtures/patch';
import { autoPlace, fitRoom } from '../../src/page/lights/fixtures/room-placement';
import { analyse } from '../../src/page/lights/light-core/hearing/analyse';
import { OUTSIDE, type SoundLevels } from '../../src/page/lights/light-core/hearing-state';
import { headStates, newRig } from '../../src/page/lights/light-core/rig';
import { createStage } from '../../src/page/lights/light-core/stage/stage';
import { parseSetup } from '../../src/page/lights/light-show/light-settings';

/** Seconds between two pictures. */
export const STEP = 0.025;

export interface Moment {
  /** Of the song, in seconds. */
  time: number;
  music: MusicState;
  programs: string;
  /** Four spots, then two moving heads. */
  heads: HeadState[];
}

/** Four cheap spots and two moving heads in a living room. */
export function smallRig(changes: Partial<LightSettings> = {}): LightSettings {
  const fixtures = ['par-rgb', 'par-rgb', 'par-rgb', 'par-rgb', 'mh-spot', 'mh-spot'].map((name, index) => {
    const { id: pid, k, modes } = GEN.find(({ id }) => id === `gen:${name}`) ?? {};
    return { id: `${name}-${index}`, pid, k, ch: modes?.[0]?.c, addr: 1 + 16 * index };
  });
  const settings = parseSetup(JSON.stringify({ show: true, ...changes, fixtures }), { on: true });
  autoPlace(settings);
  for (const fixture of settings.fixtures) if (fixture.k === 'mh') fitRoom(settings, fixture);
  return settings;
}

/** Without a map the show goes by what it hears, as of a DJ who plays with another program. */
export function wholeShow(map: SongMapRecord | null, levels: readonly SoundLevels[]): Moment[] {
  const settings = smallRig();
  const rig = newRig({ settings, songMap: () => map, cues: () => [], emit: () => {} });
  const stage = createStage(rig, new Uint8Array(UNIVERSES * UNIVERSE));
  const track = map ? map.name : OUTSIDE;
  return levels.map((heard, step) => {
    const position = step * STEP;
    // Any clock will do.
    const now = 1000 + position;
    const facts = analyse(
      rig,
      { track, remote: '', playing: true, position, levels: heard, beatId: null, analysis: null },
      now,
      STEP,
    );
    stage.next(now, STEP, facts);
    const heads = settings.fixtures.flatMap((fixture) => headStates(rig, fixture));
    const { par, mh } = rig.programs;
    return {
      time: position,
      music: { ...rig.music },
      programs: `${par} ${mh}`,
      heads: heads.map((head) => ({ ...head })),
    };
  });
}
