import { expect, it } from 'vitest';
import { launch } from './launch';

it('leads from the search to an artist, on to an album, and back by Escape to where the user was', async () => {
  const { page, server } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  const artist = main.locator('#fyArtistPage');
  const album = main.locator('#albumPanel');

  // The name is there before the server has answered.
  const lift = server.fault('GET /api/foryou/artist', { delay: 2000 });
  await main.keyboard.press('Control+K');
  await main.keyboard.type('rote füchse');
  await main.locator('[data-kind="artist"]').first().click();
  await artist.getByRole('heading', { name: 'Rote Füchse', exact: true }).waitFor();
  expect(await artist.locator('#artistLine').textContent()).toBe('Lädt …');
  lift();

  await artist.locator('#artistAlbums .tile', { hasText: 'Rote Füchse live' }).click();
  await album.locator('#albumTracks .row').nth(2).click();
  await album.locator('#albumTracks .row.playing').waitFor();
  expect(await album.locator('#albumTracks .row.playing .row-title').textContent()).toBe('Stadtlied');
  await album.getByRole('button', { name: 'Zu Lieblingssongs' }).nth(2).click();
  await album.locator('#albumTracks .row.playing .liked').waitFor();
  await main.keyboard.press('Escape');
  await album.waitFor({ state: 'hidden' });
  expect(await artist.isVisible()).toBe(true);
  // The same song is marked among the artist's best-known ones.
  expect(await artist.locator('#artistTop .row.playing .row-title').textContent()).toBe('Stadtlied');
  await main.keyboard.press('Escape');
  await artist.waitFor({ state: 'hidden' });

  // The fullscreen player's artist leads there too, and back to it.
  await main.locator('#dtbTitle').click();
  await main.locator('#fsArtist', { hasText: 'Rote Füchse' }).click();
  await artist.locator('#artistTop .row').first().waitFor();
  await main.keyboard.press('Escape');
  await artist.waitFor({ state: 'hidden' });
  expect(await main.locator('#fsArtist').isVisible()).toBe(true);
});
