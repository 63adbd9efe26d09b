import type { Page } from 'playwright-core';
import { bringHelper } from './sound';
import { traceOf } from './tasks';

/** Starts the light show's clock; then tells for how many milliseconds each of its steps works during a time. */
export async function watchLightSteps(page: Page): Promise<(time: number) => Promise<number[]>> {
  await bringHelper(page);
  const timer = await page.evaluate(() => {
    const { setInterval, KavoronLicht: lights } = window;
    if (!lights) throw new Error('There is no light show');
    let timer = 0;
    Object.assign(window, {
      setInterval: (...args: [() => void, number]) => (timer = Number(setInterval(...args))),
    });
    lights.needTick('bench', true);
    Object.assign(window, { setInterval });
    return timer;
  });
  return async (time) => {
    const events = await traceOf(page, () => page.waitForTimeout(time));
    return events
      .filter(({ name, args }) => name === 'TimerFire' && args.data?.timerId === timer)
      .map(({ tdur = 0 }) => tdur / 1000);
  };
}
