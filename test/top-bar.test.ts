/*
 * Shrinks the window step by step and compares which controls of the player bar are visible, in
 * what order and with how much room. The last step leaves the bar at its narrowest, and the rest
 * of the test needs that state: it opens the menu of what no longer fits, then tries how popovers
 * replace one another and close. It ends with the mouse wheel over the volume button.
 */
import { expect, it } from 'vitest';
import { launch, playFirstSong } from './launch';

it('gives way to the song as it gets narrower, cuts no control off, and lists what is missing', async () => {
  const { page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  await main.emulateMedia({ reducedMotion: 'reduce' });
  await playFirstSong(main);
  const barWidth = () => main.locator('#dtbPlayer').evaluate(({ clientWidth }) => clientWidth);
  // What the window has beside the bar, taken as constant: adding it to a wanted bar width gives
  // the width to set for the window.
  const beside = (await main.evaluate(() => innerWidth)) - (await barWidth());

  /** What shows in the bar, from left to right, with the room of each. */
  const controls = () =>
    main.locator('#dtbPlayer').evaluate((bar) =>
      [...bar.querySelectorAll<HTMLElement>('.icon-btn, .play-btn, .dtb-nowplaying')]
        .filter((control) => control.checkVisibility({ visibilityProperty: true }))
        .map((control) => {
          const { left, right } = control.getBoundingClientRect();
          return { id: control.id, left, right };
        }),
    );
  // The empty string stands for the song's element, which has no id.
  const narrowest = ['dtbPrevBtn', 'dtbPlayBtn', 'dtbNextBtn', '', 'dtbVolBtn', 'dtbLike'];
  const narrow = narrowest.toSpliced(5, 0, 'dtbRadio');
  const more = ['dtbMiniBtn', 'dtbConnectBtn', 'dtbEqBtn', 'dtbQueueBtn'];
  const wide = ['dtbShuffleBtn', ...narrow.toSpliced(3, 0, 'dtbRepeatBtn'), ...more];

  // Widths are those of the bar, on both sides of a change: at 1081 shuffle and repeat still show,
  // at 1080 they have gone and the menu button has come. The last row is a window 900 wide, since
  // beside is added again below.
  for (const [width, expected, leastRoom] of [
    [1200, wide, 260],
    [1081, wide, 260],
    [1080, [...narrow, ...more, 'dtbMoreBtn'], 260],
    [881, [...narrow, ...more, 'dtbMoreBtn'], 260],
    [880, [...narrow, 'dtbMoreBtn'], 260],
    [701, [...narrow, 'dtbMoreBtn'], 260],
    [900 - beside, [...narrowest, 'dtbMoreBtn'], 200],
  ] as const) {
    await main.setViewportSize({ width: width + beside, height: 700 });
    await expect.poll(async () => (await controls()).map(({ id }) => id)).toEqual(expected);
    const shown = await controls();
    const song = shown.find(({ id }) => id === '');
    expect((song?.right ?? 0) - (song?.left ?? 0)).toBeGreaterThanOrEqual(leastRoom);
    const edges = shown.flatMap(({ left, right }) => [Math.round(left), Math.round(right)]);
    // Left and right edges in turn stay sorted unless two controls overlap: 10, 40, 38, 70 would
    // fail.
    expect(edges).toEqual(edges.toSorted((a, b) => a - b));
    expect(edges.at(-1)).toBeLessThanOrEqual(width + beside);
  }

  const rows = main.locator('#dtbMoreMenu .menu-item');
  await main.locator('#dtbMoreBtn').click();
  expect(await rows.allTextContents()).toEqual([
    'Zufallswiedergabe',
    'Wiederholen: Aus',
    'Autoplay & Radio',
    'Mini-Player',
    'Geräte (Wiedergabe auf …)',
    'Equalizer',
    'Warteschlange',
  ]);
  await rows.nth(1).click();
  expect(await rows.nth(1).textContent()).toBe('Wiederholen: Alle Songs ✓');
  await rows.nth(2).click();
  await main.locator('#radioPopover').waitFor();
  // Pressed in the bar, another button opens at once; the keyboard that leaves it closes what is open, and so does a change
  // of the window's size.
  await main.locator('#dtbVolBtn').click();
  await main.locator('#dtbVolPop.show').waitFor();
  // isVisible doesn't wait, so the menu must be gone by the time the popover shows.
  expect(await main.locator('#dtbMoreMenu').isVisible()).toBe(false);
  await main.keyboard.press('Tab');
  await main.locator('#dtbVolPop').waitFor({ state: 'hidden' });
  await main.locator('#dtbVolBtn').click();
  await main.locator('#dtbVolPop.show').waitFor();
  await main.setViewportSize({ width: 1100, height: 700 });
  await main.locator('#dtbVolPop').waitFor({ state: 'hidden' });

  await main.locator('#dtbVolBtn').hover();
  for (const turn of [-120, 120, 120]) await main.mouse.wheel(0, turn);
  await expect.poll(() => main.locator('.vol-pct').textContent()).toBe('90 %');
});
