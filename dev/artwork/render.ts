/** Paints the seasonal pictures and the program's icon into `assets/img/`: `node --import tsx dev/artwork/render.ts [name …]`. */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { findChromium } from '../electron/chromium';

const images = process.env['ARTWORK_TO'] ?? join(import.meta.dirname, '../../assets/img');
const wanted = process.argv.slice(2);

const server = await createServer({
  root: join(import.meta.dirname, '../..'),
  publicDir: 'assets',
  configFile: false,
  logLevel: 'warn',
  server: { port: 0, hmr: false },
});
await server.listen();
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const page = await browser.newPage();
  page.on('pageerror', (failure) => console.error(failure));
  await page.goto(new URL('dev/artwork/index.html', server.resolvedUrls?.local[0]).href);
  await page.waitForFunction(() => 'paintPicture' in window);
  const names = await page.evaluate(() => window.pictureNames);
  for (const name of names.filter(
    (name) => wanted.length === 0 || wanted.some((part) => name.includes(part)),
  )) {
    const picture = await page.evaluate((name) => window.paintPicture(name), name);
    await writeFile(join(images, name), Buffer.from(picture, 'base64'));
    console.log(name);
  }
} finally {
  await browser.close();
  await server.close();
}
