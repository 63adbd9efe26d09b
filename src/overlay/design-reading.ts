/** Reads a design for drawing. Foreign ones may hold anything, so every value becomes what the defaults have there. */
import { clamp } from '../shared/clamp';
import { DEF, merge } from '../shared/overlay-design';
import type { OverlayDesign } from '../shared/stream-overlay';

function readAs(usual: unknown, value: unknown): unknown {
  if (typeof usual === 'boolean') return Boolean(value);
  if (typeof usual !== 'number') return typeof value === 'string' ? value : '';
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

function readGroup<Group extends object>(usual: Group, given: Group): Group {
  const fields = Object.entries(usual).map(([key, value]) => {
    const found = given[key as keyof Group];
    return [key, typeof value === 'object' ? readGroup(value, found as object) : readAs(value, found)];
  });
  return Object.fromEntries(fields) as Group;
}

/** Twice what the stream studio offers; with much more, drawing would bring the streaming software to a stop. */
const LARGEST_FACTOR = 5;
const factor = (value: number) => clamp(value, 0, LARGEST_FACTOR);

export function readDesign(given: unknown): OverlayDesign {
  const { scale, viz, fx, ...rest } = readGroup(DEF, merge(DEF, given));
  const effects = Object.entries(fx).map(([name, value]) => [
    name,
    typeof value === 'number' ? factor(value) : value,
  ]);
  return {
    ...rest,
    scale: factor(scale),
    viz: { ...viz, height: factor(viz.height) },
    fx: Object.fromEntries(effects) as typeof fx,
  };
}
