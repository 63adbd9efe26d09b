/** All that a DJ weighs about two songs before choosing how to change from one to the other. */
import type { MixMatch, PlanOptions, SongStructure } from '../../facades/dj';
import { levelsFrom } from './bar-window';
import { type Ending, findEnding } from './ending';
import { Lesson } from './lesson';
import { roundHalfUp, structureOf, type Track } from './song-structure';
import { hasSureTempo, meetTempos, type TempoMeeting } from './tempo-meeting';

/** Where the new song is entered, and what it plays before its main part. */
interface Opening {
  start: number;
  bars: number;
  kind: SongStructure['introKind'];
}

export interface Pair {
  old: SongStructure;
  next: SongStructure;
  ending: Ending;
  opening: Opening;
  /** Known only of songs whose parts were analysed. */
  endsWithBeat: boolean;
  opensWithBeat: boolean;
  /** The highest lead level over so many bars of the old song's ending. */
  oldLead(bars: number): number;
  /** The same from this time of the new song on, by default from where it is entered. */
  nextLead(bars: number, from?: number): number;
  /** Whether the old song's tempo is known for sure. */
  hasPulse: boolean;
  tempo: TempoMeeting;
  harmonic: boolean;
  clash: boolean;
  isStyleJump: boolean;
  oldEnergy: number;
  nextEnergy: number;
  bucket: string;
  lesson: Lesson;
}

export interface Occasion {
  /** The old song's length, and where it stands. */
  duration: number;
  now: number;
  options: PlanOptions;
  /** How well the songs go together; undefined when nobody knows. */
  fit: Pick<MixMatch, 'key' | 'style'> | null | undefined;
}

export function weigh(oldTrack: Track, nextTrack: Track, { duration, now, options, fit }: Occasion): Pair {
  const { party = true, bridge = true, shorten, learn } = options;
  const keyFit = fit?.key ?? 0.55;
  const clash = keyFit <= 0.2;
  const tempo = meetTempos(oldTrack, nextTrack, party && bridge && !clash);
  const bucket = `${oldTrack.style ?? 'pop'}>${nextTrack.style ?? 'pop'}|${tempo.way}`;

  const old = structureOf(oldTrack, duration);
  const next = structureOf(nextTrack, nextTrack.duration || nextTrack.end || 600);
  const ending = findEnding(old, { duration, now, shorten: party ? shorten : 'full' });
  const opening = findOpening(next, party);
  const highestLead = (song: SongStructure, from: number, bars: number, otherwise: number) =>
    levelsFrom(song, from, bars)?.Lmax ?? (song.full ? otherwise : 0.5);
  return {
    old,
    next,
    ending,
    opening,
    endsWithBeat: hasBeat(ending.kind),
    opensWithBeat: hasBeat(opening.kind),
    oldLead: (bars) => highestLead(old, ending.start, bars, ending.lead),
    nextLead: (bars, from = opening.start) => highestLead(next, from, bars, next.introLead),
    hasPulse: hasSureTempo(oldTrack),
    tempo,
    harmonic: keyFit >= 0.8,
    clash,
    isStyleJump: (fit?.style ?? 1) < 0.5,
    oldEnergy: oldTrack.energy ?? 0.5,
    nextEnergy: nextTrack.energy ?? 0.5,
    bucket,
    lesson: new Lesson(learn, bucket, tempo.way),
  };
}

const hasBeat = (kind: SongStructure['outroKind']): boolean => kind === 'dj' || kind === 'beat';

function findOpening(song: SongStructure, party: boolean): Opening {
  const { cueIn, beatStart, mainStart, introKind, bar } = song;
  const prelude = beatStart - cueIn;
  // At a party nobody waits for the beat while somebody talks; what lasts longer is music.
  const skipsPrelude = party && introKind === 'soft' && prelude > 4 && prelude <= 20.5;
  const start = skipsPrelude ? beatStart : cueIn;
  const bars = Math.max(0, roundHalfUp((mainStart - start) / bar));
  return { start, bars, kind: bars < 1 ? 'cold' : introKind };
}
