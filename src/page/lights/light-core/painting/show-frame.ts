/** The show's next picture, 40 times a second. */
import { assign } from '../../../../shared/assign';
import type { Fixture, HeadState } from '../../../facades/lights';
import { startFog } from '../fog';
import { keepFixed, newPrograms } from '../programs';
import { headStates, type LightRig, type TrackFacts } from '../rig';
import { wrap } from '../show-math';
import { applyFx, IDLE_FX, IDLE_LIGHT } from './effect-pads';
import { lightBeam, moveHeads } from './moving-heads';
import { OTHER_LIGHTS } from './other-lights';
import { momentOf, type ShowMoment } from './show-moment';
import { layOverlays } from './show-overlays';
import { lightWash } from './wash-light';
import { pixelOf } from './wash-looks';

/**
 * Paints the heads of all fixtures. What the user does by hand is not in the picture: it is laid over a copy, so that it
 * also wins over a picture that is frozen or comes late.
 */
export function computeShow(rig: LightRig, now: number, dt: number, facts: TrackFacts | null): void {
  const { settings, remote, manual } = rig;
  if (remote.colUntil > 0 && now > remote.colUntil) assign(remote, { col: '', colUntil: 0 });
  keepFixed(rig, now);
  changeInTime(rig);
  const moment = momentOf(rig, now, dt, facts);
  const mood = !moment.playing && IDLE_FX.has(settings.idle) ? settings.idle : null;
  const effect = manual.fx === 'freeze' ? null : manual.fx;
  moment.isCovered = mood !== null || effect !== null;

  burstFog(rig, moment);
  lightFixtures(rig, moment);
  layOverlays(rig, moment);
  if (mood) applyFx(rig, mood, IDLE_LIGHT, moment);
  if (effect) applyFx(rig, effect, 1, moment);
}

/** A song map changes programs with its sections; other music after so many beats. */
function changeInTime(rig: LightRig): void {
  const { beat, beatNo, playing, map } = rig.music;
  const { change = 32 } = rig.settings;
  if (beat && playing && !map && change > 0 && wrap(beatNo, change) === 0) newPrograms(rig);
}

function burstFog(rig: LightRig, { playing, isDropHit, dropLevel, music, build, now }: ShowMoment): void {
  const { fog, fogGap } = rig.settings;
  if (!fog || !playing || now - rig.fog.last <= (fogGap ?? 45)) return;
  if (isDropHit || (dropLevel === 2 && music.sec === 'build' && build > 0.85)) startFog(rig, now);
}

const IN_ROW: ReadonlySet<Fixture['k']> = new Set(['par', 'bar', 'dimmer', 'other']);

function lightFixtures(rig: LightRig, moment: ShowMoment): void {
  const sorted = rig.settings.fixtures.toSorted((a, b) => a.pos.x - b.pos.x || a.addr - b.addr);
  const row: [fixture: Fixture, head: HeadState][] = sorted
    .filter(({ k }) => IN_ROW.has(k))
    .flatMap((fixture) => headStates(rig, fixture).map((head): [Fixture, HeadState] => [fixture, head]));
  for (const [index, [fixture, head]] of row.entries()) {
    lightWash(rig, fixture, head, pixelOf(index, row.length), moment);
  }

  const moving = sorted.filter(({ k }) => k === 'mh');
  const beams = moving.reduce((sum, fixture) => sum + (fixture.off ? 0 : headStates(rig, fixture).length), 0);
  /** Without a row of lamps the moving heads are one. */
  const areRow = row.length < 2 && beams > 1;
  let next = 0;
  for (const [index, fixture] of moving.entries()) {
    const group = { fixture, heads: headStates(rig, fixture), index, count: moving.length };
    moveHeads(rig, group, moment, (head) => {
      if (!areRow) return lightBeam(rig, head, index, moment);
      lightWash(rig, fixture, head, pixelOf(next, beams), moment);
      if (!fixture.off) next += 1;
    });
  }

  for (const fixture of sorted) {
    const light = OTHER_LIGHTS[fixture.k];
    if (light) for (const head of headStates(rig, fixture)) light(rig, head, moment);
  }
}
