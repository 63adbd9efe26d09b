/** Pulls the song forward that follows the current one best, out of the few that come next. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import type { MixMatch, SmartOrderMove } from '../../facades/dj';
import { playsElsewhere } from '../../player/playback/what-plays';
import { changeQueue } from '../../player/queue/change-queue';
import { analysisOf } from '../analysis/analysis';
import { trackMatch } from '../analysis/measure/track-match';
import { settings } from './transition-settings';
import { deferred, dropPlan, engine, locked } from './transition-state';
import { busyElsewhere } from './what-follows';

/** How often a song may be pushed back. */
const MOST_DEFERRALS = 2;
/** What a song loses for each place that it comes later, and by how much the best has to win. */
const LOSS_PER_PLACE = 0.06;
const LEAST_GAIN = 0.12;
/** Before a mix, in seconds: the queue rests, so that its plan can stand. */
const REST = 8;

interface Candidate {
  name: TrackName;
  /** From the next place on. */
  distance: number;
  match: MixMatch;
  score: number;
}

/** Tries once for each song, when it and those that follow are analysed. */
export function maybeReorder(): void {
  const { currentTrackName: current, currentQueue: queue, currentIndex, repeatMode } = state;
  if (settings.mode !== 'smart' || !(settings.order > 0)) return;
  if (engine.active || busyElsewhere() || playsElsewhere() || repeatMode === 'one') return;
  if (!current || engine.orderedFor === current || engine.anDoneFor !== current) return;
  if (queue[currentIndex] !== current) return;
  engine.orderedFor = current;

  const next = queue[currentIndex + 1];
  if (next === undefined || isMixNear(current)) return;
  if (locked.has(next) || (deferred.get(next) ?? 0) >= MOST_DEFERRALS) return;
  const candidates = rate(current, queue.slice(currentIndex + 1, currentIndex + 1 + settings.order));
  const [first] = candidates;
  if (first?.distance !== 0) return;
  const best = candidates.reduce((best, one) => (one.score > best.score ? one : best));
  if (best !== first && best.score >= first.score + LEAST_GAIN) pullForward(current, first, best);
}

function isMixNear(current: TrackName): boolean {
  const { plan, planKey } = engine;
  if (!plan || !planKey?.startsWith(`${current}→`)) return false;
  return state.audioEl.currentTime >= (plan.rampStart || plan.start) - REST;
}

function rate(current: TrackName, names: readonly TrackName[]): Candidate[] {
  const playing = analysisOf(current);
  return names.flatMap((name, distance) => {
    const analysis = name === current ? null : analysisOf(name);
    const match = playing && analysis && trackMatch(playing, analysis);
    return match ? { name, distance, match, score: match.score - LOSS_PER_PLACE * distance } : [];
  });
}

function pullForward(current: TrackName, first: Candidate, best: Candidate): void {
  const { currentQueue: queue, currentIndex } = state;
  const place = currentIndex + 1;
  for (const name of queue.slice(place, place + best.distance)) {
    deferred.set(name, (deferred.get(name) ?? 0) + 1);
  }
  const reordered = queue.toSpliced(place + best.distance, 1).toSpliced(place, 0, best.name);
  engine.selfQueue = true;
  // The page shows the new order already, whatever the host says.
  changeQueue(reordered).catch(() => {});
  engine.selfQueue = false;
  dropPlan();

  const move: SmartOrderMove = {
    from: current,
    pulled: best.name,
    skipped: first.name,
    reason: reasonFor(best.match),
    score: best.match.score,
    base: first.match.score,
    at: Date.now(),
  };
  engine.lastOrder = move;
  console.info('[Kavoron] Smart order:', move);
  page.showToast(tf('✦ Smart-DJ: „{0}“ kommt als Nächstes – {1}', stripExt(best.name), move.reason));
  window.dispatchEvent(new CustomEvent('kavoron-smart-order', { detail: { ...move } }));
}

function reasonFor({ tempo, key, style, energy }: MixMatch): string {
  const reasons = [
    tempo >= 0.85 && t('passendes Tempo'),
    key >= 0.85 && t('harmonische Tonart'),
    style === 1 && t('gleicher Stil'),
    energy >= 0.9 && t('passende Energie'),
  ];
  return reasons.filter(Boolean).slice(0, 2).join(' + ') || t('passt besser');
}
