/** Plans the change to the next song as the user wants it. */
import type { Transitions } from '../../facades/dj';
import { trackMatch } from '../analysis/measure/track-match';
import { makePlan } from '../planner/make-plan';
import { withMap } from './song-map-structure';
import { settings } from './transition-settings';
import { engine } from './transition-state';

export type SmartPlan = ReturnType<Transitions['makePlan']>;

export const planMix: Transitions['makePlan'] = (old, next, duration, now, oldName, nextName) => {
  const [o, inc] = [withMap(old, oldName), withMap(next, nextName)];
  const { style, bridge, mashup, shorten, fx, seconds } = settings;
  const options = { party: style !== 'smooth', bridge, mashup, shorten, fx, seconds, learn: engine.learn };
  const plan = makePlan(o, inc, duration, now, options, trackMatch);
  return { ...plan, o, inc, match: trackMatch(o, inc) };
};
