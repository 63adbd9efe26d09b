import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { streamSongs } from '../dev/server/streams';
import { launch, signIn } from './launch';

const found = streamSongs.filter(({ id }) => id.startsWith('clip-'));

async function openProgram() {
  const { server, ...program } = await launch({ server: { accounts: ['leer'] } });
  const page = await program.page('main');
  await signIn(page, 'leer');
  return { page, server };
}

/** The sidebar's field holds the text of everything that once started a download; people don't see it any more. */
async function playText(page: Page, text: string): Promise<void> {
  const field = page.locator('#sidebarQuery');
  await field.evaluate((input, value) => Object.assign(input, { value }), text);
  await field.dispatchEvent('keydown', { key: 'Enter' });
}

const current = (page: Page) => page.locator('.qrow.current');

/** Keeps the analyser of the player's chain, which is made when the first song starts. */
const keepAnalyser = (page: Page) =>
  page.evaluate(() => {
    window.AnalyserNode = class extends AnalyserNode {
      constructor(context: BaseAudioContext, options?: AnalyserOptions) {
        super(context, options);
        Object.assign(window, { analyser: this });
      }
    };
  });

const loudness = (page: Page) =>
  page.evaluate(() => {
    const analyser: unknown = Reflect.get(window, 'analyser');
    if (!(analyser instanceof AnalyserNode)) return 0;
    const samples = new Float32Array(analyser.fftSize);
    analyser.getFloatTimeDomainData(samples);
    return Math.max(...samples);
  });

it('streams what was typed, with similar songs behind it, and likes it', async () => {
  const { page, server } = await openProgram();
  await keepAnalyser(page);
  const { artist = '', title = '' } = found[7] ?? {};
  await playText(page, `${artist} - ${title}`);
  await expect.poll(() => loudness(page)).toBeGreaterThan(0.05);
  await expect.poll(() => page.locator('.qrow').count()).toBe(9);
  expect(await page.locator('#dtbTitle').textContent()).toBe(`${artist} - ${title}`);

  await page.locator('#dtbLike').click();
  const likes = () => server.world.account('leer')?.music.playlists.get('Favoriten')?.tracks;
  await expect.poll(likes).toEqual([`${artist} - ${title}.ytstream~`]);
});

it('has songs for others, and finds them, when all of them are streams', async () => {
  const { page } = await openProgram();
  const { artist = '', title = '' } = found[7] ?? {};
  await page.evaluate((name) => window.KavoronSofort?.like(name), `${artist} - ${title}.ytstream~`);
  await page.keyboard.press('Control+K');
  await page.locator('#ksInput').fill(title);
  await page.locator('[data-kind="lib"]', { hasText: title }).waitFor();
  await page.keyboard.press('Escape');

  await page.locator('.tab-btn[data-view="jam"]').click();
  await page.locator('#gpHome').getByRole('button', { name: 'Neu', exact: true }).click();
  await page.keyboard.type('Hausfest\n');
  await page.locator('.gp-choice .row', { hasText: title }).click();
  await page.locator('.gp-dialog').getByRole('button', { name: 'Hinzufügen', exact: true }).click();
  await page.locator('.gp-track', { hasText: title }).waitFor();
  await page.locator('.gp-list').getByRole('button', { name: 'Zurück', exact: true }).click();

  await page.getByRole('button', { name: 'Jam starten' }).click();
  await page.getByRole('button', { name: '+ Titel hinzufügen' }).click();
  await page.locator('#jamUploadList .row', { hasText: title }).click();
  await page.locator('#jamQueue .row', { hasText: title }).waitFor();
});

it('plays links, also where the server can’t read them, and hands playlists to the import', async () => {
  const { page, server } = await openProgram();
  await page.evaluate(() => {
    const open = (options?: object) => Object.assign(document.body.dataset, options);
    Object.assign(window, { KavoronImport: { open } });
  });
  await playText(page, 'https://open.spotify.com/track/salz-auf-den-scheiben');
  await expect.poll(() => current(page).textContent()).toContain('Salz auf den Scheiben');

  const playlist = 'https://open.spotify.com/playlist/abc';
  await playText(page, playlist);
  await expect.poll(() => page.locator('body').getAttribute('data-text')).toBe(playlist);
  expect(await current(page).textContent()).toContain('Salz auf den Scheiben');

  await playText(page, 'https://example.org/lied');
  await page.getByText('Unter diesem Link gibt es keinen Song').waitFor();

  server.fault('GET /api/play/link', { status: 404, html: true });
  await playText(page, 'https://youtube.com/shorts/abcdefgh-_1?x=1');
  await expect.poll(() => current(page).textContent()).toContain('YouTube');
  await playText(page, 'https://soundcloud.com/band/lied');
  await page.getByText('Server-Update nötig (kavoron_import)').waitFor();
});

it('makes a queue of the songs in a pasted picture', async () => {
  const { page } = await openProgram();
  await page.keyboard.press('Control+K');
  await page.locator('#ksInput').evaluate((field) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['any'], 'liste.png', { type: 'image/png' }));
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  });
  const lines = page.locator('#ocrLines .row');
  await expect.poll(() => lines.count()).toBe(3);
  const texts = await lines.allTextContents();
  await lines.first().click();
  await page.getByText('Ausgewählte abspielen').click();
  await expect.poll(() => current(page).textContent()).toContain(texts[1]?.split(' - ')[1]);

  await lines.nth(1).click();
  await lines.nth(2).click();
  await page.getByText('Ausgewählte abspielen').click();
  await page.getByText('Keine Titel ausgewählt').waitFor();
});
