/*
 * Runs the program twice on one profile with a pretended USB adapter, to see when it may be used
 * without asking. The adapter's calls are appended to a file in the profile, so they can be read
 * after a program has ended and add up over both runs.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { type Program, startProgram } from '../dev/program';
import { itOnStandIn, launch } from './launch';

/** What the page does with the adapter, in a file that outlives the program. */
const callsFile = ({ profile }: Pick<Program, 'profile'>) => join(profile, 'adapter-calls');
/**
 * A missing file and an empty one both give [], as the '' left by `split` is filtered out.
 */
const calls = async (program: Program) =>
  (await readFile(callsFile(program), 'utf8').catch(() => '')).trim().split('\n').filter(Boolean);

/** Plugs an adapter in, under an id of its own: platforms give a new one each time. */
const plugIn = (program: Program, id: string) =>
  program.app.evaluate(
    (_, [id, file]) => {
      // This runs inside the program, where the test's imports don't exist. Writing synchronously
      // keeps even the last call before the program ends.
      const { appendFileSync } = process.getBuiltinModule('node:fs');
      const answer = (method: string) => appendFileSync(file, `${method}\n`);
      const adapter = { id, name: 'USB Serial Port', vendorId: 0x0403, productId: 0x6001, calls: [], answer };
      kavoronStandIn.serialPorts = [adapter];
    },
    [id, callsFile(program)] as const,
  );

async function connect(page: Page, mayChoose: boolean): Promise<string | undefined> {
  await page.waitForFunction(() => window.KavoronLicht);
  return page.evaluate(async (mayChoose) => {
    const lights = window.KavoronLicht;
    // A function can't be handed to the page, so only the flag goes there and the chooser is made
    // inside.
    await lights?.connect('enttec', null, mayChoose ? async () => '' : null);
    return lights?.status.error;
  }, mayChoose);
}

itOnStandIn(
  'uses only adapters that were chosen once, and leaves their lamps dark when it ends',
  async () => {
    const first = await launch({ keepProfile: true });
    onTestFinished(first.removeProfile);
    await plugIn(first, 'a');
    const page = await first.page('main');
    expect(await connect(page, false)).toBe('USB-Adapter nicht gefunden – bitte neu verbinden');
    expect(await calls(first)).toEqual([]);
    expect(await connect(page, true)).toBe('');
    await page.evaluate(() => window.DesktopBridge?.closeWindow());
    // The frame in between is the dark one.
    const whole = ['open', 'write', 'close'];
    await expect.poll(() => calls(first)).toEqual(whole);
    await first.close();

    const second = await startProgram({ server: first.server.address, profile: first.profile });
    onTestFinished(second.close);
    await plugIn(second, 'b');
    // Connects without a chooser although the id is now 'b', so the earlier choice isn't tied to
    // the id.
    expect(await connect(await second.page('main'), false)).toBe('');
    expect(await calls(second)).toEqual([...whole, 'open']);
    const ended = second.app.waitForEvent('close');
    // The timer lets this call return before the session ends; the wait for 'close' is set up
    // earlier so as not to miss it.
    await second.app.evaluate(() => setTimeout(kavoronStandIn.endSession));
    await ended;
    expect(await calls(second)).toEqual([...whole, ...whole]);
  },
);
