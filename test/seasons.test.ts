import { afterAll, expect, it } from 'vitest';
import { launch, playFirstSong, signIn } from './launch';

const { page } = await launch({ as: 'lena', server: { accounts: ['lena', 'jonas'] } }, afterAll);
const main = await page('main');
// What moves over the whole window would take most of the test's time where there is no graphics card.
await main.emulateMedia({ reducedMotion: 'reduce' });
const show = (season: 'xmas' | 'none') =>
  main.evaluate((season) => window.KavoronSeason?.preview(season), season);
const wall = main.locator('#fsWall');
const pictureOf = () => main.locator('.fsw-img').evaluate(({ style }) => style.backgroundImage);

const openDesignStudio = () => main.evaluate(() => window.KavoronDesignStudio?.open('wall'));
async function choose(file: string | { name: string; mimeType: string; buffer: Buffer }): Promise<void> {
  const choosing = main.waitForEvent('filechooser');
  await main.getByRole('button', { name: 'Wählen …' }).click();
  await (await choosing).setFiles(file);
}

it('decorates the page in a season, and a figure in a dialog speaks without answering it', async () => {
  await main.locator('.tab-btn[data-view="library"]').click();
  await main.locator('#libModeFiles').click();
  expect(await main.locator('#seasonFx, #seasonBadge, .sdeco').count()).toBe(0);
  await show('xmas');
  await main.locator('#seasonEdge .season-bulbs').waitFor();
  await main.locator('#seasonFx .flake').first().waitFor({ state: 'attached' });

  await main.locator('#libraryRows .row').first().click({ button: 'right' });
  await main.getByRole('button', { name: /Umbenennen/ }).click();
  await main.locator('#modalOverlay .sd-sitting').click();
  await main.locator('#seasonBubble.show', { hasText: /\S/ }).waitFor();
  // The field keeps the keyboard.
  await main.locator('#modalInput:focus').waitFor();
  await main.locator('#modalCancelBtn').click();
});

it("puts the season's picture behind the fullscreen player, below the lights", async () => {
  await playFirstSong(main);
  await main.locator('#dtbTitle').click();
  await wall.waitFor();
  expect(await pictureOf()).toContain('season_xmas.jpg');
  await main.locator('#seasonEdge .season-bulbs').waitFor();
  await show('none');
  await wall.waitFor({ state: 'hidden' });
  expect(await main.locator('#seasonFx, #seasonBadge, .sdeco, #seasonEdge > *').count()).toBe(0);
});

it("shows the user's own picture as the wallpaper, also after a restart, until it is removed", async () => {
  await openDesignStudio();
  await main.getByRole('button', { name: /Eigenes Bild/ }).click();
  const chosen = main.locator('#fswFile', { hasText: 'season_summer_portrait.jpg' });
  await choose('assets/img/season_summer_portrait.jpg');
  await chosen.waitFor();
  await wall.waitFor();
  await expect.poll(pictureOf).toContain('blob:');
  // What can't be shown doesn't take its place.
  await choose({ name: 'film.mp4', mimeType: 'video/mp4', buffer: Buffer.from('broken') });
  await main.getByText('Die Datei ließ sich nicht lesen').waitFor();
  await chosen.waitFor();

  await main.reload();
  await playFirstSong(main);
  await main.locator('#dtbTitle').click();
  await wall.waitFor();
  await expect.poll(pictureOf).toContain('blob:');
  await openDesignStudio();
  await main.getByRole('button', { name: 'Entfernen' }).click();
  await main.locator('#fswFile', { hasText: 'Noch keine Datei gewählt' }).waitFor();
  await expect.poll(pictureOf).not.toContain('blob:');
});

it('keeps the picture of each user of the computer for them alone', async () => {
  const row = main.locator('#fswFile');
  const signInAs = async (name: string) => {
    await main.evaluate(() => window.KavoronSettings?.open('account'));
    await main.getByRole('button', { name: 'Abmelden', exact: true }).click();
    await signIn(main, name);
  };
  /** What the tab says once it is drawn with the file. */
  const shown = async () => {
    await openDesignStudio();
    return row.textContent();
  };
  await choose('assets/img/season_ostern.jpg');
  await row.getByText('season_ostern.jpg').waitFor();
  await signInAs('jonas');
  expect(await shown()).toContain('Noch keine Datei gewählt');
  await main.getByRole('button', { name: /Eigenes Bild/ }).click();
  await choose('assets/img/season_xmas.jpg');
  await row.getByText('season_xmas.jpg').waitFor();
  await signInAs('lena');
  await expect.poll(shown).toContain('season_ostern.jpg');
});
