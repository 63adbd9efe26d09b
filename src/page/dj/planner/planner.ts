/** Publishes `window.KavoronMixPlan`, which plans how a DJ would change from one song to the next. */
import { levelsFrom } from './bar-window';
import { makePlan } from './make-plan';
import { structureOf } from './song-structure';

export function startPlanner(): void {
  window.KavoronMixPlan = { make: makePlan, struct: structureOf, win: levelsFrom };
}
