import { expect, it } from 'vitest';
import { sendLight } from '../dev/server/routes/lights/light-routes';
import { LAMPS, openLamp } from './lamps';
import { launch, playFirstSong } from './launch';

const ARTNET_PORT = 6454;

it('lights lamps on the network with the music, and leaves none lit', async () => {
  const packets = await openLamp(ARTNET_PORT);
  const dimmer = () => packets.at(-1)?.[18];
  const { page, server } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'Lichtshow' }).click();
  const lightSwitch = main.getByRole('switch', { name: 'Lichtshow einschalten' });
  await lightSwitch.click();
  // The studio comes up.
  await main.locator('#liSteps').waitFor();
  await main.keyboard.press('Escape');
  await main.getByText('Noch keine Geräte').filter({ visible: true }).waitFor();
  await main.evaluate(async (host) => {
    const lights = window.KavoronLicht;
    const lamp = lights?.GEN.find(({ id }) => id === 'gen:par-rgb');
    if (!lights || !lamp) throw new Error('There is no light show');
    lights.addFixture(lamp, 1, 1);
    Object.assign(lights.cfg, { idle: 'off', glow: true });
    await lights.connect('artnet', { host });
    lights.setShow(true);
  }, LAMPS);
  await expect.poll(dimmer).toBe(0);

  await main.keyboard.press('Escape');
  await playFirstSong(main);
  await expect.poll(dimmer).toBeGreaterThan(20);
  await main.locator('#liGlow').waitFor();

  const lena = server.world.account('lena');
  if (lena) sendLight(lena, { type: 'blackout', on: true, ms: 2000 });
  await expect.poll(dimmer).toBe(0);
  await expect.poll(dimmer).toBeGreaterThan(20);

  await main.evaluate(() => window.DesktopBridge?.closeWindow());
  await expect.poll(dimmer).toBe(0);
});
