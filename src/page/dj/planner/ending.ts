/** Where the old song is done: after its last main part, or earlier when songs are to be short. */
import type { PlanOptions, SongStructure } from '../../facades/dj';
import { countQuietBars, levelsFrom } from './bar-window';
import { PHRASE_BARS, roundHalfUp } from './song-structure';

/** What the old song still plays when it is done. */
export interface Ending {
  start: number;
  bars: number;
  kind: SongStructure['outroKind'];
  lead: number;
}

export interface Listening {
  /** The song's length, and where it stands. */
  duration: number;
  now: number;
  shorten: PlanOptions['shorten'];
}

/** Seconds of the main part that are heard at least. */
const SHORTEST = { full: 0, '2min': 120, '1min': 60 };

export function findEnding(song: SongStructure, { duration, now, shorten = 'full' }: Listening): Ending {
  const ending = naturalEnding(song);
  const shortest = SHORTEST[shorten];
  const earliest = Math.max(song.mainStart + shortest, now + 4 * song.bar);
  const early = shortest ? findEarlyEnd(song, earliest, ending.start) : undefined;
  if (early !== undefined) return earlyEnding(song, early);
  // Whatever the analysis says, no song is done before this.
  const soonest = 0.4 * duration;
  const start = ending.start < soonest ? song.snapBar(soonest, 1) : ending.start;
  return { ...ending, start: Math.min(start, song.end) };
}

function naturalEnding(song: SongStructure): Ending {
  const { mainEnd, fadeStart, end, bar } = song;
  const ending = { start: mainEnd, bars: song.outroBars, kind: song.outroKind, lead: song.outroLead };
  if (fadeStart === null) return ending;
  const start = Math.min(mainEnd, song.snapBar(fadeStart, 0));
  return { ...ending, start, bars: Math.max(0, roundHalfUp((end - start) / bar)), kind: 'fade' };
}

/** The end of an earlier main part; of a phrase, where the parts are unknown. */
function findEarlyEnd(song: SongStructure, earliest: number, natural: number): number | undefined {
  const latest = natural - PHRASE_BARS * song.bar;
  const end = song.mainEnds.find((time) => time >= earliest && time < latest);
  if (end !== undefined || song.full || !song.bpm) return end;
  const phrase = song.snapPhrase(earliest, 1);
  return phrase < latest ? phrase : undefined;
}

/** The song goes on after an early end, and may be laid under the next one until its lead returns. */
function earlyEnding(song: SongStructure, start: number): Ending {
  if (!song.full) return { start, bars: 0, kind: 'unknown', lead: 0.5 };
  const bars = countQuietBars(song, start, 16);
  const levels = levelsFrom(song, start, bars || 1);
  const kind = bars < 1 ? 'cold' : (levels?.K ?? 0) >= 0.4 ? 'beat' : 'soft';
  return { start, bars, kind, lead: levels?.L ?? 0.5 };
}
