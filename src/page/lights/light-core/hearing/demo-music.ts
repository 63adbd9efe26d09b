/** A minute of imagined music, for trying the lights in silence: four calm bars, four of groove, eight at the peak. */
import { assign } from '../../../../shared/assign';
import { clamp } from '../../../../shared/clamp';
import { startDrop } from '../drops';
import { DEMO } from '../hearing-state';
import { newPrograms } from '../programs';
import type { LightRig, TrackFacts } from '../rig';
import { approach, fadeKick } from '../show-math';
import { leaveMap } from './mapped-music';

const BPM = 128;
const BEATS = 64;
const ENERGY = [0.3, 0.6, 0.95] as const;
/** The last two bars of the groove are a build-up. */
const BUILD = { from: 24, to: 32 };

export function demonstrate(rig: LightRig, now: number, dt: number): TrackFacts {
  const { music, hearing } = rig;
  if (music.track !== DEMO) {
    hearing.demoT = now;
    rig.coverColors = null;
    leaveMap(rig);
    assign(music, { track: DEMO, level: 0, beatNo: -1, lead: 0 });
  }
  const place = ((now - hearing.demoT) * BPM) / 60;
  const beat = Math.floor(place);
  const phase = place - beat;
  const inRound = beat % BEATS;
  const level = inRound < 16 ? 0 : inRound < BUILD.to ? 1 : 2;
  const isBuilding = inRound >= BUILD.from && inRound < BUILD.to;
  const build = isBuilding ? (inRound - BUILD.from + phase) / (BUILD.to - BUILD.from) : 0;
  const isNew = beat !== music.beatNo;
  assign(music, {
    playing: true,
    t: now,
    grid: true,
    bpm: BPM,
    beat: isNew,
    beatNo: beat,
    phase,
    build,
  });

  if (isNew && level > 0 && !isBuilding) {
    music.kick = 1;
    music.kickS = level === 2 ? 1 : 0.7;
    music.kickNo += 1;
    hearing.kickT = now;
  }
  music.kick = fadeKick(music.kick, dt);
  music.energy = approach(music.energy, clamp(ENERGY[level] + 0.3 * build), 0.25, dt);
  music.bass = level > 0 && !isBuilding ? 0.35 + 0.55 * (1 - phase) ** 3 : 0.08;
  music.mid = 0.3 + 0.2 * level;
  music.high = 0.2 * level + 0.4 * build;
  music.envF = 0.2 + 0.3 * level;
  hearing.peak = 0.8;

  if (level !== music.level) {
    music.level = level;
    music.levelT = now;
    if (level === 2) startDrop(rig, now);
    newPrograms(rig);
  }
  music.drop = Math.max(0, music.drop - dt / 1.9);
  return { bpm: BPM, style: 'edm' };
}
