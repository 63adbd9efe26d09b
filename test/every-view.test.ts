import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { unlockAdminArea } from './admin';
import { launch, signIn } from './launch';

/** Each place of the program, with something that it alone knows of the account. */
type Places = Readonly<Record<string, string>>;

const VIEWS: Places = {
  download: 'Weil du das hörst',
  library: 'Konfetti im Getriebe',
  playlists: 'Abends am Fluss',
  radio: 'Radio Flussufer',
  // She is never live: the others come and go.
  onair: 'Juna',
  jam: 'Sonntagsfrühstück',
  chats: 'Hör mal ab dem dritten Song',
};
const SETTINGS: Places = {
  Account: 'Sammelt Platten, seit es wieder welche gibt.',
  Freunde: 'KAV-0001',
  Design: 'Mitternachtsblau',
  Wiedergabe: 'Smart-Mix',
  'Eigene Songs': 'Warteschleife',
  Community: 'Anderen das Mithören erlauben',
  Quests: 'Aufwärmrunde',
  'Lichtshow (DMX)': 'Licht-Studio öffnen',
  'PC-Beleuchtung (RGB)': 'Bass-Puls',
  'Smart Home': 'Wecker klingelt',
  Sprache: 'Nederlands',
  'Über Kavoron': 'Version 1.0.0',
};
const ADMIN_TABS: Places = {
  Übersicht: 'Windows Server',
  'Streaming & Discord': 'Sub-Server',
  Nutzer: 'jonas@example.org',
  Moderation: 'Leuchtturm',
  'On Air': 'tariqbenali.example',
  'Eigene Songs': 'Getreidespeicher.wav',
  'Nachricht an alle': 'Neu: eigene Songs lassen sich jetzt als Album veröffentlichen.',
  Saison: 'Automatisch nach Datum',
  Protokoll: 'Saison-Design gesetzt',
};

/** What the sidebar opens besides the views; the last one is an entry of the administrators' list of who is there. */
const SIDEBAR: Places = {
  Suchen: 'Auch ein Screenshot mit Songtiteln lässt sich einfügen.',
  'Playlists in der Seitenleiste': 'Noch leer',
  Jonas: 'Legt auf, wenn man ihn lässt',
  'Freund hinzufügen': 'KAV-0001',
  'Dein Profil': 'lena@example.org',
  Lena: 'Registrier-IP',
};
/** Dialogs, by the page of the settings and the button there that opens them. */
const DIALOGS: Places = {
  'Eigene Songs: Song hochladen': 'von 2.000 MB belegt',
  'Über Kavoron: Changelog anzeigen': 'Eine Startseite, die dich kennt',
};

/** The places that don't show what they should. */
async function missingIn(
  places: Places,
  page: Page,
  region: (name: string) => string,
  open: (name: string) => Promise<unknown>,
): Promise<string[]> {
  const missing: string[] = [];
  for (const [name, content] of Object.entries(places)) {
    await open(name);
    const shown = page.locator(region(name)).getByText(content).filter({ visible: true }).first();
    await shown.waitFor({ timeout: 5000 }).catch(() => missing.push(`${name}: ${content}`));
  }
  return missing;
}

it('shows in every view and on every page what belongs there', { timeout: 120_000 }, async () => {
  const { server, page } = await launch({ server: { accounts: ['lena', 'jonas', 'mira'] } });
  const main = await page('main');
  const lena = server.world.account('lena');
  if (lena) lena.isAdmin = true;
  await signIn(main);
  const tab = (name: string) => main.locator(`.tab-btn[data-view="${name}"]`).click();
  expect(await missingIn(VIEWS, main, (name) => `#view-${name}`, tab)).toEqual([]);

  const openSettings = () => main.evaluate(() => window.KavoronSettings?.open('account'));
  await openSettings();
  const section = (name: string) =>
    main.locator('#settingsPanel .st-item', { hasText: name }).first().click();
  expect(await missingIn(SETTINGS, main, () => '#settingsPages', section)).toEqual([]);

  await unlockAdminArea(main, server);
  const adminTab = (name: string) => main.getByRole('tab', { name, exact: true }).click();
  expect(await missingIn(ADMIN_TABS, main, () => '#admBody', adminTab)).toEqual([]);

  const sidebarButton = async (name: string) => {
    await main.keyboard.press('Escape');
    await main.locator('#sidebar').getByRole('button', { name }).first().click();
  };
  expect(await missingIn(SIDEBAR, main, () => 'body', sidebarButton)).toEqual([]);

  const dialog = async (name: string) => {
    const [page = '', button = ''] = name.split(': ');
    await main.keyboard.press('Escape');
    await openSettings();
    await section(page);
    await main.locator('#settingsPages').getByRole('button', { name: button }).click();
  };
  expect(await missingIn(DIALOGS, main, () => '.modal', dialog)).toEqual([]);
});
