import axe, { type AxeResults } from 'axe-core';
import type { Page } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { launch, playFirstSong, signIn } from './launch';

const { page } = await launch({ server: { accounts: ['lena'] } }, afterAll);
const main = await page('main');

/** What keeps somebody from using the view: in "Dunkel" by every rule, in "Hell" by its colours. */
async function barriers(view: Page): Promise<string[]> {
  // Colours that change softly would be judged halfway.
  await view.addStyleTag({
    content: '*, ::before, ::after { animation: none !important; transition: none !important }',
  });
  await view.evaluate(`window.axe || ${axe.source}`);
  const found: string[] = [];
  for (const theme of ['dark', 'light']) {
    const { violations } = await view.evaluate<AxeResults, string>(async (theme) => {
      document.documentElement.dataset['theme'] = theme;
      const only = theme === 'light' && { runOnly: ['color-contrast'] };
      return Reflect.get(window, 'axe').run({ resultTypes: ['violations'], preload: false, ...only });
    }, theme);
    for (const { id, impact, nodes } of violations) {
      if (impact !== 'critical' && impact !== 'serious') continue;
      found.push(...nodes.map(({ html, any }) => `${theme}, ${id}: ${html} ${any[0]?.message ?? ''}`));
    }
  }
  return found;
}

const tab = (name: string) => () => main.locator(`.tab-btn[data-view="${name}"]`).click();
const topBarButton = (name: string) => main.locator('#desktopTopbar').getByRole('button', { name });

const VIEWS: Record<string, () => Promise<unknown>> = {
  'the library': () => playFirstSong(main),
  'the home view': tab('download'),
  playlists: tab('playlists'),
  'a playlist': () => main.locator('#playlistsList [data-pl]').first().click(),
  radio: tab('radio'),
  'On Air': tab('onair'),
  jams: tab('jam'),
  'a chat': async () => {
    await tab('chats')();
    await main.locator('#chatList .row').first().click();
    await main.locator('.chat-bubble').first().waitFor();
  },
  'the search': async () => {
    await main.keyboard.press('Control+K');
    await main.locator('#ksInput').fill('licht');
    await main.locator('#ksBody .ks-top').waitFor();
  },
  'the settings': async () => {
    await main.keyboard.press('Escape');
    await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
    await main.locator('#settingsPanel.ready').waitFor();
  },
  'a menu': async () => {
    await main.keyboard.press('Escape');
    await tab('library')();
    await main.locator('#libraryRows .row').first().click({ button: 'right' });
  },
  'a dialog': () => main.getByRole('button', { name: 'Umbenennen' }).click(),
  'the fullscreen player': async () => {
    await main.getByRole('button', { name: 'Abbrechen' }).click();
    await main.locator('#dtbArt').click();
  },
};

it('lets everybody use its views, by ear and in either theme', { timeout: 240_000 }, async () => {
  const found: Record<string, string[]> = { 'the sign-in': await barriers(main) };
  await signIn(main);
  for (const [name, open] of Object.entries(VIEWS)) {
    await open();
    found[name] = await barriers(main);
  }
  await main.keyboard.press('Escape');
  await topBarButton('Equalizer').click();
  found['the equalizer'] = await barriers(await page('equalizer'));
  await topBarButton('Mini-Player').click();
  found['the mini-player'] = await barriers(await page('mini'));
  expect(Object.entries(found).filter(([, problems]) => problems.length > 0)).toEqual([]);
});
