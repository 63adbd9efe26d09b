/*
 * Photographs the year review in the running program, slide by slide, against the practice server.
 * The server starts first, because the program needs its address. The arguments are the user, the
 * window size and the year, each with a default.
 */
import { signIn, startProgram } from './program';
import { startPracticeServer } from './server/server';

const server = await startPracticeServer();
const program = await startProgram({ server: server.address, switches: server.switches });
const page = await program.page('main');
page.on('console', (m) => {
  if (['error', 'warning'].includes(m.type())) console.log(m.text().slice(0, 200));
});
await signIn(page, process.argv[2] ?? 'lena');
/**
 * "1280x820" becomes 1280 and 820; the width also goes into the file names, which keeps pictures
 * of different widths apart.
 */
const [w, h] = (process.argv[3] ?? '1280x820').split('x').map(Number) as [number, number];
await page.setViewportSize({ width: w, height: h });
await page.waitForTimeout(1500);
try {
  await page.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await page
    .locator('#settingsPanel')
    .getByRole('tab', { name: /Community/ })
    .click();
  await page.waitForTimeout(500);
  await page.screenshot({ path: `/tmp/la-shots/community-${w}.png` });
  const year = Number(process.argv[4] ?? 2026);
  // Must be in place before the click that opens the review, so that its request already asks for
  // the chosen year.
  await page.route('**/api/wrapped?*', (route) =>
    route.continue({
      url: route
        .request()
        .url()
        .replace(/year=\d+/, `year=${year}`),
    }),
  );
  await page.locator('#yearReviewCard').getByRole('button').click();
  await page.locator('#yearReview .yr-slide.on').waitFor();
  const count = await page.locator('.yr-slide').count();
  console.log('slides', count);
  for (let i = 0; i < count; i++) {
    await page.waitForTimeout(1900);
    await page.locator('.yr-card').screenshot({ path: `/tmp/la-shots/year-${w}-${i + 1}.png` });
    // No key after the last slide, so the window's picture still shows it.
    if (i < count - 1) await page.keyboard.press('ArrowRight');
  }
  await page.screenshot({ path: `/tmp/la-shots/year-${w}-window.png` });
} catch (e) {
  console.log(e);
  await page.screenshot({ path: '/tmp/la-shots/fail.png' });
}
await program.close();
await server.stop();
process.exit(0);
