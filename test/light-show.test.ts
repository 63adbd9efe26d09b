import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { expect, it, onTestFinished } from 'vitest';
import { sendLight } from '../dev/server/routes/lights/light-routes';
import { launch, playFirstSong } from './launch';

/** Of this PC too, but no other program's lamps listen there, nor those of a test that runs beside this one. */
const LAMPS = `127.${1 + (process.pid >> 16)}.${(process.pid >> 8) & 255}.${process.pid & 255}`;
const ARTNET_PORT = 6454;

/** Answers what the first lamp's dimmer was told last. */
async function openLamps(): Promise<() => number | undefined> {
  let dimmer: number | undefined;
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  socket.on('message', (packet) => {
    dimmer = packet[18];
  });
  socket.bind(ARTNET_PORT, LAMPS);
  onTestFinished(() => void socket.close());
  await once(socket, 'listening');
  return () => dimmer;
}

it('lights lamps on the network with the music, and leaves none lit', async () => {
  const dimmer = await openLamps();
  const { page, server } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'Lichtshow' }).click();
  const lightSwitch = main.getByRole('switch', { name: 'Lichtshow einschalten' });
  await lightSwitch.click();
  await main.getByText('Noch keine Geräte').waitFor();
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
