/*
 * Checks the library list at two extremes, 10,000 songs and names that look like markup. The first
 * test counts drawn rows and requested covers at both ends of the list, then follows the keyboard,
 * the queue and the scroll position. The second renames and deletes through the context menu that
 * `chooseInMenu` opens, also while the server refuses.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { launch, signIn } from './launch';

const openLibrary = (page: Page) => page.locator('.tab-btn[data-view="library"]').click();
const rows = (page: Page) => page.locator('#libraryRows .row');

async function chooseInMenu(page: Page, row: number, entry: string): Promise<void> {
  // The index starts at 0 and counts drawn rows, which in a long list are only a part of it.
  await rows(page).nth(row).click({ button: 'right' });
  await page.locator('#trackContextMenu').getByText(entry).click();
}

test('10,000 songs scroll to their end, with rows and covers only near the visible area', async () => {
  const program = await launch({ server: { accounts: ['viel'] } });
  const page = await program.page('main');
  await signIn(page, 'viel');
  // The home view has asked for its own by now.
  await page.waitForTimeout(300);
  // A set counts a cover once however often it is requested. The listener has to be there before
  // the library opens, or the first requests would be missed.
  const covers = new Set<string>();
  page.on('request', (request) => {
    if (request.url().includes('?s=160')) covers.add(request.url());
  });
  await openLibrary(page);
  await page.locator('#libModeFiles').click();
  await rows(page).first().waitFor();
  await page.waitForTimeout(300);
  // The height is shared out among all songs: 56 means that the list is 560,000 pixels high
  // although at most 80 rows are drawn.
  const list = () =>
    page.locator('#libraryRows').evaluate((element) => ({
      height: element.getBoundingClientRect().height / 10_000,
      drawn: element.querySelectorAll('.row').length,
    }));
  expect(await list()).toEqual({ height: 56, drawn: expect.toSatisfy((drawn) => drawn <= 80) });
  expect(covers.size).toBeLessThan(30);

  // The rest of the sidebar and the player lie between, and aren't on the keyboard's way.
  await page.locator('.tab-btn[data-view="library"]').press('Enter');
  const hasKeyboard = () => page.locator('#libraryRows .row:focus').isVisible();
  for (let step = 0; step < 10 && !(await hasKeyboard()); step++) await page.keyboard.press('Tab');
  expect(await hasKeyboard()).toBe(true);
  await page.keyboard.press('End');
  // Stands for whichever row has the focus at the moment of use, not for a fixed element.
  const last = page.locator('#libraryRows .row:focus');
  await expect.poll(() => last.textContent()).toContain('Morgenlied');
  await page.waitForTimeout(300);
  expect(await list()).toEqual({ height: 56, drawn: expect.toSatisfy((drawn) => drawn <= 80) });
  // The count goes on from the top of the list, so a jump that loaded the covers in between would
  // exceed it.
  expect(covers.size).toBeLessThan(60);
  await page.keyboard.press('Enter');
  await expect.poll(() => last.getAttribute('class')).toContain('playing');

  // The queue may be folded.
  await last.click({ button: 'right' });
  await page.locator('#trackContextMenu').getByText('Als Nächstes abspielen').click();
  await page.locator('#toastBanner.show').getByText('Als Nächstes: ').waitFor();

  const place = () => page.locator('#views').evaluate((views) => views.scrollTop);
  const left = await place();
  await page.locator('.tab-btn[data-view="playlists"]').click();
  expect(await place()).toBe(0);
  await openLibrary(page);
  expect(await place()).toBe(left);
  await rows(page).getByText('Morgenlied').last().waitFor();
});

test('names of any kind are plain text in rows of one height, and files are renamed and deleted', async () => {
  const { server, ...program } = await launch({ server: { accounts: ['wild'] } });
  const page = await program.page('main');
  await signIn(page, 'wild');
  await openLibrary(page);
  await expect.poll(() => rows(page).count()).toBe(20);
  const heights = await rows(page).evaluateAll((all) => all.map((row) => row.getBoundingClientRect().height));
  expect(new Set(heights)).toEqual(new Set([56]));
  // Had the name run as a script, the page's title would be 1, which the check of the title below
  // would notice.
  expect(await rows(page).last().locator('.row-title').textContent()).toBe(
    '<script>document.title=1</script>',
  );
  // Unread messages stand before the name.
  expect(await page.title()).toMatch(/^(\(\d+\) )?Kavoron$/);

  await chooseInMenu(page, 1, 'Umbenennen');
  await page.locator('#modalInput').fill('<b>Neu</b> - "Lied"');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  // The part behind ' - ' becomes the title, with its quotation marks kept.
  await expect.poll(() => rows(page).nth(1).locator('.row-title').textContent()).toBe('"Lied"');

  const lift = server.fault('DELETE /api/library/:name', { status: 500, error: 'Platte voll' });
  await chooseInMenu(page, 1, 'Aus Bibliothek löschen');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByText('Platte voll').waitFor();
  // A refused deletion must leave the row in place; it goes only once the fault is lifted.
  expect(await rows(page).count()).toBe(20);
  lift();
  await chooseInMenu(page, 1, 'Aus Bibliothek löschen');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect.poll(() => rows(page).count()).toBe(19);
});
