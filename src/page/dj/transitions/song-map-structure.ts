/** Songs that only this device has analysed get their parts from their map, as the server's analyses have them. */
import type { TrackName } from '../../../shared/records';
import type { BeatValue, EndKind, MixAnalysis, SongMapRecord } from '../../facades/dj';
import { songMapOf } from '../song-map/song-map';

/** From this version on, the server's analyses know a song's parts. */
const WITH_PARTS = 6;

const knowsParts = ({ src, v }: MixAnalysis) => src === 'server' && v >= WITH_PARTS;

export function withMap<Analysis extends MixAnalysis | null>(analysis: Analysis, name: TrackName): Analysis {
  if (!analysis || knowsParts(analysis)) return analysis;
  const map = songMapOf(name);
  const parts = map && map.bpm > 40 && map.sections?.length ? partsOf(map, analysis) : undefined;
  return parts ? { ...analysis, ...parts } : analysis;
}

function partsOf(map: SongMapRecord, { cueIn }: MixAnalysis): Partial<MixAnalysis> | undefined {
  const { bpm, off, beats, sections } = map;
  const bar = 240 / bpm;
  const timeOf = (index: number) => off + index * bar;
  const isMain = (index: number) => ['drop', 'main'].includes(sections[index]?.type ?? '');
  const main = sections.filter((_, index) => isMain(index));
  const [first, last] = [main[0], main.at(-1)];
  if (!first || !last) return undefined;

  const mean = (key: BeatValue, from: number, to: number) => {
    const values = (map[key] ?? '').slice(4 * from, Math.min(4 * to, beats));
    return values.length
      ? [...values].reduce((sum, each) => sum + each.charCodeAt(0) / 255, 0) / values.length
      : 0;
  };
  const kindOf = (from: number, to: number): EndKind => {
    if (to <= from) return 'cold';
    if (mean('k', from, to) <= 0.45) return 'soft';
    return mean('l', from, to) < 0.3 ? 'dj' : 'beat';
  };
  const bars = Math.floor(beats / 4);
  const levels = (key: BeatValue) =>
    Array.from({ length: bars }, (_, index) => Math.round(9 * mean(key, index, index + 1)));
  const firstKick = [...map.k].findIndex((each) => each.charCodeAt(0) / 255 > 0.35);
  const beatStart = Math.max(0, off + (Math.max(0, firstKick) * bar) / 4);
  return {
    bpm,
    beatOffset: off,
    src: 'server',
    v: WITH_PARTS,
    cueIn: cueIn ?? Math.max(0, Math.min(beatStart, off)),
    beatStart,
    mainStart: timeOf(first.s),
    phraseAnchor: timeOf(first.s),
    mainEnd: timeOf(last.e),
    mainEnds: sections.filter((_, index) => isMain(index) && !isMain(index + 1)).map(({ e }) => timeOf(e)),
    introBars: first.s,
    outroBars: Math.max(0, bars - last.e),
    introKind: kindOf(0, first.s),
    outroKind: kindOf(last.e, bars),
    introLead: mean('l', 0, first.s),
    outroLead: mean('l', last.e, bars),
    bars: { L: levels('l'), K: levels('k'), t0: off, len: bar },
  };
}
