/** Finds calm parts, build-ups and drops by ear, with the help of the Smart-DJ's analysis where there is one. */
import { clamp } from '../../../../shared/clamp';
import { beatLengthOf, fadeDrop, startDrop } from '../drops';
import { styleOfShow } from '../genres';
import { newPrograms } from '../programs';
import type { LightRig, TrackFacts } from '../rig';
import { approach } from '../show-math';

/** How long a wish for more or for less must last, in seconds. */
const UP_AFTER = 0.35;
const DOWN_AFTER = 2.2;
/** Levels are shares of a range of decibels: with so much less bass nobody dances. */
const BREAK = 0.2;
/** So many beats before an analysed drop its build-up begins; one that is only heard lasts no longer than the second. */
const BUILD_BEATS = 16;
const LONGEST_BUILD = 48;

/** The moment, and where the track stands, in seconds. */
interface HeardTick {
  now: number;
  dt: number;
  position: number;
  facts: TrackFacts | null;
}

export function followLevels(rig: LightRig, tick: HeardTick): void {
  const { music, hearing } = rig;
  const { now, dt } = tick;
  const bassIsGone = hearing.bass > 0.12 && music.bass < 0.45 * hearing.bass;
  const loudness = music.envF / Math.max(0.2, hearing.peak);

  const isBreak = bassIsGone || music.bass < hearing.fullBass - BREAK;
  const wanted = isBreak ? 0 : levelOf(loudness, music.bass);
  followLevel(rig, allowedLevel(rig, tick, wanted), now);
  if (music.playing) meetAnalysedDrop(rig, tick);
  fadeDrop(rig, dt);

  const energy = music.playing ? clamp(0.7 * loudness + 0.6 * music.bass) : 0;
  music.energy = approach(music.energy, energy, 0.25, dt);
  hearing.high = approach(hearing.high, music.high, 0.4, dt);

  const build = buildUp(rig, tick, bassIsGone);
  music.build = music.drop > 0.5 ? 0 : approach(music.build, build, build > music.build ? 0.2 : 0.02, dt);
}

type Level = 0 | 1 | 2;

/** `loudness` is relative to the loudest of late. */
function levelOf(loudness: number, bass: number): Level {
  if (loudness < 0.5) return 0;
  return loudness > 0.82 && bass > 0.35 ? 2 : 1;
}

function allowedLevel({ music, remote, settings }: LightRig, tick: HeardTick, heard: Level): Level {
  if (!music.playing) return 0;
  let wanted = heard;
  if (remote.mode) wanted = remote.mode === 'calm' ? 0 : 2;
  const { dropStart, outroStart } = tick.facts ?? {};
  if (dropStart && tick.position < dropStart - 0.3 && wanted === 2) wanted = 1;
  if (outroStart && tick.position > outroStart) wanted = 0;
  return styleOfShow(settings, tick.facts) === 'chill' && wanted === 2 ? 1 : wanted;
}

function followLevel(rig: LightRig, wanted: Level, now: number): void {
  const { music } = rig;
  if (wanted === music.level) {
    music.levelT = now;
  } else if (now - music.levelT > (wanted > music.level ? UP_AFTER : DOWN_AFTER)) {
    music.level = wanted;
    music.levelT = now;
    if (wanted === 2 && now - music.lastDropT > 12) startDrop(rig, now);
    newPrograms(rig);
  }
}

function meetAnalysedDrop(rig: LightRig, { now, position, facts }: HeardTick): void {
  const { music, hearing, settings } = rig;
  const { dropStart } = facts ?? {};
  if (!dropStart || hearing.dropDone || position < dropStart || position >= dropStart + 1) return;
  hearing.dropDone = true;
  if (now - music.lastDropT <= 8) return;
  if (styleOfShow(settings, facts) !== 'chill') music.level = 2;
  else if (music.level === 0) music.level = 1;
  music.levelT = now;
  startDrop(rig, now);
  newPrograms(rig);
}

/** How far a build-up has come: towards the analysed drop, or since the bass went and the highs rise. */
function buildUp(rig: LightRig, tick: HeardTick, bassIsGone: boolean): number {
  const { music, hearing } = rig;
  const { now, position, facts } = tick;
  const beat = beatLengthOf(music.bpm);
  followHeardBuild(rig, tick, bassIsGone, beat);
  if (music.drop > 0.5) hearing.buildT = 0;
  if (!music.playing || music.drop > 0.5) return 0;

  const ahead = (facts?.dropStart ?? 0) - position;
  if (!hearing.dropDone && ahead > 0 && ahead < BUILD_BEATS * beat) return 1 - ahead / (BUILD_BEATS * beat);
  const since = now - hearing.buildT;
  return hearing.buildT > 0 && since > 1.5 * beat ? clamp(0.15 + since / (24 * beat), 0, 0.97) : 0;
}

function followHeardBuild(
  { music, hearing }: LightRig,
  { now, dt }: HeardTick,
  bassIsGone: boolean,
  beat: number,
): void {
  const mayBuild = music.playing && bassIsGone && music.level < 2;
  if (hearing.buildT > 0) {
    const holds = mayBuild && music.envF > 0.5 * hearing.loudness;
    hearing.buildLost = holds ? 0 : hearing.buildLost + dt;
    if (hearing.buildLost > 1.5 || now - hearing.buildT > LONGEST_BUILD * beat) hearing.buildT = 0;
  } else if (mayBuild && music.high > 1.08 * hearing.high && music.envF > 0.75 * hearing.loudness) {
    hearing.buildT = now;
    hearing.buildLost = 0;
  }
}
