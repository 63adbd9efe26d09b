/** One picture of the main views in a sample of themes, so that a change of the look can be judged in a minute. */
import type { Page } from 'playwright-core';

const THEMES = ['graphite', 'light', 'dark', 'sunset'];
const SIZE = { width: 1280, height: 820 };

/** `views` are called up one after the other. The page shows nothing else afterwards. */
export async function shootContactSheet(
  page: Page,
  views: readonly ((page: Page) => Promise<void>)[],
  path: string,
): Promise<void> {
  await page.setViewportSize(SIZE);
  const pictures: string[] = [];
  for (const show of views) {
    await show(page);
    // Covers and motion settle.
    await page.waitForTimeout(700);
    for (const theme of THEMES) {
      await page.evaluate((theme) => {
        document.documentElement.dataset['theme'] = theme;
      }, theme);
      await page.waitForTimeout(300);
      const picture = await page.screenshot({ type: 'jpeg', quality: 90 });
      pictures.push(`<img src="data:image/jpeg;base64,${picture.toString('base64')}">`);
    }
  }
  await page.goto('about:blank');
  await page.setViewportSize({ width: 2560, height: 820 });
  await page.setContent(`<style>
      html { scrollbar-width: none }
      body { display: grid; grid-template-columns: repeat(${THEMES.length}, 1fr); gap: 12px; margin: 12px; background: #777777 }
      img { width: 100% }
    </style>${pictures.join('')}`);
  await page.screenshot({ path, fullPage: true });
}
