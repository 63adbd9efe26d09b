/** What the displays say of the tempos of a mix whose beats lie over each other: "128 → 124 BPM". */
import type { MixEvent } from '../../facades/dj';

export function mixTempos({
  smart,
  beatmatch,
  bpm,
  bpmTo,
}: Pick<MixEvent, 'smart' | 'beatmatch' | 'bpm' | 'bpmTo'>): string {
  if (!smart || !beatmatch || !bpm) return '';
  const [from, to] = [Math.round(bpm), Math.round(bpmTo ?? bpm)];
  return from === to ? `${from} BPM` : `${from} → ${to} BPM`;
}
