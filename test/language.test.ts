/*
 * Takes the program from German to Swedish and back, beginning with a translation that fails. A
 * recorder placed in the page before the restart keeps the sidebar's text frame by frame, which
 * shows whether German appeared even for a moment. Later steps add text by script and watch the
 * mini player follow the change.
 */
import { expect, it } from 'vitest';
import { launch } from './launch';
import { noteUntranslated } from './untranslated';

it('restarts in a language that the server translates, and never shows a German word first', async () => {
  const { page, server } = await launch({ as: 'lena' });
  const main = await page('main');
  const openPicker = async () => {
    await main.evaluate(() => window.KavoronSettings?.open('language'));
    return main.locator('.kl-more');
  };

  // Without `times` the fault lasts until `lift` is called, so the second choice of Svenska
  // succeeds only after that.
  const lift = server.fault('GET /api/i18n/dict/:code', { status: 503, html: true });
  await (await openPicker()).selectOption({ label: 'Svenska' });
  await main.getByText('Übersetzung nicht verfügbar – Server erreichbar?').waitFor();
  lift();

  // Every picture that the restarted page draws says what its sidebar reads.
  await main.addInitScript(() => {
    // An init script runs in the documents loaded from now on, before their own scripts, so it has
    // to be added before the restart. While there is no sidebar yet, the frame counts as ''.
    const seen: string[] = [];
    Object.assign(window, { seen });
    const look = () => {
      seen.push(document.getElementById('sidebar')?.textContent ?? '');
      requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
  await (await openPicker()).selectOption('');
  await (await openPicker()).selectOption({ label: 'Svenska' });
  await main.getByText(/Wird übersetzt … \d+ %/).waitFor();
  await main.getByRole('button', { name: 'Favoritlåtar' }).first().waitFor({ timeout: 30_000 });
  const pictures = await main.evaluate(() => (window as unknown as { seen: string[] }).seen.join('\n'));
  // Proves that the recorder ran; the next check would also pass on an empty record.
  expect(pictures).toContain('Favoritlåtar');
  expect(pictures).not.toContain('Lieblingssongs');
  expect(await main.locator('html').getAttribute('lang')).toBe('sv');

  // What scripts add later is translated too, and names stay as they are.
  await main.evaluate(() => {
    const named = Object.assign(document.createElement('b'), {
      className: 'no-i18n',
      textContent: 'Freunde',
    });
    document.getElementById('views')?.append('Freunde', named);
  });
  await expect
    .poll(() => main.locator('#views').evaluate((views) => views.textContent))
    .toContain('VännerFreunde');

  expect(await noteUntranslated(main)).toBeGreaterThan(0);

  // The other windows follow, and go on with what they show.
  await main.evaluate(() => window.DesktopBridge?.enterMiniPlayer());
  const mini = await page('mini');
  await mini.locator('#mpQueueToggleBtn').click();
  await mini.locator('#mpTabHistory').click();
  await openPicker();
  await main.locator('[data-l="de"]').click();
  await main.getByRole('button', { name: 'Lieblingssongs' }).first().waitFor();
  // One selector asks for both at once: the new language and the history tab still chosen.
  await mini.locator('html[lang="de"] #mpTabHistory[aria-pressed="true"]').waitFor();
});
