/*
 * Drives one running program, signed in as lena, through what frames its views: tips, the window's
 * own buttons, dragging, and the fit of heads and tabs at several sizes. The tests share one main
 * page, so each finds the open views, the song and the viewport size that the earlier ones left.
 * That is why a test that changes the viewport later sets its own size first, and why the dragging
 * test needs the window unmaximized, as the test before it leaves it.
 */
import { afterAll, expect, it } from 'vitest';
import { itOnStandIn, launch, playFirstSong } from './launch';

const { app, page } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' }, afterAll);
const main = await page('main');

/**
 * Runs in Electron's main process, so the callback can't use variables of this file. Hidden
 * windows are skipped; if none is visible, both fields are undefined and the comparisons below
 * fail.
 */
const windowState = () =>
  app.evaluate(({ BrowserWindow }) => {
    const [window] = BrowserWindow.getAllWindows().filter((window) => window.isVisible());
    return { isMaximized: window?.isMaximized(), x: window?.getPosition()[0] };
  });
it('explains what the pointer rests on, beside it, until something else happens', async () => {
  // The class is part of the selector, so a count of 0 means that no tip is shown, even if its
  // element stays in the document.
  const tip = main.locator('#kavTip.show');
  const next = main.locator('#dtbNextBtn');
  // Gives undefined when either box is missing, so `toBe(false)` also fails for a tip that has
  // vanished. Touching edges don't overlap: beside a button from x 100 to 140, a tip that starts
  // at 140 counts as beside.
  const isOverlapping = async (element: string) => {
    const [one, other] = [await tip.boundingBox(), await main.locator(element).boundingBox()];
    if (!one || !other) return undefined;
    const isBeside = one.x >= other.x + other.width || other.x >= one.x + one.width;
    return !isBeside && one.y < other.y + other.height && other.y < one.y + one.height;
  };

  await next.hover();
  await tip.filter({ hasText: 'Weiter' }).waitFor();
  expect(await isOverlapping('#dtbNextBtn')).toBe(false);
  // A title left in place would bring up the browser's own tip as well. The next line checks that
  // the button still has its accessible name without it.
  expect(await next.getAttribute('title')).toBeNull();
  await next.and(main.getByRole('button', { name: 'Weiter' })).waitFor();
  // What a button says can change under the pointer.
  await next.evaluate((button) => button.setAttribute('title', 'Nächster Song'));
  await tip.filter({ hasText: 'Nächster Song' }).waitFor();
  await main.keyboard.press('Shift');
  expect(await tip.count()).toBe(0);
  // Keys lead to it as well.
  await next.focus();
  // The pointer still rests on the next button, so this tip has to come from the focus, which
  // moves back to the button before.
  await main.keyboard.press('Shift+Tab');
  await tip.filter({ hasText: 'Abspielen' }).waitFor();

  // There is no room below the window's last button, and a click has no need of a tip.
  const settings = main.locator('#sidebarFooter [data-click="settings"]');
  await settings.hover();
  await tip.filter({ hasText: 'Einstellungen' }).waitFor();
  expect(await isOverlapping('#sidebarFooter [data-click="settings"]')).toBe(false);
  await settings.click();
  // An absence can't be waited for: without the pause, a tip that comes late would go unnoticed.
  await main.waitForTimeout(600);
  expect(await tip.count()).toBe(0);
  await main.keyboard.press('Escape');

  // A friend's tip leaves the next friends in sight.
  await main
    .locator('#kfList .kf-friend')
    .first()
    .hover({ position: { x: 20, y: 20 } });
  await tip.waitFor();
  // Measured against the whole list, not just the hovered friend: a tip right below that friend
  // would fail here.
  expect(await isOverlapping('#kfList')).toBe(false);

  // What has gone takes its tip along.
  const tile = main.locator('#fyShelves .tile[data-click]').first();
  await tile.evaluate((element) => element.setAttribute('title', 'Was man nicht schon liest'));
  await tile.hover();
  await tip.waitFor();
  // The pointer isn't moved here, so the removal itself has to take the tip away.
  await tile.evaluate((element) => element.remove());
  await tip.waitFor({ state: 'hidden' });
});

it('keeps the window’s buttons above every view', async () => {
  const maximize = main.locator('#kavWinctl').getByRole('button', { name: 'Maximieren' });
  // The same button maximizes and restores, so the calls have to alternate, with the expected
  // result as argument. The button is looked up by name at each click and must therefore answer to
  // "Maximieren" in both states. The click needs the button to lie above whatever view is open.
  const press = async (isMaximized: boolean) => {
    await maximize.click();
    await expect.poll(windowState).toMatchObject({ isMaximized });
    await main.keyboard.press('Escape');
  };
  await main.locator('#sidebarFooter [data-click="settings"]').click();
  await press(true);
  await main.keyboard.press('Control+K');
  await press(false);
  await playFirstSong(main);
  await main.locator('#dtbArt').click();
  await main.locator('body.kav-fs-open').waitFor();
  await press(true);
  // Leaves the window unmaximized, which the dragging test counts on.
  await press(false);
});

itOnStandIn('is dragged by its heads, but not through what lies above', async () => {
  const head = await main.locator('.sidebar-header').boundingBox();
  if (!head) throw new Error('The sidebar has no head');
  const [x, y] = [head.x + head.width / 2, head.y + head.height / 2];
  const before = (await windowState()).x ?? 0;
  await main.mouse.move(x, y);
  await main.mouse.down();
  await main.mouse.move(x + 30, y);
  await main.mouse.up();
  // Compares the whole state: from x 100 the window has to arrive at exactly 130, and the drag
  // must not have maximized it.
  await expect.poll(windowState).toEqual({ isMaximized: false, x: before + 30 });
  // Three pixels below the top edge and to the right of the sidebar's head lies another head. A
  // double click there maximizes, and one on the sidebar's head restores.
  await main.mouse.dblclick(x + 130, 3);
  await expect.poll(windowState).toMatchObject({ isMaximized: true });
  await main.mouse.dblclick(x, y);
  await expect.poll(windowState).toMatchObject({ isMaximized: false });

  // The search covers both, and a press beside it closes it.
  await main.keyboard.press('Control+K');
  await main.mouse.click(x, y);
  await main.locator('#kavSearch').waitFor({ state: 'hidden' });
  expect(await windowState()).toEqual({ isMaximized: false, x: before + 30 });
});

it('keeps all tabs and the settings in reach, however small the window is', async () => {
  /** Also the tabs that only streamers and DJs have. */
  const showAllTabs = () =>
    main.locator('#sidebar > .tab-btn').evaluateAll((tabs) => {
      for (const tab of tabs) if (tab instanceof HTMLElement) tab.hidden = false;
    });
  // Takes the last match, which for the tabs is the one at the end of the row. `toJSON` makes a
  // plain object of the rectangle, which can be handed from the page to the test.
  const edgesOf = async (selector: string) => {
    const element = main.locator(selector).last();
    await element.waitFor();
    return element.evaluate((part) => part.getBoundingClientRect().toJSON());
  };
  await main.setViewportSize({ width: 900, height: 580 });
  await main.locator('#sidebarPlaylistsToggle').click();
  await showAllTabs();
  // Of the 580 pixels of height, more than 8 have to stay free below the button.
  expect((await edgesOf('#sidebarFooter [data-click="settings"]')).bottom).toBeLessThan(572);
  // The web player on a phone.
  await main.setViewportSize({ width: 320, height: 640 });
  await showAllTabs();
  expect((await edgesOf('#sidebar > .tab-btn')).right).toBeLessThanOrEqual(320);
});

it('begins and ends every view where the home view does, in a wide window too', async () => {
  await main.setViewportSize({ width: 1920, height: 1080 });
  // Equal strings fall together in the set, so a size of 1 means that the views share one left
  // edge and width. A view without a box adds "undefined, undefined" and so shows up beside a real
  // one.
  const edges = new Set<string>();
  for (const tab of await main.locator('#sidebar > .tab-btn:visible').all()) {
    await tab.click();
    const box = await main.locator('.view.active').boundingBox();
    edges.add(`${box?.x}, ${box?.width}`);
  }
  expect(edges.size).toBe(1);
});

it('says beside the queue too from where playlists can be taken over', async () => {
  await main.setViewportSize({ width: 1280, height: 820 });
  await main.locator('.tab-btn[data-view="playlists"]').click();
  await main.locator('#queuePanel').getByText('Jetzt läuft').waitFor();
  const hint = main.locator('#playlistImport').getByText('Von Spotify');
  await hint.waitFor();
  // Text that needs 40 pixels in a box of 20 would give 20 here; 0 means that nothing is cut off
  // below.
  expect(await hint.evaluate((text) => text.scrollHeight - text.clientHeight)).toBe(0);
});

it("leads by Tab to the library's switches, which its search covers in the smallest window", async () => {
  await main.setViewportSize({ width: 900, height: 580 });
  await main.locator('.tab-btn[data-view="library"]').click();
  await main.locator('#librarySearch').focus();
  await main.keyboard.press('Tab');
  // The space before `:focus` asks for a focused control inside the group, so a single Tab has to
  // lead there from the search.
  await main.locator('#libraryModes :focus').waitFor();
});

it("keeps every head's buttons out of the window's corner in a narrow window too", async () => {
  await main.setViewportSize({ width: 560, height: 700 });
  const close = (region: string) =>
    main.locator(region).getByRole('button', { name: 'Schließen' }).first().click();
  // A click fails when something else lies above.
  await main.locator('#header').getByRole('button', { name: 'Einstellungen' }).click();
  await close('#settingsPanel');
  // If the studio isn't there, `?.` skips the call without an error, and the click on its close
  // button fails instead.
  await main.evaluate(() => window.KavoronDesignStudio?.open());
  await close('#designStudio');
  await main.keyboard.press('Control+K');
  await close('#kavSearch');
});
