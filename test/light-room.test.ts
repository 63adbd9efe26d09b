import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { launch } from './launch';

/** Opens the studio with one lamp, which stands where the camera looks. */
const openRoom = (main: Page) =>
  main.evaluate(async () => {
    const lights = window.KavoronLicht;
    const profile = lights?.GEN.find(({ id }) => id === 'gen:par-rgb');
    if (!lights || !profile) throw new Error('There is no light show');
    await lights.setEnabled(true);
    const [lamp] = lights.addFixture(profile, 0, 1);
    if (lamp) Object.assign(lamp, { pos: { x: 0, y: 0, z: 0.42 * lights.cfg.room.h } });
    lights.cfg.crowd = false;
    lights.manual.demo = true;
    lights.manual.fx = 'white';
    lights.setShow(true);
    await lights.openStudio();
  });

/** How much brighter the brightest place of the room is than black, from 0 to 255. */
const brightest = (main: Page) =>
  main.evaluate(() => {
    const room = document.querySelector<HTMLCanvasElement>('#li3d');
    const copy = new OffscreenCanvas(200, 150);
    const pen = copy.getContext('2d');
    if (!room || !pen) throw new Error('There is no room');
    pen.drawImage(room, 0, 0, 200, 150);
    return pen.getImageData(0, 0, 200, 150).data.reduce((most, value, index) => {
      return index % 4 === 0 ? Math.max(most, value) : most;
    }, 0);
  });

it('shows the light of the lamps in 3D, and opens the one that is clicked', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  await openRoom(main);
  await expect.poll(() => brightest(main)).toBeGreaterThan(150);
  await main.evaluate(() => Object.assign(window.KavoronLicht?.manual ?? {}, { blackout: true }));
  await expect.poll(() => brightest(main)).toBeLessThan(100);
  await main.locator('#li3d').click();
  await expect.poll(() => main.locator('#liTabs [aria-pressed="true"]').innerText()).toBe('Geräte');
});

it('shows the floor plan where nothing can be drawn in 3D', async () => {
  const { page } = await launch({ as: 'lena', switches: ['--disable-software-rasterizer'] });
  const main = await page('main');
  await openRoom(main);
  await main.getByText('Dieser Computer kann den Raum nicht in 3D zeigen.').first().waitFor();
  await main.locator('#liTop').waitFor();
});
