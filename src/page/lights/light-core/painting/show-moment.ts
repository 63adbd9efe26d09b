/** What all looks of a tick go by: the music, the colours, and what the user allows. */
import { clamp } from '../../../../shared/clamp';
import { sectionAt } from '../../../dj/song-map/map-values';
import type { SongMapSection } from '../../../facades/dj';
import type { LightColor, LightSettings, MusicState } from '../../../facades/lights';
import { beatLengthOf } from '../drops';
import { styleOfShow } from '../genres';
import { colorOf, isColorText, mixColors, scaled, WHITE } from '../light-colors';
import { activeScene, paletteOf } from '../palettes';
import type { LightRig, TrackFacts } from '../rig';
import { wrap } from '../show-math';

/** Flashes a second that eyes bear without harm, while the user hasn't allowed more. */
export const MOST_FLASHES = 3;

export interface ShowMoment {
  now: number;
  dt: number;
  settings: LightSettings;
  music: MusicState;
  seed: number;
  palette: readonly LightColor[];
  /** Whether somebody has chosen the colour: then it stays as it is. */
  isTinted: boolean;
  /** An effect or the mood of a pause lies over the show. */
  isCovered: boolean;

  playing: boolean;
  beat: number;
  bar: number;
  phase: number;
  /** Beats with their fractions. */
  place: number;
  /** In seconds. */
  beatLength: number;
  /** Falls from 1 to 0 with each beat. */
  decay: number;
  kick: number;
  lead: number;
  build: number;
  energy: number;

  /** How far drops may go, from 0 to 2. */
  dropLevel: number;
  strobes: boolean;
  /** The moment of the drop, when all is white. */
  isDropHit: boolean;
  /** A hard kick at the peak turns white. */
  isHardKick: boolean;
  /** The song map's drop. */
  inDrop: boolean;
  /** The peak of a concert. */
  isHot: boolean;
  /** The first bar of a drop. */
  isFirstBar: boolean;
  isPhraseEnd: boolean;
  /** The breath before a drop. */
  isBeforeDrop: boolean;
  /** The kick pauses, and the light with it. */
  isGap: boolean;
  isClub: boolean;
  /** Light goes out at once, so that kicks stand out. */
  fallsFast: boolean;
  /** How far the new programs have come. */
  parFade: number;
  mhFade: number;
}

/** So many bars before a phrase ends. */
const LAST_BAR = 7;
const DROP_LEVELS: Readonly<Record<string, number>> = { sanft: 0, normal: 1 };

export function momentOf(rig: LightRig, now: number, dt: number, facts: TrackFacts | null): ShowMoment {
  const { settings, music, programs, hearing } = rig;
  const { playing, map, level, phase, beatNo: beat } = music;
  const whilePlaying = (value: number) => (playing ? clamp(value) : 0);
  const bar = Math.floor(beat / 4);
  const section = map ? sectionAt(hearing.map, bar) : null;
  const beatLength = beatLengthOf(music.bpm);
  const place = beat + phase;
  const build = whilePlaying(music.build);
  const kick = playing ? music.kick : 0;
  const inDrop = map && music.sec === 'drop';
  const dropLevel = Math.min(DROP_LEVELS[settings.dropFx] ?? 2, activeScene(rig)?.fx ?? 2);
  const isConcert = playing && dropLevel === 2;
  const isHot = isConcert && (map ? inDrop : level === 2) && build < 0.05;
  const fadeLength = isHot ? 0.06 : clamp(4 * beatLength, 1, 3);
  const fade = (before: string | undefined, program: string, since: number) => {
    const share = before && before !== program ? clamp((now - since) / fadeLength) : 1;
    return share * share * (3 - 2 * share);
  };
  const { palette, isTinted } = colorsOf(rig);
  // Written out: made of parts, it would be slow to read for every lamp.
  return {
    now,
    dt,
    settings,
    music,
    seed: programs.seed,
    palette,
    isTinted,
    isCovered: false,
    playing,
    beat,
    bar,
    phase,
    place,
    beatLength,
    kick,
    build,
    inDrop,
    dropLevel,
    isHot,
    decay: (1 - phase) ** 1.6,
    lead: whilePlaying(music.lead),
    energy: whilePlaying(music.energy),
    strobes: settings.strobe && dropLevel > 0,
    isDropHit: music.drop > 0.55 && settings.dropFlash !== false,
    isHardKick: kick > 0.55 && music.kickS > 0.75 && level === 2 && settings.whiteHit !== false,
    isFirstBar: isConcert && now - music.lastDropT < 4 * beatLength,
    isPhraseEnd:
      level === 2 && (map ? inDrop && endsPhrase(beat, section?.s ?? programs.bar0) : wrap(beat, 32) >= 30),
    isBeforeDrop: isConcert && section !== null && endsBuild(rig, section, place),
    isGap: playing && map && music.gap === 1 && phase < 0.9,
    isClub: styleOfShow(settings, facts) === 'club',
    fallsFast: isHot || (dropLevel === 2 && (build > 0.04 || (playing && level === 1))),
    parFade: fade(programs.prevPar, programs.par, programs.tPar),
    mhFade: fade(programs.prevMh, programs.mh, programs.tMh),
  };
}

const endsPhrase = (beat: number, firstBar: number) =>
  wrap(Math.floor(beat / 4) - firstBar, 8) === LAST_BAR && wrap(beat, 4) >= 2;

/** The last half beat of a build-up that a drop follows. */
function endsBuild({ hearing }: LightRig, { type, e }: SongMapSection, place: number): boolean {
  const left = e * 4 - place;
  return type === 'build' && left > 0 && left <= 0.5 && sectionAt(hearing.map, e)?.type === 'drop';
}

/** The palette, which each variation turns on; or shades of the colour that somebody wants. */
function colorsOf(rig: LightRig): Pick<ShowMoment, 'palette' | 'isTinted'> {
  const { music, remote, hearing, programs } = rig;
  const palette = paletteOf(rig);
  const wanted = remote.col || (music.map ? hearing.cues.color : '');
  const isTinted = wanted !== '';
  if (isColorText(wanted)) {
    const color = colorOf(wanted);
    const shades = [color, scaled(color, 0.55), color, mixColors(color, WHITE, 0.4)];
    return { palette: palette.map((_, i) => shades[i % 4] ?? color), isTinted };
  }
  const turn = music.map ? programs.var % palette.length : 0;
  return { palette: turn > 0 ? [...palette.slice(turn), ...palette.slice(0, turn)] : palette, isTinted };
}

/**
 * How often something happens in a beat: as often as the look wants, or as rarely as eyes need it. Lamps that take turns
 * share it, since each of them lights the room.
 */
export function pulsesOf({ settings, beatLength }: ShowMoment, wanted: number): number {
  let pulses = wanted;
  while (!settings.strobe && pulses / beatLength > MOST_FLASHES) pulses /= 2;
  return pulses;
}
