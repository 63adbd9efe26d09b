import { expect, it } from 'vitest';
import { connections } from '../dev/server/outside/sign-in';
import { launch } from './launch';

it('takes over the likes of a Spotify account, and a long list that is pasted', {
  timeout: 120_000,
}, async () => {
  const { app, page, server } = await launch({ as: 'lena', server: { accounts: ['lena'] } });
  const main = await page('main');
  const lena = server.world.account('lena');
  if (!lena) throw new Error('There is no Lena');

  // The sign-in goes on in the browser; the program notices by itself.
  await app.evaluate(({ shell }) => {
    shell.openExternal = async () => {};
  });
  await main.locator('.tab-btn[data-view="library"]').click();
  await main.locator('#libImport').click();
  await main.locator('#imSpotify').getByRole('button', { name: 'Anmelden' }).click();
  await main.getByText('Warte auf Spotify …').waitFor();
  connections(lena).add('spotify');
  await main.locator('[data-click="liked"]').click();
  await main.getByText('/ 1.500 –').waitFor();
  // Whoever closes the dialog meanwhile finds the songs in the settings.
  await main.keyboard.press('Escape');
  await main.locator('#sidebar').getByTitle('Einstellungen').click();
  await main.getByRole('button', { name: 'Jetzt übernehmen' }).click();
  await main.getByText(/Songs sind jetzt in deinen Lieblingssongs/).waitFor();
  await main.getByRole('button', { name: 'Lieblingssongs öffnen' }).click();
  await main.locator('#libModeLikes', { hasText: /\(1\.5\d\d\)/ }).waitFor();

  const lines = Array.from({ length: 50_000 }, (_, index) => `Band ${index} - Lied ${index}`);
  await main.evaluate((text) => {
    const data = new DataTransfer();
    data.setData('text/plain', text);
    window.KavoronImport?.open();
    const paste = new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true });
    document.getElementById('imList')?.dispatchEvent(paste);
  }, lines.join('\n'));
  await main.getByText('50.000 Zeilen').waitFor();
  await main.locator('#imName').fill('Alles');
  await main.getByRole('button', { name: 'Jetzt übernehmen' }).click();
  await main.getByRole('button', { name: 'Playlist öffnen' }).click();
  await main.locator('#playlistDetail').getByText('Band 0').waitFor();
  expect(lena.music.playlists.get('Alles')?.tracks).toHaveLength(2000);
});
