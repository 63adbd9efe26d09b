import { expect, it } from 'vitest';
import { dialogueOf } from '../dev/server/people/messages';
import { launch } from './launch';

it('is used by keyboard alone, which always belongs to what lies on top', async () => {
  const { page, server } = await launch({ server: { accounts: ['lena'] } });
  const main = await page('main');
  const { keyboard } = main;
  const focused = (selector: string) => main.locator(`${selector}:focus`).waitFor();
  /** Goes on with a key until the element has the keyboard. */
  async function reach(selector: string, key = 'Tab') {
    for (let presses = 0; presses < 60; presses++) {
      if (await main.evaluate((selector) => document.activeElement?.matches(selector), selector)) return;
      await keyboard.press(key);
    }
    throw new Error(`${key} doesn't lead to ${selector}`);
  }

  // An update is offered while the sign-in screen covers the page, and waits behind it.
  await focused('#authLoginEmail');
  await fetch(`${server.address}/updates/offer`, { method: 'POST' });
  await main.evaluate(() => window.DesktopBridge?.checkForUpdatesNow());
  await main.locator('#updateIconBtn:not([hidden])').waitFor({ state: 'attached' });
  await keyboard.type('lena@example.org');
  await keyboard.press('Tab');
  await keyboard.type('musik');
  await keyboard.press('Enter');
  await focused('#updateChangelogOverlay');

  // The thanks come a little later, and lie above it.
  await focused('.thanks');
  await keyboard.press('Escape');
  await focused('#updateChangelogOverlay');
  await keyboard.press('Control+K');
  expect(await main.locator('#kavSearch.open').count()).toBe(0);
  const walked: (string | undefined)[] = [];
  for (const key of ['Tab', 'Tab', 'Tab', 'Shift+Tab', 'Shift+Tab']) {
    await keyboard.press(key);
    walked.push(await main.evaluate(() => document.activeElement?.textContent?.trim()));
  }
  expect(walked).toEqual(['Später', 'Jetzt laden', 'Später', 'Jetzt laden', 'Später']);
  await keyboard.press('Escape');

  await reach('.tab-btn[data-view="playlists"]');
  await keyboard.press('Enter');
  await main.locator('#playlistsList .row').nth(1).waitFor();
  await reach('#playlistsList .row');
  await reach('#playlistsList .row:nth-child(2)', 'ArrowRight');
  const name = await main.locator('#playlistsList .row:focus .row-title').textContent();
  await reach('[data-click="menu"]', 'ArrowRight');
  await keyboard.press('Enter');
  // Tab leads back to it instead of out of the menu.
  await focused('.menu-item');
  await keyboard.press('Tab');
  await focused('#playlistsList [data-click="menu"]');
  await keyboard.press('Enter');
  await reach('[data-click="rename"]', 'ArrowDown');
  await keyboard.press('Enter');
  // What is typed at once replaces the old name.
  await keyboard.type('Nachts');
  expect(await main.locator('#modalInput').inputValue()).toBe('Nachts');
  await reach('#modalCancelBtn');
  await keyboard.press('Enter');
  // The list may have been drawn anew meanwhile, and its row is there all the same.
  await focused('#playlistsList *');
  expect(await main.locator('#playlistsList .row-title').allTextContents()).toContain(name);

  await keyboard.press('Control+K');
  await focused('#ksInput');
  await keyboard.press('Escape');
  await focused('#playlistsList *');

  // Past all that is closed, also when a screen reader has asked for the whole page.
  await main.getByRole('heading').count();
  await reach('#kavWinctl button');
});

it('goes to friends without a mouse, and hears who wrote what', async () => {
  const { page, server } = await launch({ as: 'lena' });
  const [lena, jonas] = ['lena', 'jonas'].map((name) => server.world.account(name));
  if (!lena || !jonas) throw new Error('An account is missing');
  const dialogue = dialogueOf(server.world, lena, jonas);
  dialogue.add(lena, 'Bis morgen');
  dialogue.add(jonas, 'Gute Nacht');
  const main = await page('main');
  await main.locator('.tab-btn[data-view="chats"]').click();
  await main.locator('#chatList .row', { hasText: 'Jonas' }).click();
  await main.getByRole('group', { name: /^Gute Nacht/ }).waitFor();
  const focused = main.locator(':focus');

  const press = async (...keys: string[]) => {
    for (const key of keys) await main.keyboard.press(key);
  };
  await press('Shift+Tab', 'Shift+Tab', 'Shift+Tab', 'ArrowUp', 'ArrowUp');
  expect(
    await main
      .getByRole('group', { name: /^Du: Bis morgen/ })
      .and(focused)
      .count(),
  ).toBe(1);
  await press('Tab', 'Tab', 'Enter');
  await main.locator('.chat-reactions', { hasText: '🔥' }).waitFor();
  dialogue.add(jonas, 'Doch noch wach');
  await main.getByRole('status').getByText('Jonas: Doch noch wach').waitFor();
  expect(await focused.textContent()).toBe('🔥');

  // A request goes with the button that accepts it, and the way goes on from there.
  await main.evaluate(() => window.KavoronSettings?.open('friends'));
  const accept = main.getByRole('button', { name: 'Annehmen' });
  await accept.press('Enter');
  await accept.waitFor({ state: 'detached' });
  await press('Tab');
  expect(await main.locator('#kfFriends').and(main.locator(':focus-within')).count()).toBe(1);

  // What only shows in the row that is used can be reached there.
  await press('Escape');
  await main.locator('.kf-row.unread .kf-count').first().focus();
  await press('Tab');
  expect(await focused.getAttribute('class')).toContain('kf-quick');
});
