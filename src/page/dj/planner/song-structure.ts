/** Where a song's parts lie: as they were analysed, or else as well as they can be estimated. */
import type { MixAnalysis, SongStructure } from '../../facades/dj';

/** An analysis of which anything may be missing. */
export type Track = Partial<MixAnalysis>;
type Snap = SongStructure['snapBar'];

export const PHRASE_BARS = 8;

/** Halves go up, below 0 as well: every platform has to make the same plan. */
export const roundHalfUp = (value: number): number => Math.floor(value + 0.5);

/**
 * Moves a time to a line of the grid: down for a negative direction, up for a positive one, to the
 * nearest for 0. With lines every 2 seconds from 0.5 on, 3 becomes 2.5, or 4.5 upwards.
 */
const onGrid =
  (origin: number, step: number): Snap =>
  (time, direction) => {
    const round = direction < 0 ? Math.floor : direction > 0 ? Math.ceil : roundHalfUp;
    return origin + step * round((time - origin) / step);
  };
const anywhere: Snap = (time) => time;

export function structureOf(track: Track, duration: number): SongStructure {
  const bpm = track.bpm ?? 0;
  // Four beats; without a tempo 2 seconds stand in, so that lengths can still be divided by a bar.
  const bar = bpm ? 240 / bpm : 2;
  const snapBar = bpm ? onGrid(track.beatOffset ?? 0, bar) : anywhere;
  const lastSound = Math.max(0, track.end ?? 0);
  // The earlier of the two; if one is missing or 0, the other counts alone.
  const end = Math.min(lastSound || duration, duration || lastSound);
  const introStart = track.introStart ?? 0;
  // The 0.05 seconds let an intro that starts just after a bar line keep that line: with one at
  // 2.5, a start at 2.54 doesn't wait for the next bar.
  const cueIn = Math.max(0, track.cueIn ?? (bpm ? snapBar(introStart - 0.05, 1) : introStart));

  const full = isFull(track) ? track : null;
  const { mainStart, mainEnd } = full
    ? clampMain(full, cueIn, end)
    : estimateMain(track, { cueIn, end, snapBar });
  const barsFrom = (from: number, to: number) => (bpm ? Math.max(0, roundHalfUp((to - from) / bar)) : 0);
  const introBars = full?.introBars ?? barsFrom(cueIn, mainStart);
  const outroBars = full?.outroBars ?? barsFrom(mainEnd, end);
  const anchor = track.phraseAnchor ?? mainStart;
  const fadeStart = full?.fadeStart ?? 0;
  // A missing fade is 0 and never passes this, as the main part can't start before 0.
  const fades = fadeStart > mainStart;
  return {
    bpm,
    bar,
    end,
    cueIn,
    mainStart,
    mainEnd,
    drop: mainStart,
    cueOut: mainEnd,
    anchor,
    introBars,
    outroBars,
    introKind: full?.introKind ?? (introBars < 1 ? 'cold' : 'unknown'),
    outroKind: fades ? 'fade' : (full?.outroKind ?? (outroBars < 1 ? 'cold' : 'unknown')),
    introLead: full?.introLead ?? 0.5,
    outroLead: full?.outroLead ?? 0.5,
    fadeStart: fades ? fadeStart : null,
    beatStart: Math.max(cueIn, full?.beatStart ?? cueIn),
    mainEnds: full?.mainEnds ?? [],
    bars: full?.bars?.L.length ? full.bars : null,
    full: full !== null,
    snapBar,
    snapPhrase: bpm ? onGrid(anchor, PHRASE_BARS * bar) : anywhere,
  };
}

type MainPart = Pick<SongStructure, 'mainStart' | 'mainEnd'>;

/** Whether the parts were analysed; this device's own analyses only tell where a song gets loud and quiet. */
const isFull = (track: Track): track is Track & MainPart =>
  track.src === 'server' && (track.v ?? 0) >= 6 && track.mainStart != null && track.mainEnd != null;

/**
 * Keeps the main part from starting before the cue or lasting beyond the end.
 */
function clampMain(track: MainPart, cueIn: number, end: number): MainPart {
  const mainStart = Math.max(cueIn, track.mainStart);
  return { mainStart, mainEnd: Math.min(end, Math.max(mainStart, track.mainEnd)) };
}

function estimateMain(
  { dropStart, outroStart }: Track,
  { cueIn, end, snapBar }: Pick<SongStructure, 'cueIn' | 'end' | 'snapBar'>,
): MainPart {
  // A drop this close to the cue, or as late as 120 seconds, is not believed; the main part then
  // begins at the cue.
  const hasDrop = dropStart != null && dropStart > cueIn + 2 && dropStart < 120;
  const mainStart = hasDrop ? snapBar(dropStart, 0) : cueIn;
  const outro = outroStart != null && outroStart > 0 ? Math.min(outroStart, end) : end;
  const mainEnd = Math.min(end, snapBar(outro, 1));
  // Snapping upwards may pass the end, hence the limit above. An outro that would come before the
  // main part is dropped, and the main part lasts to the end.
  return { mainStart, mainEnd: mainEnd < mainStart ? end : mainEnd };
}
