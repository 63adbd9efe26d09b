/** The music as a song map knows it, beat by beat. */
import { assign } from '../../../../shared/assign';
import { clamp } from '../../../../shared/clamp';
import { sectionAt, valueAt } from '../../../dj/song-map/map-values';
import type { SongMapRecord, SongMapSection } from '../../../facades/dj';
import type { MusicState } from '../../../facades/lights';
import { fadeDrop, startDrop } from '../drops';
import { genreOf } from '../genres';
import type { Heard } from '../hearing-state';
import { newPrograms } from '../programs';
import type { LightRig } from '../rig';
import { approach, fadeKick, wrap } from '../show-math';
import { applyCues } from './light-cues';

/** The level with which a section begins. */
const LEVELS = { intro: 1, break: 0, build: 1, drop: 2, main: 1, outro: 1, '': 1 } as const;

export function followMap(rig: LightRig, map: SongMapRecord, heard: Heard, now: number, dt: number): void {
  const { music, hearing, settings } = rig;
  const beatLength = 60 / map.bpm;
  const position = heard.position - settings.delay / 1000;
  const place = (position - map.off) / beatLength;
  const beat = Math.floor(place);
  const bar = Math.floor(beat / 4);
  const section = sectionAt(map, bar);
  const isNew = beat !== hearing.mapBeat;
  const isOther = hearing.map !== map;
  hearing.map = map;
  assign(music, {
    map: true,
    grid: true,
    bpm: map.bpm,
    beatNo: beat,
    phase: place - beat,
    beat: isNew,
  });
  if (hearing.genreOf !== heard.track) {
    hearing.genreOf = heard.track;
    music.genre = genreOf(map, 0);
  }

  applyCues(rig, position, beatLength, now);
  nameSection(rig, section, bar);
  if (isOther) {
    // A map that comes while the song plays may begin in the middle of a drop: then it is no news.
    if (section && bar > section.s) hearing.sectionBefore = music.sec;
    if (hearing.sectionKey) resumeLevel(rig, now);
  }
  if (isNew) beginBeat(rig, map, section, now);
  if (!hearing.offbeatDone && music.phase >= 0.5 && hasOffbeat(music, valueAt(map, 'o', beat))) {
    hearing.offbeatDone = true;
    hearing.mapKick = Math.max(hearing.mapKick, 0.6);
  }
  hearing.mapKick = fadeKick(hearing.mapKick, dt);
  music.kick = hearing.mapKick;
  music.lead = approach(music.lead, valueAt(map, 'l', beat), 0.05, dt);
  fadeDrop(rig, dt);
  const isBuilding = music.sec === 'build' && section && music.drop <= 0.5;
  music.build = isBuilding ? clamp((place / 4 - section.s) / Math.max(1, section.e - section.s)) : 0;
  const calmness = music.sec === 'break' ? 0.5 : 1;
  const energy = section ? clamp(section.en * calmness + 0.15 * music.lead) : 0.4;
  music.energy = approach(music.energy, energy, 0.25, dt);
}

/** Nothing of a map, nor of the cues on it, holds without it. */
export function leaveMap({ music, hearing }: LightRig): void {
  hearing.map = null;
  assign(hearing.cues, { position: undefined, active: null, mode: '', color: '' });
  assign(music, { map: false, sec: '', raw: false, gap: 0 });
}

const hasOffbeat = ({ sec }: MusicState, bass: number) => bass > 0.6 && (sec === 'drop' || sec === 'main');

/** The map's section, unless the user or somebody elsewhere wants it calm or at full power. */
function nameSection(rig: LightRig, section: SongMapSection | null, bar: number): void {
  const { music, hearing, remote } = rig;
  const { cues } = hearing;
  music.sec = section?.type ?? (bar < 0 ? 'intro' : 'outro');
  music.raw = section?.raw ?? false;
  cues.mode ||= remote.mode;
  if (cues.mode === 'calm') {
    music.sec = 'break';
    music.raw = false;
  } else if (cues.mode || (cues.dropT > 0 && cues.dropKey === hearing.sectionKey)) {
    music.sec = 'drop';
  }
}

function beginBeat(rig: LightRig, map: SongMapRecord, section: SongMapSection | null, now: number): void {
  const { music, hearing, programs } = rig;
  const { cues } = hearing;
  const beat = music.beatNo;
  hearing.mapBeat = beat;
  hearing.offbeatDone = false;
  const kick = valueAt(map, 'k', beat);
  if (kick > 0.35) {
    hearing.mapKick = 1;
    hearing.kickT = now;
    music.kickS = 0.35 + 0.65 * kick;
    music.kickNo += 1;
  }
  const mayPause = music.sec !== 'break' && music.sec !== 'build';
  music.gap = mayPause && map.gaps.includes(beat) ? 1 : 0;

  const key = `${section ? `${section.s}:${section.type}` : '-'}:${cues.mode}`;
  if (cues.dropT > 0 && now - cues.dropT < 0.2) cues.dropKey = key;
  if (key !== hearing.sectionKey) {
    hearing.sectionKey = key;
    beginSection(rig, now);
    return;
  }
  const bars = beat / 4 - (section?.s ?? 0);
  if (!section || bars <= 0 || wrap(bars, 4) !== 0) return;
  // A phrase has eight bars; half of one only brings a variation.
  if (bars % 8 === 0) newPrograms(rig);
  else programs.var += 1;
}

/** After a pause, in which all has become calm, the section goes on as it was. */
function resumeLevel(rig: LightRig, now: number): void {
  const { music } = rig;
  const level = LEVELS[music.sec];
  if (music.level === level) return;
  music.level = level;
  music.levelT = now;
  newPrograms(rig);
}

function beginSection(rig: LightRig, now: number): void {
  const { music, hearing, programs } = rig;
  const before = hearing.sectionBefore;
  hearing.sectionBefore = music.sec;
  music.level = LEVELS[music.sec];
  music.levelT = now;
  programs.var = 0;
  if (music.sec === 'drop' && before !== 'drop' && now - music.lastDropT > 6) startDrop(rig, now);
  newPrograms(rig);
}
