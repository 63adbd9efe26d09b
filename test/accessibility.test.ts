import axe, { type AxeResults } from 'axe-core';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { unlockAdminArea } from './admin';
import { type Launched, launch, playFirstSong, signIn } from './launch';

let program: Launched;
let main: Page;

/**
 * What moves or changes softly would be judged halfway. Not at all judged would be text above gradients and glass, which are
 * faint here, and what lies further down in the settings.
 */
const STILL_AND_PLAIN = `
  *, ::before, ::after {
    transition: none !important;
    animation-delay: 0s !important;
    animation-duration: 0s !important;
  }
  body, .sp-hero { background-image: none !important }
  #settingsPanel, #designStudio { background: var(--panel) !important }
  #settingsPanel { height: calc(100vh - 48px) !important }`;

/** What keeps somebody from using the view, or that part of it: in "Dunkel" by every rule, in "Hell" by its colours. */
async function barriers(view: Page, part?: string): Promise<string[]> {
  if (!(await view.evaluate(() => 'axe' in window))) {
    await view.addStyleTag({ content: STILL_AND_PLAIN });
    await view.evaluate(axe.source);
  }
  const found: string[] = [];
  for (const theme of ['dark', 'light']) {
    const { violations, incomplete } = await view.evaluate<AxeResults, [string, string | undefined]>(
      async ([theme, part]) => {
        document.documentElement.dataset['theme'] = theme;
        const only = theme === 'light' && { runOnly: ['color-contrast'] };
        const options = { resultTypes: ['violations'], preload: false, ...only };
        return Reflect.get(window, 'axe').run(part ?? document, options);
      },
      [theme, part],
    );
    for (const { id, impact, nodes } of violations) {
      if (impact !== 'critical' && impact !== 'serious') continue;
      found.push(...nodes.map(({ html, any }) => `${theme}, ${id}: ${html} ${any[0]?.message ?? ''}`));
    }
    // A rule that breaks down finds nothing.
    for (const { id, error } of incomplete) if (error) found.push(`${theme}, ${id}: ${error.message}`);
  }
  return found;
}

const tab = (name: string) => () => main.locator(`.tab-btn[data-view="${name}"]`).click();
const topBarButton = (name: string) => main.locator('#desktopTopbar').getByRole('button', { name });

/** What is done to see one after the other. */
type Steps = Record<string, () => Promise<unknown>>;

const VIEWS: Steps = {
  'what is new': () =>
    main.evaluate(() => window.KavoronWhatsNew?.showVersion(window.KAVORON_CHANGELOG?.[0]?.version ?? '')),
  'the listening review': async () => {
    await main.keyboard.press('Escape');
    await openSettings('account');
    await main.locator('#wrappedCard').getByRole('button').click();
    await main.locator('.wr-tiles').waitFor();
  },
  'the library': async () => {
    await main.keyboard.press('Escape');
    await playFirstSong(main);
  },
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

const openSettings = (section: string) => main.evaluate((key) => window.KavoronSettings?.open(key), section);
const press = (role: 'tab' | 'button', ...names: string[]): Steps =>
  Object.fromEntries(names.map((name) => [name, () => main.getByRole(role, { name, exact: true }).click()]));

/** Long pages, which a very high window shows as a whole; only the part that is named is judged. */
const PAGES: Record<string, Steps> = {
  '#view-onairmgr': {
    Mischpult: async () => {
      await openSettings('community');
      await main.locator('#onairMgrToggle').check();
      await main.getByRole('switch', { name: 'Streamer-Modus' }).check();
      await main.keyboard.press('Escape');
      await tab('onairmgr')();
      await main.locator('#oamRow-mic.off').waitFor();
    },
    ...press('tab', 'Studio-Layout', 'Geräte'),
  },
  '#view-streaming': {
    'a wish that failed, and the rules': async () => {
      await tab('streaming')();
      await main.getByRole('textbox', { name: 'Test-Wunsch' }).fill('Gibt es nicht');
      await main.keyboard.press('Enter');
      await main.getByRole('button', { name: 'Anpassen' }).click();
      await main.locator('.sm-row.failed').waitFor();
    },
  },
  '#designStudio': {
    'designs of others': async () => {
      await main.evaluate(() => window.KavoronDesignStudio?.open('designs'));
      await main.getByRole('button', { name: 'Community', exact: true }).click();
      await main.locator('.ds-heart').first().waitFor();
    },
    ...press('button', 'Farben', 'Player', 'Wallpaper', 'Stil & Layout'),
  },
  '#settingsPanel': {
    Community: async () => {
      await main.keyboard.press('Escape');
      await openSettings('community');
    },
    Freunde: () => openSettings('friends'),
    Übersicht: async () => {
      await unlockAdminArea(main, program.server);
      await main.locator('#admBody .card').first().waitFor();
    },
    ...press('tab', 'Streaming & Discord', 'Nutzer', 'Moderation', 'On Air', 'Eigene Songs'),
    ...press('tab', 'Nachricht an alle', 'Saison', 'Protokoll'),
  },
};

/** Every picture of the program is judged one after the other, which takes a busy machine minutes. */
const timeout = 600_000;

it('lets everybody use its views, by ear and in either theme', { timeout }, async () => {
  program = await launch({ server: { accounts: ['lena'] } });
  main = await program.page('main');
  const lena = program.server.world.account('lena');
  if (lena) lena.isAdmin = true;
  const found: Record<string, string[]> = { 'the sign-in': await barriers(main) };
  await signIn(main);
  for (const [name, open] of Object.entries(VIEWS)) {
    await open();
    found[name] = await barriers(main);
  }
  await main.keyboard.press('Escape');
  await topBarButton('Equalizer').click();
  found['the equalizer'] = await barriers(await program.page('equalizer'));
  await topBarButton('Mini-Player').click();
  found['the mini-player'] = await barriers(await program.page('mini'));

  await main.setViewportSize({ width: 1280, height: 2400 });
  for (const [part, steps] of Object.entries(PAGES)) {
    for (const [name, open] of Object.entries(steps)) {
      await open();
      found[`${part}: ${name}`] = await barriers(main, part);
    }
  }
  expect(Object.entries(found).filter(([, problems]) => problems.length > 0)).toEqual([]);
});
