/** Watches how far the song is, and begins its transition in time. */
import { state } from '../../core/page';
import { analysisOf } from '../analysis/analysis';
import { planMix } from './plan-mix';
import { PREPARATION, plainLength, startTransition } from './running-transition';
import { maybeReorder } from './smart-order';
import { leaveRamp, startRamp } from './tempo-change';
import { settings } from './transition-settings';
import { dropPlan, engine } from './transition-state';
import { busyElsewhere, repeatsBars, songToMix } from './what-follows';

/** In seconds. */
const SHORTEST_SONG = 25;
/** Of the song that have to be left for a planned mix, and for a plain one. */
const LEAST_LEFT = { planned: 2, plain: 0.6 };

/** Runs several times a second. */
export function watchSong(): void {
  const { audioEl, currentTrackName: name } = state;
  const { currentTime: now, duration } = audioEl;
  if (settings.mode === 'off' || engine.active || engine.ghost || audioEl.paused || busyElsewhere()) return;
  if (!Number.isFinite(duration) || duration < SHORTEST_SONG || !name || name === engine.trackFor) return;
  // The mix is planned anew from where the song goes on.
  if (repeatsBars()) {
    dropPlan();
    return;
  }
  maybeReorder();
  const next = songToMix();
  if (next === undefined) {
    leaveRamp();
    return;
  }

  const plan = settings.mode === 'smart' ? planFor(name, next, duration, now) : null;
  if (!plan) {
    const length = plainLength();
    const left = duration - now;
    const isTime = left <= length + PREPARATION && left > LEAST_LEFT.plain;
    if (duration >= 3 * length + 5 && isTime) void startTransition(null);
    return;
  }
  const ready = plan.start - PREPARATION;
  if (plan.kind === 'bridge' && engine.rampFor !== name && now >= plan.rampStart && now < ready) {
    startRamp(plan, ready);
  }
  if (now < ready) return;
  // The user has jumped past the mix.
  if (now > plan.start + plan.L / 2) engine.trackFor = name;
  else if (duration - now > LEAST_LEFT.planned) void startTransition(plan);
}

/** Null until both songs are analysed. */
function planFor(name: string, next: string, duration: number, now: number) {
  const key = `${name}→${next}`;
  if (engine.planKey === key) return engine.plan;
  leaveRamp();
  const [old, following] = [analysisOf(name), analysisOf(next)];
  const isKnown = old && following;
  engine.plan = isKnown ? planMix(old, following, duration, now, name, next) : null;
  engine.planKey = isKnown ? key : null;
  return engine.plan;
}
