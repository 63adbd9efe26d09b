import { expect, it } from 'vitest';
import { launch, playFirstSong, signIn } from './launch';

it('shows the next user nothing of the former one, even while the server is silent about the sign-out', async () => {
  const { page, server } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' });
  const main = await page('main');
  await playFirstSong(main);
  const song = (await main.locator('#dtbTitle b').textContent()) ?? '';
  await main.locator('.tab-btn[data-view="playlists"]').click();
  await main.locator('#view-playlists').getByText('Abends am Fluss').click();

  server.fault('POST /api/auth/logout', { delay: 60_000 });
  await main.locator('#sidebar').getByTitle('Einstellungen').click();
  await main.getByRole('button', { name: 'Abmelden' }).click();
  await main.locator('#authLoginEmail:focus').waitFor();

  await signIn(main, 'jonas');
  await main.locator('#homePlaylists').getByText('Küchenradio').waitFor();
  await main.locator('#dtbPlayBtn').click();
  const seen = await main.locator('body').innerText();
  for (const trace of ['Lena', 'Abends am Fluss', song]) expect(seen).not.toContain(trace);
});
