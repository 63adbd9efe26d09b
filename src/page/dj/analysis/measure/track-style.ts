/** Sorts tracks into coarse styles: by the words in their names, else by their sound. */
import type { TrackName } from '../../../../shared/records';
import { stripExt } from '../../../../shared/track-name';
import type { MixAnalysis, TrackStyle } from '../../../facades/dj';

/** The first that fits counts: "Hardstyle Remix" is hard, "Chill House" is calm. */
const NAMED: readonly (readonly [TrackStyle, RegExp])[] = [
  [
    'hard',
    /hardstyle|hardcore|gabber|rawstyle|uptempo|frenchcore|hard ?techno|schranz|hardtekk|\btekk|terror|speedcore/i,
  ],
  ['chill', /acoustic|akustik|unplugged|piano|lo-?fi|ballad|chill|sleep|ambient|orchestra|klassik/i],
  ['hiphop', /\brap\b|hip ?hop|\btrap\b|\bdrill\b|freestyle|cypher|deutschrap|grime/i],
  [
    'edm',
    /techno|house|\bedm\b|trance|dubstep|\bdnb\b|drum ?(?:and|&|'?n'?) ?bass|eurodance|bass ?boost|sped ?up|nightcore|remix|bootleg|\bvip\b|club mix|extended mix|festival/i,
  ],
];

export function styleOf(analysis: MixAnalysis | null, name: TrackName): TrackStyle {
  const title = stripExt(name);
  const named = NAMED.find(([, words]) => words.test(title));
  if (named) return named[0];
  if (!analysis) return 'pop';
  // The server's analyses may lack any of these.
  const { bpm, confidence = 0, kicks = 0, bass = 0, energy = 0 } = analysis;
  if (!bpm) return energy < 0.3 ? 'chill' : 'pop';
  if (bpm >= 138 && kicks >= 2.1 && bass >= 0.3 && confidence >= 0.5) return 'hard';
  if (kicks >= 2.8 && bass >= 0.35 && confidence >= 0.45) return 'hard';
  if (bpm >= 115 && bpm < 138 && kicks >= 1.5 && bass >= 0.25 && confidence >= 0.55) return 'edm';
  if (energy < 0.32) return 'chill';
  const isHipHopTempo = (bpm >= 80 && bpm <= 108) || (bpm >= 130 && bpm <= 160 && kicks < 1.6);
  return bass >= 0.45 && kicks < 1.9 && isHipHopTempo ? 'hiphop' : 'pop';
}
