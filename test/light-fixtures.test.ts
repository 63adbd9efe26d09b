import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { LAMPS } from './lamps';
import { itOnStandIn, type Launched, launch } from './launch';

let program: Launched;
let main: Page;

beforeAll(async () => {
  program = await launch({ as: 'lena' }, afterAll);
  main = await program.page('main');
  await main.waitForFunction(() => window.KavoronLicht);
  await main.evaluate(async () => {
    await window.KavoronLicht?.setEnabled(true);
    await window.KavoronLicht?.openStudio();
  });
});

const button = (name: string | RegExp) => main.getByRole('button', { name }).first();
const openTab = (name: string) => main.locator('#liTabs').getByRole('button', { name }).click();
const channels = () => main.evaluate(() => [...(window.KavoronLicht?.frame.subarray(0, 7) ?? [])]);

it('adds fixtures at free addresses, and tries their channels by hand', async () => {
  await openTab('Geräte');
  await button('Gerät hinzufügen').click();
  await main.getByPlaceholder('Hersteller oder Modell suchen').fill('led-par rgb');
  await button('LED-PAR RGB').click();
  await button('7 Kanäle').click();
  for (const _ of [2, 3]) await button('Mehr').click();
  await main.getByText('DMX-Adressen ein: 1, 8, 15').waitFor();
  await button(/^Hinzufügen$/).click();
  await main.getByText('3 Geräte · 21 von 512 Kanälen belegt').waitFor();

  await button('DMX 1–7').click();
  await main.getByLabel('Kanäle von Hand testen').check();
  await expect.poll(channels).toEqual([0, 0, 0, 0, 0, 0, 0]);
  await main.getByRole('slider', { name: 'Kanal 2' }).fill('200');
  await expect.poll(channels).toEqual([0, 200, 0, 0, 0, 0, 0]);
  // The copy isn't what is being tried.
  await button('Duplizieren').dblclick();
  await main.getByLabel('Kanäle von Hand testen', { exact: false }).waitFor();
  expect(await main.getByLabel('Kanäle von Hand testen').isChecked()).toBe(false);
  expect(await main.getByLabel('DMX-Startadresse').inputValue()).toBe('22');
  expect(await main.evaluate(() => window.KavoronLicht?.manual.test)).toBeNull();

  const name = main.getByLabel('Name', { exact: true });
  await name.fill('');
  await name.pressSequentially('Bar links');
  await openTab('Geräte');
  await button(/Bar links/).waitFor();
});

itOnStandIn('connects an adapter also after the question for its port was left open', async () => {
  await program.app.evaluate(() => {
    const port = { vendorId: 0x1a86, productId: 1, calls: [] };
    kavoronStandIn.serialPorts = [
      { id: 'a', name: 'COM3', ...port },
      { id: 'b', name: 'COM4', ...port },
    ];
  });
  await openTab('Verbindung');
  await button('Enttec').click();
  for (const leave of [() => openTab('Raum'), () => main.keyboard.press('Escape')]) {
    await button('USB-Adapter verbinden').click();
    await button('COM4').waitFor();
    await leave();
    await expect
      .poll(() => main.evaluate(() => window.KavoronLicht?.status.error))
      .toMatch('Kein USB-Adapter');
    await main.evaluate(() => window.KavoronLicht?.openStudio());
    await openTab('Verbindung');
  }
  await button('USB-Adapter verbinden').click();
  await button('COM4').click();
  await main.getByText('● Verbunden').waitFor();
});

it('takes a setup from a file over with its interface, and refuses what is none', async () => {
  const load = async (setup: object) => {
    const chooser = main.waitForEvent('filechooser');
    await button('Einrichtung laden').click();
    const buffer = Buffer.from(JSON.stringify(setup));
    await (await chooser).setFiles({ name: 'licht.json', mimeType: 'application/json', buffer });
  };
  await load({ fixtures: [{ id: 'a', addr: '1' }] });
  await main.getByText('Die Datei passt nicht.').waitFor();
  await button('OK').click();
  const state = () =>
    main.evaluate(() => {
      const { status, cfg } = window.KavoronLicht ?? {};
      return [status?.type, status?.connected, cfg?.fixtures.length];
    });
  expect(await state()).toEqual(['enttec', true, 4]);
  const fixture = { id: 'a', name: 'Neu', addr: 1, ch: [{ t: 'dim' }] };
  await load({ iface: { type: 'artnet', host: LAMPS }, fixtures: [fixture] });
  await expect.poll(state).toEqual(['artnet', true, 1]);

  // Who made the file was asked about other people.
  const mayStrobe = () => main.evaluate(() => window.KavoronLicht?.cfg.strobe);
  const question = main.getByRole('dialog').filter({ hasText: 'Epilepsie' });
  for (const [answer, isAllowed] of [
    ['Abbrechen', false],
    ['OK', true],
  ] as const) {
    await load({ strobe: true, fixtures: [fixture] });
    await question.waitFor();
    expect(await mayStrobe()).toBe(false);
    await question.getByRole('button', { name: answer }).click();
    await expect.poll(mayStrobe).toBe(isAllowed);
  }
});
