/** Ends what a unit test's page still has planned, so that it doesn't run after its document is gone. */
import { afterAll } from 'vitest';

const planned = new Set<NodeJS.Timeout>();

for (const name of ['setTimeout', 'setInterval'] as const) {
  const plan = globalThis[name];
  const planAndRemember = (...args: [work: () => void, delay?: number]) => {
    const timer = plan(...args);
    planned.add(timer);
    return timer;
  };
  Object.assign(globalThis, { [name]: Object.assign(planAndRemember, plan) });
}

afterAll(() => {
  for (const timer of planned) clearTimeout(timer);
});
