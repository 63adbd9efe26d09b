import { afterAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { newUpload, uploadsIn } from '../dev/server/uploads';
import { launch, playFirstSong } from './launch';

const { page, server } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' }, afterAll);
const main = await page('main');
const title = main.locator('#dtbTitle');
const lena = server.world.account('lena') ?? expect.fail('Lena is missing');
const uploads = uploadsIn(server.world);
const songs = [...uploads.songs.values()];

const card = (name: string) => main.locator('.uc-song', { hasText: name });
const current = () => main.locator('.uc-song.playing .row-title').allTextContents();

it('plays songs of the community like any other, and brings the paused track back', async () => {
  await playFirstSong(main);
  const own = (await title.textContent()) ?? '';
  await main.locator('.tab-btn[data-view="download"]').click();
  await main.getByRole('button', { name: 'Beliebt' }).click();
  const names = songs.filter(({ status }) => status === 'public').toSorted((a, b) => b.plays - a.plays);
  const [first, second] = names.map((song) => song.title);
  await card(first ?? '')
    .locator('.cover')
    .first()
    .dblclick();
  await expect.poll(() => title.textContent()).toContain(first);
  await expect.poll(() => main.locator('#dtbTimeCurrent').textContent()).toMatch(/0:0[1-9]/);
  expect(await current()).toEqual([first]);

  await main.locator('#dtbSeek').click();
  await expect.poll(() => main.locator('#dtbTimeCurrent').textContent()).toMatch(/^1:/);
  await main.locator('#dtbPrevBtn').click();
  await expect.poll(() => main.locator('#dtbTimeCurrent').textContent()).toMatch(/^0:0/);
  await main.locator('#dtbNextBtn').click();
  await expect.poll(() => title.textContent()).toContain(second);
  await expect.poll(current).toEqual([second]);

  await main.getByRole('button', { name: 'Radio beenden' }).click();
  await expect.poll(() => title.textContent()).toBe(own);
  await expect.poll(current).toEqual([]);
});

it('keeps what the user likes and saves', async () => {
  const song = songs.find(({ title }) => title === 'Fernlicht') ?? expect.fail('The song is missing');
  await card('Fernlicht').getByRole('button', { name: 'Gefällt mir' }).click();
  await expect.poll(() => song.likedBy.has(lena)).toBe(true);
  await card('Fernlicht').getByRole('button', { name: 'Mehr' }).click();
  await main.getByRole('button', { name: 'In meine Bibliothek' }).click();
  await main.locator('.toast.show', { hasText: 'In deiner Bibliothek gespeichert' }).waitFor();
  expect(lena.music.library.has('Ayla Sommer - Fernlicht.mp3')).toBe(true);
});

it('takes a song out of the album that shows when it is deleted there', async () => {
  const tracks = songs
    .filter(({ owner, status }) => owner === lena && status === 'public')
    .map(({ id }) => id);
  const { id } = await Client.as(server, 'lena').post('/api/albums', { title: 'Leitungen', tracks });
  await main.evaluate((album) => window.KavoronUploads?.openAlbum(album), id);
  const row = main.locator('#ucDlg .row', { hasText: 'Warteschleife' });
  await row.getByRole('button', { name: 'Mehr' }).click();
  await main.locator('#ucMenu').getByRole('button', { name: 'Löschen' }).click();
  await main.getByRole('button', { name: 'OK', exact: true }).click();
  await row.waitFor({ state: 'detached' });
  await main.locator('#ucDlg .row', { hasText: 'Besetztzeichen' }).waitFor();
  await main.keyboard.press('Escape');
});

it('follows how the own songs are converted while somebody watches', async () => {
  const song = newUpload({
    owner: lena,
    title: 'Neue Demo',
    artist: 'Lena',
    genre: '',
    description: '',
    duration: 20,
    size: 2_400_000,
    status: 'processing',
    sound: () => expect.fail('Nobody plays it'),
  });
  uploads.songs.set(song.id, song);
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'Eigene Songs' }).click();
  const row = main.locator('.uo-row', { hasText: 'Neue Demo' });
  await row.getByText('Wird verarbeitet').waitFor();
  expect(await row.getByRole('button', { name: 'Löschen' }).count()).toBe(0);
  song.status = 'public';
  await row.getByText('Online').waitFor();
  await row.getByText('2,3 MB').waitFor();
});

const ownRow = (name: string) => main.locator('.uo-row', { hasText: name });

it('shows a new cover in place of the former one', async () => {
  const buffer = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');
  const row = ownRow('Besetztzeichen');
  for (const width of [1, 2]) {
    buffer.writeUInt16LE(width, 6);
    await row.getByRole('button', { name: 'Bearbeiten' }).click();
    const [chooser] = await Promise.all([
      main.waitForEvent('filechooser'),
      main.locator('#ucDlg .ud-cover').click(),
    ]);
    await chooser.setFiles({ name: 'neu.gif', mimeType: 'image/gif', buffer });
    await main.getByRole('button', { name: 'Speichern' }).click();
    await expect
      .poll(() => row.locator('img').evaluate((picture: HTMLImageElement) => picture.naturalWidth))
      .toBe(width);
  }
});

it('asks about the song whose bin is pressed, though a newer list has come that does not show yet', async () => {
  const first = songs.find((song) => song.title === 'Demo 7') ?? expect.fail('The song is missing');
  uploads.songs.delete(first.id);
  server.fault('GET /api/albums/mine', { delay: 20_000, times: 1 });
  const read = main.waitForResponse(/uploads\/mine/);
  await main.getByRole('tab').first().click();
  await main.getByRole('tab', { name: 'Eigene Songs' }).click();
  await (await read).finished();
  await ownRow('Besetztzeichen').getByRole('button', { name: 'Löschen' }).click();
  await main.getByText('„Besetztzeichen“ löschen?').waitFor();
});
