/** Plans the change to the next song as the user wants it. */
import type { Transitions } from '../../facades/dj';
import { withMap } from './song-map-structure';
import { settings } from './transition-settings';
import { engine } from './transition-state';

export type SmartPlan = ReturnType<Transitions['makePlan']>;

export const makePlan: Transitions['makePlan'] = (old, next, duration, now, oldName, nextName) => {
  const planner = window.KavoronMixPlan;
  if (!planner) throw new Error('Nobody plans transitions');
  const analyzer = window.KavoronMixAnalyzer;
  const [o, inc] = [withMap(old, oldName), withMap(next, nextName)];
  const { style, bridge, mashup, shorten, fx, seconds } = settings;
  const options = { party: style !== 'smooth', bridge, mashup, shorten, fx, seconds, learn: engine.learn };
  const plan = planner.make(o, inc, duration, now, options, analyzer?.match);
  return { ...plan, o, inc, match: analyzer?.match(o, inc) ?? null };
};
