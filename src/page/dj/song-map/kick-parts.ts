/** Cuts a song where the kick sets in or ends, and where the sound changes under a long kick. */
import type { Bar } from './bars';
import { meanOf } from './beats';

/** From the first bar to the one after the last. */
export interface KickPart {
  start: number;
  end: number;
  hasKick: boolean;
}

/** Most music changes every four bars. */
const PHRASE = 4;

export function findKickParts(bars: readonly Bar[]): KickPart[] {
  const runs = joined(bars.map(({ hasKick }, bar) => ({ start: bar, end: bar + 1, hasKick })));
  return withoutShort(onPhrases(runs)).flatMap((part) => (part.hasKick ? cutAtChanges(part, bars) : [part]));
}

/** Makes one part of neighbours that are alike. */
function joined(parts: readonly KickPart[]): KickPart[] {
  const all: KickPart[] = [];
  for (const part of parts) {
    const last = all.at(-1);
    if (last?.hasKick === part.hasKick) last.end = part.end;
    else all.push({ ...part });
  }
  return all;
}

/** Moves each border by a bar where that makes it the border of a phrase. */
function onPhrases(parts: readonly KickPart[]): KickPart[] {
  const starts = parts.map(({ start }) => {
    const phrase = PHRASE * Math.round(start / PHRASE);
    return Math.abs(phrase - start) <= 1 ? phrase : start;
  });
  return parts
    .map((part, i) => ({ ...part, start: starts[i] ?? part.start, end: starts[i + 1] ?? part.end }))
    .filter(({ start, end }) => start < end);
}

/** Gives each part of a single bar to the one before it, or to the next when it is the first. */
function withoutShort(parts: KickPart[]): KickPart[] {
  const index = parts.findIndex(({ start, end }) => end - start < 2);
  const short = parts[index];
  const heir = parts[index === 0 ? 1 : index - 1];
  if (!short || !heir) return parts;
  heir.start = Math.min(heir.start, short.start);
  heir.end = Math.max(heir.end, short.end);
  return withoutShort(joined(parts.filter((part) => part !== short)));
}

/** Tests every phrase of the part. */
function cutAtChanges({ start, end, hasKick }: KickPart, bars: readonly Bar[]): KickPart[] {
  const changes: number[] = [];
  for (let bar = start + PHRASE; bar <= end - PHRASE; bar += PHRASE) {
    const width = Math.min(2 * PHRASE, bar - start, end - bar);
    changes.push(differenceOf(bars.slice(bar - width, bar), bars.slice(bar, bar + width)));
  }
  const cuts = changes.flatMap((change, i) => {
    const isPeak = change >= (changes[i - 1] ?? 0) && change >= (changes[i + 1] ?? 0);
    return isPeak && change > 0.22 ? [start + PHRASE * (i + 1)] : [];
  });
  return [start, ...cuts].map((cut, i) => ({ start: cut, end: cuts[i] ?? end, hasKick }));
}

/** How differently two stretches sound. */
function differenceOf(before: readonly Bar[], after: readonly Bar[]): number {
  const a = meanOf(before);
  const b = meanOf(after);
  return Math.hypot(
    a.lead - b.lead,
    a.hat - b.hat,
    a.loudness - b.loudness,
    a.tail - b.tail,
    a.clap - b.clap,
    a.offbeat - b.offbeat,
    a.kick - b.kick,
  );
}
