/**
 * Turns what is heard into what the show goes by: beats, kicks, levels, sections, drops. A song map knows them best,
 * then the Smart-DJ's analysis; without either the ear has to do.
 */
import { assign } from '../../../../shared/assign';
import { clamp } from '../../../../shared/clamp';
import { followTempo } from '../genres';
import { type Heard, OUTSIDE, type SoundLevels } from '../hearing-state';
import type { LightRig, TrackFacts } from '../rig';
import { approach, fadeKick } from '../show-math';
import { demonstrate } from './demo-music';
import { inFeltTempo } from './felt-tempo';
import { followLevels } from './heard-levels';
import { lightMap } from './light-map';
import { followMap, leaveMap } from './mapped-music';

/** Another sound that was quiet for so long has ended, in seconds. */
const SILENCE = 2.5;
const QUIET: SoundLevels = { bass: 0, mid: 0, high: 0, loud: 0, kick: 0 };

/** Writes the rig's `music`, once a tick, and gives what is known of the track. */
export function analyse(rig: LightRig, heard: Heard, now: number, dt: number): TrackFacts | null {
  const { music, hearing, manual } = rig;
  const isOutside = heard.track === OUTSIDE;
  const isPlaying = () => (isOutside ? now - hearing.lastLoud < SILENCE : heard.playing);
  if (manual.demo && !isPlaying()) return demonstrate(rig, now, dt);

  music.playing = isPlaying();
  music.beat = false;
  music.t = now;
  music.remote = heard.remote;
  if (music.track !== heard.track) takeUpTrack(rig, heard);
  if (isOutside && heard.levels && heard.levels.loud > 0.04) {
    hearing.lastLoud = now;
    music.playing = true;
  }

  const hasMap = music.playing && !isOutside && rig.settings.songMap !== false;
  const facts = inFeltTempo(heard.analysis);
  const map = hasMap ? lightMap(rig.songMap(heard.track), facts) : null;
  const levels = heard.levels ?? QUIET;
  // A map knows its kicks. Were they heard as well, each would count twice, and every other one would never come.
  if (!map) hearKick(rig, levels.kick, now);
  followKick(rig, levels.kick, dt);
  smooth(rig, levels, dt);

  const hasGrid = music.playing && facts !== null && (facts.bpm ?? 0) > 40 && (facts.confidence ?? 1) >= 0.3;
  followBeats(rig, heard, hasGrid ? facts : null, now);

  if (map) {
    followMap(rig, map, heard, now, dt);
    return facts ?? { bpm: map.bpm, style: 'edm' };
  }
  leaveMap(rig);
  music.lead = approach(music.lead, music.mid, 0.1, dt);
  if (music.beat && music.bpm > 60 && hearing.genreOf !== heard.track) followTempo(rig);
  followLevels(rig, { now, dt, position: heard.position, facts });
  return facts;
}

function takeUpTrack({ music, hearing }: LightRig, heard: Heard): void {
  music.track = heard.track;
  music.level = 0;
  hearing.mapBeat = undefined;
  hearing.sectionKey = '';
  hearing.dropDone = false;
  hearing.loudness = music.envF;
  assign(hearing.cues, { position: undefined, dropT: 0, dropKey: '' });
  heard.onTrack?.(heard.track);
}

/** Takes a sudden rise of the bass for a kick. */
function hearKick({ music, hearing }: LightRig, level: number, now: number): void {
  const isRise = level > 1.3 * hearing.kickMean + 0.035 && level - music.kickRaw > 0.01;
  if (!isRise || now - hearing.kickT <= 0.17) return;
  music.kick = 1;
  music.kickS = clamp((level - hearing.kickMean) * 3.5, 0.35);
  music.kickNo += 1;
  hearing.kickT = now;
}

function followKick({ music, hearing }: LightRig, level: number, dt: number): void {
  music.kickRaw = level;
  hearing.kickMean = level === 0 ? 0 : approach(hearing.kickMean, level, 0.12, dt);
  music.kick = fadeKick(music.kick, dt);
}

function smooth({ music, hearing }: LightRig, levels: SoundLevels, dt: number): void {
  for (const band of ['bass', 'mid', 'high'] as const) {
    music[band] = approach(music[band], levels[band], 0.02, dt);
  }
  music.envF = approach(music.envF, levels.loud, 0.05, dt);
  hearing.loudness = approach(hearing.loudness, levels.loud, 0.8, dt);
  hearing.bass = approach(hearing.bass, music.bass, 0.65, dt);
  hearing.fullBass = approach(hearing.fullBass, music.bass, music.bass > hearing.fullBass ? 0.65 : 0.99, dt);
  hearing.peak = Math.max(music.envF, hearing.peak - 0.004 * dt, 0.2);
}

/** By the grid of the analysis, by the beats that are heard, or, in a pause, slowly on and on. */
function followBeats(rig: LightRig, heard: Heard, grid: TrackFacts | null, now: number): void {
  const { music } = rig;
  const isHeard = hearBeat(rig, heard, now);
  music.grid = grid !== null;
  if (grid) {
    const { bpm, beatOffset = 0 } = grid;
    music.bpm = bpm || music.bpm;
    const beat = ((heard.position - rig.settings.delay / 1000 - beatOffset) * music.bpm) / 60;
    music.beat = Math.floor(beat) !== music.beatNo;
    music.beatNo = Math.floor(beat);
    music.phase = beat - music.beatNo;
  } else if (music.playing) {
    countBeats(rig, heard, isHeard, now);
  } else {
    music.phase = (now / 2) % 1;
  }
}

/** Whether a beat has just sounded; learns how far apart they are. */
function hearBeat({ music, hearing }: LightRig, heard: Heard, now: number): boolean {
  const id = heard.track === OUTSIDE ? music.kickNo : heard.beatId;
  if (id === null || id === hearing.beatId) return false;
  hearing.beatId = id;
  if (!music.playing) return false;
  const interval = now - hearing.beatT;
  if (interval > 0.25 && interval < 1.5) hearing.interval += (interval - hearing.interval) / 4;
  hearing.beatT = now;
  return true;
}

/** Counts a beat that nobody heard as well, as long as the last one isn't long ago. */
function countBeats({ music, hearing }: LightRig, heard: Heard, isHeard: boolean, now: number): void {
  const { interval } = hearing;
  const pause = now - hearing.beatT;
  const isMissed = !isHeard && pause > 1.6 * interval && pause < 6;
  if (isMissed) hearing.beatT += interval;
  if (isHeard) music.beatPos = heard.position;
  if (isHeard || isMissed) {
    music.beatNo += 1;
    music.beat = true;
  }
  music.bpm = 60 / interval;
  music.phase = clamp((now - hearing.beatT) / interval);
}
