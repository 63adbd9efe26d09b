// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import type { DesktopBridge } from '../../../shared/bridge';
import type { UpdateCheckResult } from '../../../shared/records';
import type { SettingsSection } from '../../facades/frame';

/**
 * Repeats the key that `shown-section.ts` keeps to itself. Written before `load`, it stands for a
 * section left on in an earlier session.
 */
const LAST_KEY = 'kavoron_settings_tab';

/** A page that has just loaded, with nothing but the settings window and the frame's own cards. */
async function load(bridge?: Partial<DesktopBridge>) {
  // The modules keep the current section and the page in sight in top-level variables. Without new
  // copies, one test would begin where the last one stopped, so the imports have to come after
  // this.
  vi.resetModules();
  openEmptyPage();
  // `load()` leaves the page without a bridge, `load({})` gives it one that knows just the
  // version. The spread comes last, so a test can replace that answer too.
  if (bridge) window.DesktopBridge = { getAppVersion: async () => '1.2.3', ...bridge } as DesktopBridge;
  const { page, state } = await import('../../core/page');
  await import('../../core/session');
  const { startSettingsWindow } = await import('./settings-window');
  const { startAccountCard } = await import('./account-card');
  const { startLayout } = await import('./layout');
  const { startAboutPage } = await import('./about-page');
  // The window goes first, as it renders the list and the container that the sections are put
  // into.
  for (const start of [startSettingsWindow, startAccountCard, startLayout, startAboutPage]) start();
  const { KavoronSettings: settings } = window;
  if (!settings) throw new Error('There is no settings window');
  // Imported after the reset, so `addCard` and `settingsPage` belong to the same copies of the
  // modules as the window that was started.
  return { ...(await import('./settings-pages')), page, state, settings };
}

// Both outlive a module reset: a stored section or a bridge would otherwise reach the next test.
beforeEach(() => {
  localStorage.clear();
  delete window.DesktopBridge;
});

/**
 * The title looks like a tag, so a title taken for markup would vanish from the text: `rgb` has to
 * read as `<rgb>`.
 */
const section = (key: string, onShow = () => {}): SettingsSection => ({
  key,
  title: `<${key}>`,
  sub: '',
  color: 'red',
  icon: '<path d="M0 0"/>',
  onShow,
});
/**
 * An entry and its page carry the same key, so `.on[data-key]` gives the key of the section that
 * is on twice.
 */
const keysOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ dataset }) => dataset['key']);
const textOf = (id: string) => document.getElementById(id)?.textContent;
const click = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();

it('puts every card onto its page, and behind the card that it names', async () => {
  const { addCard } = await load({});
  const { html } = await import('../../ui/markup/markup');
  const card = (id: string) => html`<section id="${id}"></section>`;
  // Names a card that comes two calls later, and that one in turn names a card that comes last;
  // the order has to come out right all the same.
  addCard('community', card('third'), 'second');
  addCard('community', card('fourth'));
  addCard('community', card('second'), 'first');
  addCard('community', card('first'));
  addCard('design', card('themes'), 'layoutCard');
  // Names the same card as the one before, and lands directly behind it: `layoutCard`, `between`,
  // `themes`.
  addCard('design', card('between'), 'layoutCard');
  const pages = [...document.querySelectorAll<HTMLElement>('.st-page')].map((page) => [
    page.dataset['key'],
    [...page.querySelectorAll(':scope > section')].map(({ id }) => id),
  ]);
  expect(Object.fromEntries(pages)).toEqual({
    account: ['accountCard'],
    design: ['layoutCard', 'between', 'themes'],
    player: [],
    community: ['first', 'second', 'third', 'fourth'],
    about: ['updateCard', 'downloadsCard', 'mediaCacheCard'],
  });
});

it('keeps the sections in their order, whichever comes first', async () => {
  const { settings, settingsPage } = await load();
  // Asks for the page before its section exists. `addSection` must fill this very element, and a
  // second call must return it without a second heading.
  const early = settingsPage('rgb');
  // These keys have a rank in `PAGE_ORDER`, so `about` has no effect: `friends` still lands
  // between `account` and `design`.
  for (const key of ['language', 'licht', 'friends', 'quests']) settings.addSection(section(key), 'about');
  // Has no rank, so it follows the entry that it names, and stands before `quests`, which was
  // there earlier.
  settings.addSection(section('other'), 'community');
  // Neither a rank nor an entry to follow, so it stays at the end, where `append` put it.
  settings.addSection(section('last'), 'nowhere');
  expect(settings.addSection(section('rgb'))).toBe(early);
  expect(settings.addSection(section('rgb'))).toBe(early);
  expect(early.textContent).toBe('<rgb>');
  expect(keysOf('.st-item')).toEqual([
    'account',
    'friends',
    'design',
    'player',
    'community',
    'other',
    'quests',
    'licht',
    'rgb',
    'language',
    'about',
    'last',
  ]);
});

it('comes back to the last section as soon as that is there', async () => {
  localStorage.setItem(LAST_KEY, 'quests');
  const { settings } = await load();
  // The stored section has not come yet, so the window begins with `account`.
  expect(keysOf('.on[data-key]')).toEqual(['account', 'account']);
  const onShow = vi.fn();
  settings.addSection(section('friends', onShow));
  expect([keysOf('.on[data-key]'), onShow.mock.calls.length]).toEqual([['account', 'account'], 0]);
  // This is the stored one and the window is closed, so it is restored and `onShow` runs;
  // `friends` before it was neither stored nor current.
  settings.addSection(section('quests', onShow));
  expect([keysOf('.on[data-key]'), onShow.mock.calls.length]).toEqual([['quests', 'quests'], 1]);

  settings.show('design');
  settings.show('quests');
  // `show` turns the page without `onShow`; that runs on a click at the entry, or when the section
  // is restored.
  expect(onShow).toHaveBeenCalledTimes(1);
  click('.st-item[data-key="quests"]');
  expect(onShow).toHaveBeenCalledTimes(2);

  // One that is still to come shows at once when it comes.
  settings.show('licht');
  // No entry or page matches yet, so nothing is marked. `licht` is already the current key,
  // though, so its arrival turns to it without counting as restored, and `onShow` stays at 2.
  expect(keysOf('.on[data-key]')).toEqual([]);
  settings.addSection(section('licht', onShow));
  expect([keysOf('.on[data-key]'), onShow.mock.calls.length]).toEqual([['licht', 'licht'], 2]);
});

it('leaves the user on the page that they see when the last section comes late', async () => {
  localStorage.setItem(LAST_KEY, 'quests');
  const { page, settings } = await load();
  // `restoreSection` brings back the stored section just while the window is closed, so opening it
  // first keeps `account` on.
  page.toggleSettingsPanel();
  settings.addSection(section('quests'));
  expect([settings.isOn('account'), keysOf('.on[data-key]')]).toEqual([true, ['account', 'account']]);
});

it('tells a page when it comes into sight and when it goes', async () => {
  const { page, settings, settingsPage } = await load();
  const heard: string[] = [];
  for (const key of ['account', 'design'] as const) {
    for (const event of ['shown', 'hidden']) {
      settingsPage(key).addEventListener(event, () => heard.push(`${key} ${event}`));
    }
  }
  settings.show('design');
  // With the window closed no page is in sight, so turning sends no event and `isOn` is false even
  // for the current section.
  expect([heard, settings.isOn('design')]).toEqual([[], false]);
  // The page turns before the window opens, so `design`, current until now, never hears `shown`.
  settings.open('account');
  // The window is open already, so this must not toggle it shut; the old page hears `hidden`
  // before the new one hears `shown`.
  settings.open('design');
  expect([settings.isOn('design'), settings.isOn('account')]).toEqual([true, false]);
  page.toggleSettingsPanel();
  expect(heard).toEqual(['account shown', 'account hidden', 'design shown', 'design hidden']);
});

it('has a section that is waited for show what its feature draws', async () => {
  const { page, settings } = await load();
  page.toggleSettingsPanel();
  settings.show('licht');
  const draw = vi.fn();
  // The page heard its first `shown` inside `addSection`, before this listener was there.
  // `allStarted` has it shown once more, which makes the one call.
  settings.addSection(section('licht')).addEventListener('shown', draw);
  (await import('../../core/started')).allStarted();
  expect(draw).toHaveBeenCalledOnce();
});

it('opens on a page that the user may see', async () => {
  const { page, settings } = await load();
  settings.addSection(section('admin'));
  settings.show('admin');
  // Hides the entry and the page alike. On opening, a current entry that is hidden or gone sends
  // the user to `account`.
  for (const entry of document.querySelectorAll<HTMLElement>('[data-key="admin"]')) entry.hidden = true;
  page.toggleSettingsPanel();
  expect(settings.isOn('account')).toBe(true);
});

it('counts at the sections that features added', async () => {
  const { settings } = await load();
  settings.addSection(section('quests'));
  const badges = () =>
    [...document.querySelectorAll<HTMLElement>('.st-badge:not([hidden])')].map(
      ({ textContent }) => textContent,
    );
  // The window's own sections are added without a badge, so this count has nowhere to go.
  settings.setBadge('account', 3);
  expect(badges()).toEqual([]);
  settings.setBadge('quests', 3);
  expect(badges()).toEqual(['3']);
  settings.setBadge('quests', 0);
  expect(badges()).toEqual([]);
});

it('says who is signed in, each time that it opens', async () => {
  const { page, state } = await load();
  const account = () => {
    // Opens and closes, so that the next call opens the window again and the name is read anew.
    page.toggleSettingsPanel();
    page.toggleSettingsPanel();
    return textOf('settingsAccountName');
  };
  expect(account()).toBe('Nicht angemeldet');
  state.currentAuthUser = { id: 1, name: '<b>Lena</b>', email: 'lena@example.org' };
  expect(account()).toBe('<b>Lena</b> (lena@example.org)');
});

it('brings the layout back without taking it for a choice of the user', async () => {
  localStorage.setItem('kavoron_sidebar_mode', 'compact');
  const { page } = await load();
  // Gives the marked choice of both pickers: the mini player's position, then the sidebar's mode.
  const chosen = () =>
    [...document.querySelectorAll<HTMLElement>('#layoutCard .on')].map(({ dataset }) => dataset['v']);
  expect(chosen()).toEqual(['top', 'compact']);
  // `top` is marked as the default but not stored, since the user has not chosen it.
  expect([document.body.dataset['sidebar'], localStorage.getItem('kavoron_miniplayer_pos')]).toEqual([
    'compact',
    null,
  ]);
  page.setSidebarMode('full');
  // The click falls on a child of the option, so the option has to be found from there.
  click('#miniplayerPosPicker [data-v="bottom"] b');
  expect(chosen()).toEqual(['bottom', 'full']);
  expect([document.body.dataset['sidebar'], localStorage.getItem('kavoron_miniplayer_pos')]).toEqual([
    undefined,
    'bottom',
  ]);
});

// No answer means no bridge, as outside the Windows app. An empty error leaves out the brackets.
it.each<[string, UpdateCheckResult | undefined]>([
  ['Nur in der Windows-App verfügbar.', undefined],
  ['Version 2.0.0 ist verfügbar – siehe Hinweis.', { ok: true, available: true, version: '2.0.0' }],
  ['Du hast die neueste Version.', { ok: true, available: false }],
  ['Update-Server nicht erreichbar (Zeit abgelaufen).', { ok: false, error: 'Zeit abgelaufen' }],
  ['Update-Server nicht erreichbar.', { ok: false, error: '' }],
])('says "%s" after it has looked for updates', async (text, answer) => {
  await load(answer && { checkForUpdatesNow: async () => answer });
  click('#updateCard .btn');
  // Stands there right after the click, before the answer; the final text needs the wait.
  expect(textOf('updateAnswer')).toBe('Suche …');
  await vi.waitFor(() => expect(textOf('updateAnswer')).toBe(text));
});

it('reads the size of the music cache when its page shows, and again once it is empty', async () => {
  // 300.4 MB in bytes, to be shown as 300 MB. The mock reads the variable at each call, so it
  // reports zero once the cache is cleared.
  let info = { count: 12, bytes: 300.4 * 2 ** 20 };
  const mediaCacheInfo = vi.fn(async () => info);
  const { settings } = await load({
    mediaCacheInfo,
    clearMediaCache: async () => {
      info = { count: 0, bytes: 0 };
      return true;
    },
  });
  // Nothing is asked until the page comes into sight.
  expect([textOf('mediaCacheSize'), mediaCacheInfo.mock.calls.length]).toEqual(['–', 0]);
  settings.open('about');
  await vi.waitFor(() => expect(textOf('mediaCacheSize')).toBe('12 Titel · 300 MB von 1024 MB'));
  click('#mediaCacheCard .btn');
  await vi.waitFor(() => expect(textOf('mediaCacheSize')).toBe('0 Titel · 0 MB von 1024 MB'));
});
