import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { startProgram } from '../dev/program';
import { friendships } from '../dev/server/people/friends';
import { launch, playFirstSong, signIn } from './launch';

it('shows the next user nothing of the former one, even while the server is silent about the sign-out', async () => {
  const { page, server } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' });
  // As her friend he would rightly see her.
  friendships(server.world).length = 0;
  const main = await page('main');
  await playFirstSong(main);
  const song = (await main.locator('#dtbTitle b').textContent()) ?? '';
  await main.locator('.tab-btn[data-view="playlists"]').click();
  await main.locator('#view-playlists').getByText('Abends am Fluss').click();

  server.fault('POST /api/auth/logout', { delay: 60_000 });
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('button', { name: 'Abmelden' }).click();
  await main.locator('#authLoginEmail:focus').waitFor();

  await signIn(main, 'jonas');
  await main.locator('#homePlaylists').getByText('Küchenradio').waitFor();
  await main.locator('.tab-btn[data-view="playlists"]').click();
  await main.locator('#view-playlists').getByText('Küchenradio').waitFor();
  await main.locator('#dtbPlayBtn').click();
  const seen = await main.locator('body').innerText();
  for (const trace of ['Lena', 'Abends am Fluss', song]) expect(seen).not.toContain(trace);
});

it('keeps a like over an outage and a restart without the server, and sends it when that is back', async () => {
  const { server, ...first } = await launch({
    server: { accounts: ['lena'] },
    as: 'lena',
    keepProfile: true,
  });
  onTestFinished(first.removeProfile);
  const likes = () => server.world.account('lena')?.music.playlists.get('Favoriten')?.tracks;
  const heart = (main: Page) => main.locator('#libraryRows [data-click^="toggle-favorite"]').first();
  const openFiles = async (main: Page) => {
    await main.locator('.tab-btn[data-view="library"]').click();
    await main.locator('#libModeFiles').click();
    await main.locator('#libraryRows .row').first().hover();
  };
  const main = await first.page('main');
  await openFiles(main);
  expect(await heart(main).getAttribute('aria-pressed')).toBe('false');
  const before = likes()?.length ?? 0;

  const lift = server.fault('*', { html: true });
  await heart(main).click();
  await main.getByText('Deine Änderungen werden gespeichert').waitFor();
  await first.close();

  const second = await startProgram({ server: server.address, profile: first.profile });
  onTestFinished(second.close);
  const again = await second.page('main');
  await again.locator('#outageMark').waitFor();
  await openFiles(again);
  expect([await heart(again).getAttribute('aria-pressed'), likes()?.length]).toEqual(['true', before]);
  lift();
  await expect.poll(() => likes()?.length).toBe(before + 1);
  await again.locator('#outageMark').waitFor({ state: 'detached' });
});
