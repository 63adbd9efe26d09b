/** Names the parts of a song: intro, break, build-up, drop, main part and outro. */
import type { SectionType, SongMapSection } from '../../facades/dj';
import { rounded } from '../analysis/measure/numbers';
import type { Bar } from './bars';
import { meanOf } from './beats';
import { findKickParts, type KickPart } from './kick-parts';

interface Section extends KickPart {
  type: SectionType;
  raw: boolean;
  /** Relative to the most intense part with a kick; without a kick it can lie above 1. */
  intensity: number;
}

export function findSections(bars: readonly Bar[]): SongMapSection[] {
  const sections = nameParts(bars);
  nameIntro(sections);
  nameOutro(sections);
  const all = sections.flatMap((section, i) => withBuildUp(section, sections[i + 1], bars));
  return joined(all).map(({ start, end, type, raw, intensity }) => ({
    s: start,
    e: end,
    type,
    raw,
    en: rounded(Math.min(1, intensity), 2),
  }));
}

function nameParts(bars: readonly Bar[]): Section[] {
  const parts = findKickParts(bars).map((part) => {
    const { loudness, hat, lead, kick, clap, tail } = meanOf(bars.slice(part.start, part.end));
    const intensity = 0.35 * loudness + 0.2 * hat + 0.2 * lead + 0.15 * kick + 0.1 * clap;
    return { ...part, intensity, raw: part.hasKick && tail > 0.5 && hat < 0.4 };
  });
  const highest = Math.max(0.01, ...parts.map(({ hasKick, intensity }) => (hasKick ? intensity : 0)));
  return parts.map((part, i) => {
    const intensity = part.intensity / highest;
    const isAfterBreak = parts[i - 1]?.hasKick === false;
    const isDrop = intensity >= (isAfterBreak ? 0.7 : 0.9);
    return { ...part, intensity, type: !part.hasKick ? 'break' : isDrop ? 'drop' : 'main' };
  });
}

/** The song warms up until the first break or drop. */
function nameIntro(sections: readonly Section[]): void {
  for (const section of sections) {
    if (section.type !== 'main') return;
    if (section === sections[0] || section.intensity < 0.8) section.type = 'intro';
  }
}

/** After the last drop the song may lose its strength, until the end. */
function nameOutro(sections: readonly Section[]): void {
  for (const section of sections.toReversed()) {
    if (!section.hasKick || section.type === 'drop' || section.intensity >= 0.75) return;
    section.type = 'outro';
  }
}

/** Splits a break that leads back to the kick where it begins to rise. */
function withBuildUp(section: Section, next: Section | undefined, bars: readonly Bar[]): Section[] {
  if (section.hasKick || !next?.hasKick || section.end - section.start < 4) return [section];
  const rise = findRise(section, bars);
  const parts: Section[] = [
    { ...section, end: rise },
    { ...section, start: rise, type: 'build' },
  ];
  return parts.filter(({ start, end }) => start < end);
}

/** The bar with which the build-up begins; the end when there is none. */
function findRise({ start, end }: Section, bars: readonly Bar[]): number {
  const tension = (from: number, to: number) => {
    const { hat, roll, clap } = meanOf(bars.slice(from, to));
    return hat + roll + clap;
  };
  const length = end - start;
  const calm = tension(start, start + Math.max(4, 4 * Math.floor(length / 16)));
  const earliest = Math.max(start + 4, end - 16);
  let rise = end;
  while (rise - 4 >= earliest && tension(rise - 4, rise) > calm + 0.15) rise -= 4;
  // A short break hardly has the time to rise, but its end is waited for all the same.
  return rise === end && length <= 8 ? end - 4 : rise;
}

/** Makes one section of neighbours that are alike; each drop stays its own. */
function joined(sections: readonly Section[]): Section[] {
  const all: Section[] = [];
  for (const section of sections) {
    const last = all.at(-1);
    const isSame = section.type === last?.type && section.raw === last.raw;
    if (last && isSame && section.type !== 'drop') last.end = section.end;
    else all.push({ ...section });
  }
  return all;
}
