/*
 * Runs one program with a song playing through its further windows, the media keys, a message's
 * notice, links, an update and repeated starts. An action is often made in one window and its
 * effect looked for in another, or in the main process. The tests share the queue, the sign-in and
 * the windows, so their order counts: the test that signs out signs in again for those after it,
 * and the last one closes the main window.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { afterAll, expect, it } from 'vitest';
import { electronArguments, electronBinary } from '../dev/program';
import { dialogueOf } from '../dev/server/people/messages';
import { itOnStandIn, launch, playFirstSong, signIn } from './launch';

/**
 * Longer than the 15 seconds that `expect.poll` gets from the configuration, for steps that may
 * have to wait for a song to load or a window to start.
 */
const PATIENCE = { timeout: 20_000 };

const { app, page, profile, server } = await launch(
  { server: { accounts: ['lena', 'jonas'] }, as: 'lena' },
  afterAll,
);
const main = await page('main');
// Done before the first test, since the mini-player test needs a filled queue and a current song.
await playFirstSong(main);

it('is steered from the mini-player, which shows what plays and what comes next', async () => {
  // Recommendations may come after these.
  const queue = async () => (await main.locator('.qrow b').allTextContents()).slice(0, 4);
  // Taken from the queue as it is, so that the checks below compare positions and don't depend on
  // particular titles.
  const [first = '', second = '', third = '', fourth = ''] = await queue();

  await main.locator('#desktopTopbar').getByRole('button', { name: 'Mini-Player' }).click();
  const mini = (await page('mini')).locator('#miniPlayerBar');
  const title = () => mini.locator('#mpTitle').textContent();
  await expect.poll(title, PATIENCE).toBe(first);
  await mini.getByRole('button', { name: 'Pause' }).click();
  // Pressed in the mini-player but checked in the main window: the command has to arrive there,
  // not just change the mini-player's own button.
  await main.locator('#dtbPlayBtn[aria-label="Abspielen"]').waitFor();
  await mini.getByRole('button', { name: 'Abspielen' }).click();
  await mini.getByRole('button', { name: 'Weiter' }).click();
  await expect.poll(title, PATIENCE).toBe(second);

  await mini.getByRole('button', { name: 'Warteschlange' }).click();
  const menuOf = (song: string) => mini.locator('.mp-row', { hasText: song }).getByRole('button');
  // The same button opens and closes the menu. The third click leaves it open for the choice that
  // follows.
  for (const open of [1, 0, 1]) {
    await menuOf(fourth).click();
    expect(await mini.locator('.menu.show').count()).toBe(open);
  }
  await mini.getByText('Als nächstes abspielen').click();
  // The second song is playing, so the fourth moves to the place right after it, and the third
  // slips to the end. The mini-player lists what is still to come, so its first row has to be the
  // fourth.
  await expect.poll(queue).toEqual([first, second, fourth, third]);
  await expect.poll(() => mini.locator('.mp-row b').first().textContent()).toBe(fourth);
  await menuOf(third).click();
  await mini.getByText('Jetzt abspielen').click();
  await expect.poll(title, PATIENCE).toBe(third);

  // A song that is still loading can't be sought in.
  await expect.poll(() => mini.locator('#mpTimeTotal').textContent(), PATIENCE).toMatch(/^-\d/);
  await mini.locator('#mpSeek').click();
  // The click lands in the middle of the bar, so the time jumps far ahead: "1:45" passes, while
  // "0:05", which mere playing would reach, doesn't.
  await expect.poll(() => main.textContent('#dtbTimeCurrent'), PATIENCE).toMatch(/^[1-9]:/);
});

it('sets the sound in the equalizer window, which finds it again when it opens next', async () => {
  const open = async () => {
    await main.locator('#desktopTopbar').getByRole('button', { name: 'Equalizer' }).click();
    return page('equalizer');
  };
  const first = await open();
  await first.getByText('Rock').click();
  await first.getByLabel('1k', { exact: true }).press('ArrowUp');
  await first.getByRole('switch', { name: 'Equalizer ein/aus' }).click();
  const stored = () =>
    main.evaluate(() => [localStorage['kavoron_eq_state'], localStorage['kavoron_eq_enabled']]);
  // Compared as text, so the order of the keys counts as well. The 0.5 among the bands comes from
  // the one ArrowUp on 1k, and the '0' from the switch.
  await expect.poll(stored).toEqual(['{"preamp":0,"bands":[4,3,1,-1,-2,0.5,2,3,4,4]}', '0']);
  // A theme that is chosen meanwhile comes here too.
  await main.evaluate(() => localStorage.setItem('kavoron_theme', 'light'));
  await expect.poll(() => first.getAttribute('html', 'data-theme')).toBe('light');
  // Listens before the click, as the window may close before a later listener is in place. A
  // failed click is ignored below because this event is the real check.
  const closed = first.waitForEvent('close');
  // The window can be gone before the click has come to its end.
  await first
    .getByText('Fertig')
    .click()
    .catch(() => {});
  await closed;

  const second = await open();
  await expect.poll(() => second.textContent('#eqSub')).toBe('Aus');
  // The preamp comes first, then the ten bands in their stored order. Values above zero get a
  // plus, and 0.5 is written with a German comma.
  expect(await second.locator('.eqx-slider output').allTextContents()).toEqual([
    '0',
    '+4',
    '+3',
    '+1',
    '-1',
    '-2',
    '+0,5',
    '+2',
    '+3',
    '+4',
    '+4',
  ]);
});

itOnStandIn('answers the media keys, and "stop" never starts music', async () => {
  // The key is passed as an argument because the callback runs in the main process, where this
  // function's variables don't exist.
  const press = (key: string) => app.evaluate((_, key) => kavoronStandIn.pressShortcut(key), key);
  const button = () => main.getAttribute('#dtbPlayBtn', 'aria-label');

  await press('MediaStop');
  await expect.poll(button).toBe('Abspielen');
  // Music has already stopped here. If this key toggled, it would start the music, the next one
  // would pause it, and the button would read "Abspielen" instead of "Pause".
  await press('MediaStop');
  await press('MediaPlayPause');
  await expect.poll(button).toBe('Pause');
  const before = await main.textContent('#dtbTitle');
  await press('MediaNextTrack');
  await expect.poll(() => main.textContent('#dtbTitle'), PATIENCE).not.toBe(before);
});

itOnStandIn('silences the karaoke studio by the media key too', async () => {
  const press = (key: string) => app.evaluate((_, key) => kavoronStandIn.pressShortcut(key), key);
  // A missing studio or sound also gives false, so the check for silence means something only
  // after the poll for true has passed.
  const sings = () => main.evaluate(() => window.KavoronStudio?._E.sound?.leader.paused === false);
  // `void` drops what `open` returns, so that the evaluation doesn't wait for it.
  await main.evaluate(() => void window.KavoronStudio?.open(undefined, { play: true }));
  await expect.poll(sings, PATIENCE).toBe(true);
  await press('MediaStop');
  await expect.poll(sings).toBe(false);
  await press('MediaPlayPause');
  await expect.poll(sings).toBe(true);
  await main.evaluate(() => window.KavoronStudio?.close());
});

it('comes forward when the notice of a message is clicked', async () => {
  const [lena, jonas] = ['lena', 'jonas'].map((name) => server.world.account(name));
  if (!lena || !jonas) throw new Error('An account is missing');
  await main.evaluate(() => {
    // Takes the place of the browser's notifications and acts as if the user clicked at once.
    // Setting the handler minimizes the window, then calls the handler in a later task, after the
    // assignment is done. The window can therefore have the focus at the end only if it was
    // brought back.
    class ClickedNotice {
      static readonly permission = 'granted';
      close = () => {};
      set onclick(click: () => void) {
        window.DesktopBridge?.minimizeWindow();
        setTimeout(click);
      }
    }
    Object.assign(window, { Notification: ClickedNotice });
    // Tells the page that the user is elsewhere, whatever focus the window really has.
    document.hasFocus = () => false;
  });
  dialogueOf(server.world, lena, jonas).add(jonas, 'Hörst du das auch?');
  await main.evaluate(() => window.KavoronFriends?.reload());
  await main.locator('#view-chats.active').getByText('Hörst du das auch?').last().waitFor();
  await expect
    .poll(() => app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.isFocused()))
    .toBe(true);
});

/**
 * Starts the program once more on the profile of the running one and waits for the new process to
 * exit by itself. If it stayed open, the wait would last until the test's time limit. What the
 * start brings about is looked for in the first program.
 */
async function startAgain(...args: string[]): Promise<void> {
  await once(
    spawn(electronBinary(), [`--user-data-dir=${profile}`, ...electronArguments(), ...args]),
    'exit',
  );
}
/**
 * Links reach an Electron program as a command-line argument on Windows and Linux, so this start
 * stands for a click on one.
 */
const followLink = (code: string) => startAgain(`kavoron://join/${code}`);

it('leaves the program to nobody after a sign-out, and joins the jam of a link after the sign-in', async () => {
  await main.getByRole('button', { name: 'Mini-Player' }).click();
  const closed = (await page('mini')).waitForEvent('close');
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('button', { name: 'Abmelden' }).click();
  await closed;
  // An image pasted while nobody is signed in must not open a view. The event is built by hand,
  // which leaves the system's clipboard alone, and bubbles so that listeners further up hear it
  // too.
  await main.evaluate(() => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['any'], 'liste.png', { type: 'image/png' }));
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  });
  expect(await main.locator('#view-ocr.active').count()).toBe(0);
  // Arrives while nobody is signed in, so the program has to keep it until `signIn` is done. No
  // jam has this code; the message saying so proves that joining was tried.
  await followLink('ab12cd');
  await signIn(main);
  await main.locator('#view-jam.active').getByText('Diesen Jam gibt es nicht').waitFor();
});

it('opens the jam of a link above all, and offers, loads and announces an update', async () => {
  await main.locator('.tab-btn[data-view="library"]').click();
  await main.locator('#dtbTitle').click();
  await main.locator('#fsPlayer.show').waitFor();
  await followLink('ab12cd');
  // The full-screen player was open before. This click succeeds only if it no longer covers the
  // jam.
  await main.locator('#view-jam.active').click();

  await fetch(`${server.address}/updates/offer`, { method: 'POST' });
  await main.evaluate(() => window.DesktopBridge?.checkForUpdatesNow());
  await main.getByRole('dialog', { name: 'Update verfügbar' }).getByText('Jetzt laden').click();
  await main.getByRole('button', { name: 'Update bereit - klicken zum Neustarten' }).waitFor();
  expect(await main.getByRole('dialog', { name: 'Update verfügbar' }).count()).toBe(0);
});

it('shows in the mini-player that the music has ended with the main window, which a second start brings back', async () => {
  await main.getByRole('button', { name: 'Mini-Player' }).click();
  const mini = (await page('mini')).locator('#miniPlayerBar');
  await main.evaluate(() => window.DesktopBridge?.closeWindow());
  await expect.poll(() => mini.locator('#mpTitle').textContent(), PATIENCE).toBe('–');
  await mini.getByRole('button', { name: 'Abspielen' }).waitFor();

  await mini.getByRole('button', { name: 'Minimieren' }).click();
  await startAgain();
  // Tells the main window by its address, which has no query, so the mini-player isn't counted.
  // The list has one entry per window: `[true]` means exactly one, and visible.
  const mainWindows = () =>
    app.evaluate(({ BrowserWindow }) =>
      BrowserWindow.getAllWindows()
        .filter((window) => new URL(window.webContents.getURL()).search === '')
        .map((window) => window.isVisible()),
    );
  await expect.poll(mainWindows, PATIENCE).toEqual([true]);
  // With the main window already there, another start must not add a second, which would give two
  // entries.
  await startAgain();
  expect(await mainWindows()).toEqual([true]);
});
