/** How well one track follows another. */
import { clamp } from '../../../../shared/clamp';
import type { MixAnalysis, MixMatch } from '../../../facades/dj';
import { rounded } from './numbers';

/** Both tempos must be at least so sure for beats to be laid over each other. */
const SURE_TEMPO = 0.5;
const SURE_KEY = 0.25;

/** Pairs of styles in alphabetical order; others hardly go together. */
const STYLES: Readonly<Record<string, number>> = {
  'edm|hard': 0.7,
  'edm|pop': 0.65,
  'hiphop|pop': 0.6,
  'chill|pop': 0.6,
  'edm|hiphop': 0.45,
  'hard|pop': 0.35,
  'chill|hiphop': 0.4,
  'chill|edm': 0.3,
  'hard|hiphop': 0.3,
  'chill|hard': 0.1,
  'pop|rock': 0.6,
  'latin|pop': 0.6,
  'hiphop|latin': 0.6,
  'edm|latin': 0.5,
  'chill|rock': 0.35,
  'hard|rock': 0.35,
  'edm|rock': 0.35,
  'hiphop|rock': 0.35,
  'chill|latin': 0.3,
  'hard|latin': 0.25,
  'latin|rock': 0.3,
};
const OTHER_STYLES = 0.3;

/** The first tempo in relation to the next one, or to its half or double where that is nearer. */
export function tempoRatio(first: MixAnalysis, next: MixAnalysis): number | null {
  if (!first.bpm || !next.bpm) return null;
  const plain = first.bpm / next.bpm;
  return [plain, 2 * plain, plain / 2].reduce((best, ratio) =>
    Math.abs(ratio - 1) < Math.abs(best - 1) ? ratio : best,
  );
}

/** The hour on the Camelot wheel and its letter; undefined for a key that isn't known or hardly sure. */
function placeOf({ key, keyConf = 0 }: MixAnalysis): { hour: number; letter: string } | undefined {
  const [, hour, letter] = /^(\d+)([AB])$/.exec(key ?? '') ?? [];
  return hour && letter && keyConf >= SURE_KEY ? { hour: Number(hour), letter } : undefined;
}

export function keyMatch(first: MixAnalysis, next: MixAnalysis): number {
  const [from, to] = [placeOf(first), placeOf(next)];
  if (!from || !to) return 0.55;
  const apart = Math.abs(from.hour - to.hour);
  const distance = Math.min(apart, 12 - apart);
  const isSameLetter = from.letter === to.letter;
  if (distance === 0) return isSameLetter ? 1 : 0.85;
  if (distance === 1) return isSameLetter ? 0.85 : 0.5;
  return distance === 2 && isSameLetter ? 0.45 : 0.15;
}

function styleMatch({ style: first }: MixAnalysis, { style: next }: MixAnalysis): number {
  if (!first || !next) return 0.5;
  return first === next ? 1 : (STYLES[[first, next].sort().join('|')] ?? OTHER_STYLES);
}

/** `off` is by how much the ratio of the tempos differs from 1. */
function tempoMatch(off: number): number {
  if (off <= 0.03) return 1;
  if (off <= 0.08) return 0.85;
  if (off <= 0.16) return 0.55;
  return off <= 0.32 ? 0.28 : 0.1;
}

/** A song may be a little more energetic than the one before it. */
function energyMatch(first: MixAnalysis, next: MixAnalysis): number {
  // Differences of decimal fractions are a hair off.
  const rise = rounded((next.energy ?? 0.5) - (first.energy ?? 0.5), 9);
  if (rise >= 0 && rise <= 0.15) return 1;
  return clamp(1 - Math.abs(rise) * (rise < 0 ? 1.8 : 1.4));
}

export function trackMatch(first: MixAnalysis | null, next: MixAnalysis | null): MixMatch | null {
  if (!first || !next) return null;
  const ratio = tempoRatio(first, next);
  const dev = ratio === null ? 1 : rounded(Math.abs(ratio - 1), 9);
  const isSure = ratio !== null && first.confidence >= SURE_TEMPO && next.confidence >= SURE_TEMPO;
  const tempo = isSure ? tempoMatch(dev) : 0.35;
  const key = keyMatch(first, next);
  const energy = energyMatch(first, next);
  const style = styleMatch(first, next);
  const score = rounded(0.38 * tempo + 0.27 * key + 0.17 * energy + 0.18 * style, 3);
  return { score, tempo, key, energy, style, ratio, dev };
}
