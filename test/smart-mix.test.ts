import { expect, it } from 'vitest';
import type { MixPlan } from '../src/page/facades/dj';
import { launch, playFirstSong } from './launch';

it('mixes by itself once the settings say so, and learns how that was', async () => {
  const { page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  await main.evaluate(() => window.KavoronCrossfade?.set({ mode: 'off' }));
  await playFirstSong(main);
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'Wiedergabe' }).click();
  await main.getByRole('button', { name: 'Smart-Mix' }).click();

  const start = await main.waitForFunction(() => {
    const { plan } = (window.KavoronCrossfade?._state ?? {}) as { plan?: MixPlan | null };
    return plan?.start;
  });
  await main.keyboard.press('Escape');
  const bar = await main.locator('#dtbSeek').boundingBox();
  const [minutes = 0, seconds = 0] = (await main.locator('#dtbTimeTotal').innerText()).split(':').map(Number);
  const wanted = ((await start.jsonValue()) ?? 0) - 7;
  const x = ((bar?.width ?? 0) * wanted) / (minutes * 60 + seconds);
  await main.locator('#dtbSeek').click({ position: { x, y: (bar?.height ?? 0) / 2 } });
  await main.waitForFunction(() => window.KavoronCrossfade?.lastMix?.smart);

  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('button', { name: '👍' }).click();
  const note = main.locator('#mixNote');
  await expect.poll(() => note.textContent(), { timeout: 5000 }).toMatch(/👍 bewertet.*aus 1 Bewertung ·/);
}, 90_000);
