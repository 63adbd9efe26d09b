import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { launch, signIn } from './launch';

const titles = (page: Page) => page.locator('#playlistTracks .row-title').allTextContents();
const openPlaylists = (page: Page) => page.locator('.tab-btn[data-view="playlists"]').click();

async function answer(page: Page, text: string): Promise<void> {
  await page.locator('#modalInput').fill(text);
  await page.getByRole('button', { name: 'OK', exact: true }).click();
}

test('a playlist is made, filled, opened from the sidebar, copied and deleted', async () => {
  const { server, ...program } = await launch({ server: { accounts: ['lena'] } });
  const playlists = server.world.account('lena')?.music.playlists;
  const page = await program.page('main');
  await signIn(page);
  await openPlaylists(page);
  await page.locator('#newPlaylistName').fill('<b>Neu</b>');
  await page.keyboard.press('Enter');
  await page.locator('#playlistsList').getByText('<b>Neu</b>').waitFor();

  await page.locator('.tab-btn[data-view="library"]').click();
  await page.locator('#libraryRows .row').first().click({ button: 'right' });
  await page.locator('#trackContextMenu').getByText('Zu Playlist hinzufügen').click();
  await page.locator('#modalChoices').getByText('<b>Neu</b>').click();
  await expect.poll(() => playlists?.get('<b>Neu</b>')?.tracks.length).toBe(1);

  // The view that is called up loads its list behind the playlist that opens in it.
  server.fault('GET /api/playlists', { delay: 400 });
  await page.locator('#sidebarPlaylistsToggle').click();
  const entry = page.locator('#sidebarPlaylists').getByText('<b>Neu</b>');
  await entry.click();
  await expect.poll(() => titles(page)).toHaveLength(1);
  await page.waitForTimeout(600);
  expect(await page.locator('#playlistsList').isVisible()).toBe(false);
  const tint = () => page.locator('#playlistHead').evaluate((head) => head.style.getPropertyValue('--tint'));
  await expect.poll(tint).toMatch(/^#/);

  await entry.click({ button: 'right' });
  await page.locator('#playlistContextMenu').getByText('Duplizieren').click();
  await answer(page, 'Kopie');
  await expect.poll(() => playlists?.get('Kopie')?.tracks).toEqual(playlists?.get('<b>Neu</b>')?.tracks);
  await entry.click({ button: 'right' });
  await page.locator('#playlistContextMenu').getByText('Playlist löschen').click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.locator('#playlistsList').getByText('Kopie').waitFor();
  expect(playlists?.has('<b>Neu</b>')).toBe(false);
});

test('in a playlist of 5,000 tracks a row is dragged far beyond what shows, and moved by keys', async () => {
  const { server, ...program } = await launch({ server: { accounts: ['viel'] } });
  const music = server.world.account('viel')?.music;
  const tracks = [...(music?.library.keys() ?? [])].slice(0, 5000);
  music?.playlists.set('Lang', { tracks, isPublic: false });
  const placeOnServer = () => music?.playlists.get('Lang')?.tracks.indexOf(tracks[1] ?? '');
  const page = await program.page('main');
  await signIn(page, 'viel');
  await openPlaylists(page);
  await page.locator('#playlistsList').getByText('Lang').click();

  const row = page.locator('#playlistTracks .row').nth(1);
  await row.hover();
  const handle = await row.locator('.handle').boundingBox();
  const view = await page.locator('#views').boundingBox();
  if (!handle || !view) throw new Error('The row has no handle');
  await page.mouse.move(handle.x + 5, handle.y + 5);
  await page.mouse.down();
  await page.mouse.move(handle.x + 5, view.y + view.height - 5, { steps: 4 });
  const dragged = page.locator('#playlistTracks .dragging');
  await expect.poll(() => page.locator('#views').evaluate((views) => views.scrollTop)).toBeGreaterThan(3000);
  await page.mouse.move(handle.x + 5, view.y + view.height / 2);
  const top = (await dragged.boundingBox())?.y ?? 0;
  await page.mouse.up();

  await expect.poll(placeOnServer).toBeGreaterThan(50);
  const place = placeOnServer() ?? 0;
  const dropped = page.locator('#playlistTracks .row:focus');
  expect(Math.abs(((await dropped.boundingBox())?.y ?? 0) - top)).toBeLessThan(56);
  await page.keyboard.press('Alt+ArrowUp');
  await page.keyboard.press('Alt+ArrowUp');
  await expect.poll(placeOnServer).toBe(place - 2);
  expect(music?.playlists.get('Lang')?.tracks.toSorted()).toEqual(tracks.toSorted());
});
