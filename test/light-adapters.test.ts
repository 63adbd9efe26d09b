import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { type Program, startProgram } from '../dev/program';
import { launch } from './launch';

/** Plugs an adapter in, under an id of its own: platforms give a new one each time. */
const plugIn = ({ app }: Pick<Program, 'app'>, id: string) =>
  app.evaluate((_, id) => {
    const adapter = { id, name: 'USB Serial Port', vendorId: 0x0403, productId: 0x6001, calls: [] };
    kavoronStandIn.serialPorts = [adapter];
  }, id);

/** What the page has done with it. */
const calls = ({ app }: Pick<Program, 'app'>) =>
  app.evaluate(() => kavoronStandIn.serialPorts[0]?.calls.map(({ method }) => method));

const connect = async (page: Page, mayChoose: boolean) => {
  await page.waitForFunction(() => window.KavoronLicht);
  return page.evaluate(async (mayChoose) => {
    const lights = window.KavoronLicht;
    await lights?.connect('enttec', null, mayChoose ? async () => '' : null);
    return lights?.status.error;
  }, mayChoose);
};

it('uses only adapters that were chosen once, also after a restart', async () => {
  const first = await launch({ keepProfile: true });
  onTestFinished(first.removeProfile);
  await plugIn(first, 'a');
  const page = await first.page('main');
  expect(await connect(page, false)).toBe('USB-Adapter nicht gefunden – bitte neu verbinden');
  expect(await calls(first)).toEqual([]);
  expect(await connect(page, true)).toBe('');
  await page.evaluate(() => window.KavoronLicht?.disconnect());
  // The frame in between is the dark one.
  expect(await calls(first)).toEqual(['open', 'write', 'close']);
  await first.close();

  const second = await startProgram({ server: first.server.address, profile: first.profile });
  onTestFinished(() => second.close());
  await plugIn(second, 'b');
  expect(await connect(await second.page('main'), false)).toBe('');
  expect(await calls(second)).toEqual(['open']);
});
