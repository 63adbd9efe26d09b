import { expect, it, onTestFinished } from 'vitest';
import { startOpenRgb } from '../dev/stand-ins/openrgb-server';
import { LAMPS, openLamp } from './lamps';
import { launch, playFirstSong } from './launch';

it('lights the PC and the room with the music, also after standby and when OpenRGB was away', async () => {
  const openRgb = await startOpenRgb([{ name: 'Tastatur', leds: 104 }]);
  onTestFinished(() => openRgb.close());
  const strip = await openLamp(21_324);
  const govee = await openLamp(4003);
  const { app, page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'PC-Beleuchtung' }).click();
  await main.getByRole('switch', { name: 'PC-Beleuchtung einschalten' }).click();
  await main.getByRole('switch', { name: 'OpenRGB' }).click();
  await main.getByRole('textbox', { name: 'Port' }).fill(String(openRgb.port));
  await main.getByRole('button', { name: 'Verbinden' }).click();
  await main.getByText('Verbunden – 1 Geräte').waitFor();
  await main.locator('#rgGvIp').fill(` ${LAMPS} `);
  await main.locator('#rgGvIp').press('Enter');
  await main.locator('#rgWlIp').fill(LAMPS);
  await main.locator('#rgWlN').fill('30');
  await main.locator('#rgWlAdd').click();

  // The preview shows the strip's colours: those of a pause glide slowly.
  const difference = () =>
    main.evaluate(
      (lights) => {
        const canvas = document.querySelector<HTMLCanvasElement>('#rgStrip');
        const pen = canvas?.getContext('2d');
        if (!canvas || !pen) return 255;
        const { width, height } = canvas;
        const seen = Array.from({ length: 30 }, (_, point) =>
          [...pen.getImageData(((point + 0.5) * width) / 30, height / 2, 1, 1).data].slice(0, 3),
        ).flat();
        return Math.max(...seen.map((value, index) => Math.abs(value - (lights[index] ?? 255))));
      },
      [...(strip.at(-1)?.subarray(2) ?? [])],
    );
  await expect.poll(() => Math.max(...(strip.at(-1)?.subarray(2) ?? [0]))).toBeGreaterThan(60);
  await expect.poll(difference).toBeLessThan(20);

  await main.keyboard.press('Escape');
  await playFirstSong(main);
  const colors = () =>
    new Set(openRgb.packets.filter(([id]) => id === 1050).map(([, , payload]) => payload.toString('hex')));
  const quiet = colors().size;
  await expect.poll(() => colors().size).toBeGreaterThan(quiet + 20);

  const switchedOn = () => govee.filter((datagram) => datagram.includes('"turn"')).length;
  const direct = () => openRgb.packets.filter(([id]) => id === 1100).length;
  expect([switchedOn(), direct()]).toEqual([1, 1]);
  await app.evaluate(({ powerMonitor }) => powerMonitor.emit('resume'));
  await expect.poll(() => Math.min(switchedOn(), direct())).toBeGreaterThan(1);

  await openRgb.close();
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByText('Keine Verbindung zu OpenRGB').waitFor();
  const later = await startOpenRgb([{ name: 'Maus', leds: 3 }], openRgb.port);
  onTestFinished(() => later.close());
  await main.getByRole('button', { name: 'Verbinden' }).click();
  await main.getByRole('checkbox', { name: 'Maus' }).waitFor();
});
