import { readFile } from 'node:fs/promises';
import { afterAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { clipFile } from '../dev/server/music/files';
import { uploadsIn } from '../dev/server/uploads';
import { launch } from './launch';

const { page, server } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' }, afterAll);
const main = await page('main');
const lena = Client.as(server, 'lena');
const dialog = main.locator('#ucDlg');
// On a busy machine a notice may leave before it has faded in.
const notice = (text: string) =>
  main.locator('.toast.show', { hasText: text }).waitFor({ state: 'attached' });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

const sound = await readFile(await clipFile({ seconds: 2 }));
const longSong = Buffer.concat([sound, Buffer.alloc(30 * sound.length)]);
const songFile = (name: string, buffer = sound) => ({ name, mimeType: 'audio/flac', buffer });
type SongFile = ReturnType<typeof songFile>;

async function choose(...songs: SongFile[]): Promise<void> {
  await main.evaluate(() => window.KavoronUploads?.open());
  await dialog.locator('input[type="file"]').setInputFiles(songs);
}

async function fillAlbum(title: string, ...songs: SongFile[]): Promise<void> {
  await choose(...songs);
  await dialog.getByLabel('Name des Albums').fill(title);
  await dialog.getByLabel('Das sind meine eigenen Songs').check();
}

async function sendAlbum(title: string, ...songs: SongFile[]): Promise<void> {
  await fillAlbum(title, ...songs);
  await button('Album hochladen').click();
}

/** The titles of an album's songs, as everybody finds them. */
async function songsOf(title: string): Promise<string[]> {
  const { items } = await lena.get('/api/albums/mine');
  const { id } = items.find((album: { title: string }) => album.title === title);
  const { album } = await lena.get(`/api/albums/${id}`);
  return album.tracks.map((song: { title: string }) => song.title);
}

const albumTitles = async () =>
  (await lena.get('/api/albums/mine')).items.map((album: { title: string }) => album.title);

const songsCalled = async (title: string) =>
  (await lena.get('/api/uploads/mine')).items.filter((song: { title: string }) => song.title === title);

it('makes an album of songs that are dropped on the home view', async () => {
  await main.evaluate(
    ({ names, bytes }) => {
      const dataTransfer = new DataTransfer();
      const content = Uint8Array.from(atob(bytes), (character) => character.charCodeAt(0));
      for (const name of names) dataTransfer.items.add(new File([content], name));
      const place = document.querySelector('#view-download h1, #view-download h2');
      for (const type of ['dragenter', 'dragover', 'drop']) {
        place?.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
      }
    },
    {
      names: ['10 - Zugabe.flac', '9 - Dachboden.flac', 'Cover.jpg', '1 - Gleis 9.flac'],
      bytes: sound.toString('base64'),
    },
  );
  await dialog.getByText('3 Songs').waitFor();
  await dialog.getByLabel('Name des Albums').fill('Umwege');
  await dialog.getByRole('button', { name: 'Nach unten' }).first().click();
  await button('Album hochladen').click();
  await dialog.getByText('Bitte bestätige, dass es deine eigenen Songs sind').waitFor();
  await dialog.getByLabel('Das sind meine eigenen Songs').check();

  const lift = server.fault('POST /api/uploads', { status: 413, times: 1 });
  await button('Album hochladen').click();
  await dialog.getByText('Dein Album ist online!').waitFor();
  lift();
  await dialog.getByText('Nicht geklappt: Dachboden: Die Datei ist zu groß').waitFor();
  expect(await songsOf('Umwege')).toEqual(['Gleis 9', 'Zugabe']);

  await button('Album ansehen').click();
  await dialog.locator('.row', { hasText: 'Zugabe' }).click();
  await main.locator('#dtbTitle', { hasText: 'Zugabe' }).waitFor();
  await main.keyboard.press('Escape');
});

it('publishes a song once, though the answer is lost', async () => {
  await choose(songFile('Nova_Kid - Funkloch.flac'));
  await dialog.getByLabel('Das ist mein eigener Song').check();
  server.fault('POST /api/uploads', { cut: true, times: 1 });
  await button('Hochladen').click();
  await dialog.getByText('Wird umgewandelt').waitFor();
  // By the time that the user agrees to cancel, it is online.
  await main.keyboard.press('Escape');
  await dialog.getByText('Dein Song ist online!').waitFor();
  await main.getByRole('button', { name: 'OK', exact: true }).click();
  await notice('Was schon hochgeladen ist, erscheint trotzdem');
  expect(await songsCalled('Funkloch')).toMatchObject([{ artist: 'Nova Kid', status: 'public' }]);
});

it('draws the form of a refused song again with what it sends', async () => {
  await choose(songFile('Zu lang.flac'));
  await button('Indie').click();
  await dialog.getByLabel('Das ist mein eigener Song').check();
  server.fault('POST /api/uploads', { status: 413, times: 1 });
  await button('Hochladen').click();
  await dialog.getByText('Die Datei ist zu groß').waitFor();
  await button('Noch einmal').click();
  await dialog.locator('.chip[aria-pressed="true"]', { hasText: 'Indie' }).waitFor();
  expect(await dialog.getByLabel('Das ist mein eigener Song').isChecked()).toBe(false);
  await main.keyboard.press('Escape');
});

it('has room for files with long names', async () => {
  await choose(songFile(`${'Live vom Dachboden '.repeat(8)}.flac`), songFile('Zugabe.flac'));
  const overhang = await dialog
    .locator('.ud-step')
    .evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth);
  expect(overhang).toBe(0);
  await main.keyboard.press('Escape');
});

it('goes on with the songs that a lost connection has kept back', async () => {
  server.fault('POST /api/uploads', { status: 503, times: 1 });
  await sendAlbum('Wege', songFile('1. Hinweg.flac'), songFile('2. Rückweg.flac'));
  await button('Noch einmal').click();
  await dialog.getByText('Wege – 2 Songs').waitFor();
  expect(await songsOf('Wege')).toEqual(['Hinweg', 'Rückweg']);
  await main.keyboard.press('Escape');
});

it('makes an album once, though the answer is lost', async () => {
  server.fault('POST /api/albums', { cut: true, times: 1 });
  await sendAlbum('Funkstille', songFile('1. Rauschen.flac'), songFile('2. Stille.flac'));
  await dialog.getByText('Funkstille – 2 Songs').waitFor();
  expect((await albumTitles()).filter((title: string) => title === 'Funkstille')).toHaveLength(1);
  await main.keyboard.press('Escape');
});

it('asks before it leaves an upload, and says what stays', async () => {
  const lift = server.fault('POST /api/uploads', { uploadRate: sound.length });
  await sendAlbum('Halb', songFile('1. Anfang.flac'), songFile('2. Ende.flac', longSong));
  await dialog.getByText('Song 2/2').waitFor();
  await main.keyboard.press('Escape');
  await main.getByText('Upload abbrechen?').waitFor();
  await main.getByRole('button', { name: 'OK', exact: true }).click();
  await notice('Was schon hochgeladen ist, erscheint trotzdem');
  await dialog.waitFor({ state: 'detached' });
  lift();
  expect(await songsOf('Halb')).toEqual(['Anfang']);
});

it('leaves no empty album behind', async () => {
  const refuse = server.fault('POST /api/uploads', { status: 413 });
  await sendAlbum('Zu groß', songFile('1. Eins.flac'), songFile('2. Zwei.flac'));
  await dialog.getByText('Das hat nicht geklappt').waitFor();
  await main.keyboard.press('Escape');
  await expect.poll(albumTitles).not.toContain('Zu groß');
  refuse();

  const isMade = main.waitForResponse(
    (response) => response.url().endsWith('/api/albums') && response.request().method() === 'POST',
  );
  await fillAlbum('Doch nicht', songFile('1. Eins.flac'), songFile('2. Zwei.flac'));
  // The dialog closes before the server has answered.
  await button('Album hochladen').evaluate((send: HTMLElement) => {
    send.click();
    send.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  });
  await isMade;
  await expect.poll(albumTitles).not.toContain('Doch nicht');

  const hurry = server.fault('POST /api/uploads', { uploadRate: sound.length });
  await sendAlbum('Zu früh', songFile('1. Eins.flac', longSong), songFile('2. Zwei.flac'));
  await expect.poll(albumTitles).toContain('Zu früh');
  await dialog.getByText('Song 1/2').waitFor();
  await main.keyboard.press('Escape');
  await main.getByRole('button', { name: 'OK', exact: true }).click();
  await expect.poll(albumTitles).not.toContain('Zu früh');
  hurry();
});

it('changes an album without losing the song that is still being converted', async () => {
  await sendAlbum('Zahlen', songFile('1. Eins.flac'), songFile('2. Zwei.flac'), songFile('3. Drei.flac'));
  await button('Album ansehen').click();
  const song = [...uploadsIn(server.world).songs.values()].find(({ title }) => title === 'Zwei');
  if (song) song.status = 'processing';
  await button('Bearbeiten').click();
  await dialog.getByLabel('Name des Albums').fill('Zahlen und Zeichen');
  await dialog.locator('label', { hasText: 'Eins' }).getByRole('button', { name: 'Nach unten' }).click();

  server.fault('POST /api/albums/:id/tracks', { status: 507, error: 'Die Platte ist voll', times: 1 });
  await button('Speichern').click();
  await dialog.getByText('Die Platte ist voll').waitFor();
  expect(await main.locator('.toast.show', { hasText: 'Gespeichert' }).count()).toBe(0);
  await button('Speichern').click();
  await notice('Gespeichert');
  expect(await songsOf('Zahlen und Zeichen')).toEqual(['Drei', 'Zwei', 'Eins']);
});
