/*
 * Drives the karaoke view of the running program by clicks, keys and shown text, and looks into
 * its sound through `window.KavoronStudio` where the page shows too little. `launchWithSong` gives
 * each test a program of its own with the library open. The first four tests also start their own
 * server, where no earlier test has asked for stems. The last two share `serverWithStems`, whose
 * separation begins before the tests and is awaited through `separate`.
 */
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { Client } from '../dev/server/client';
import type {} from '../src/page/facades/player';
import { type LaunchOptions, launch, launchServer, signIn } from './launch';

const SONG = 'Marlene Wattenrand - Salz auf den Scheiben.flac';
/** The practice server composes a song, and takes it apart, when it is first asked to. */
const PATIENCE = { timeout: 60_000 };
/**
 * Longer than one wait with `PATIENCE`, so that a failing poll can report what it saw before the
 * whole test runs out of time.
 */
const SLOW = { timeout: 120_000 };

/**
 * Options start a fresh server that ends with the test; a running server is used as it is and left
 * running. `row` is looked up at each use, so it survives a list that is drawn anew.
 */
async function launchWithSong(wanted: LaunchOptions['server'] = { accounts: ['lena'] }) {
  const { server, page } = await launch({ server: wanted });
  const main = await page('main');
  await signIn(main);
  await main.locator('.tab-btn[data-view="library"]').click();
  await main.locator('#libModeFiles').click();
  return { server, main, row: main.locator('#libraryRows .row', { hasText: 'Salz auf den Scheiben' }) };
}

/** The time that an element shows, in seconds. */
async function time(page: Page, id: string): Promise<number> {
  // '3:25' becomes 205 and empty text 0. Text without numbers gives NaN, which passes no
  // comparison, so a poll goes on waiting.
  const [minutes = 0, seconds = 0] = ((await page.locator(id).textContent()) ?? '').split(':').map(Number);
  return minutes * 60 + seconds;
}

/**
 * `onTestFinished`, the default, can only be called while a test runs, and this server has to
 * outlast single tests.
 */
const serverWithStems = await launchServer({ accounts: ['lena'] }, afterAll);
/** Has the song taken apart, and says how far that is. */
const separate = async (): Promise<string> =>
  (await Client.as(serverWithStems, 'lena').post('/api/stems/request', { track: SONG })).state;
// It takes seconds: the test that needs the stems comes last.
await separate();

/** How far the stems are from each other, in milliseconds. */
const spread = (page: Page) =>
  page.evaluate(() => {
    const sound = window.KavoronStudio?._E.sound;
    // NaN is below no limit, so a poll waits until the stems are there and playing.
    if (sound?.mode !== 'stems' || sound.leader.paused) return Number.NaN;
    // Read in one call, or the time between calls would count as distance. Stems at 12.000, 12.004
    // and 12.010 s give 10.
    const times = Object.values(sound.stems).map(({ audio }) => audio.currentTime * 1000);
    return Math.round(Math.max(...times) - Math.min(...times));
  });

test('sings without stems, shows the wait for them, and goes on with them', SLOW, async () => {
  const { server, main, row } = await launchWithSong();
  // Just one load fails, so the press on `#stPlay` after the message can load the file again.
  server.fault('GET /api/library/file/:name', { status: 500, times: 1 });
  await row.click({ button: 'right' });
  await main.getByText('Karaoke & Remix').click();
  await main.getByText('Song konnte nicht geladen werden').waitFor();
  await main.locator('#stPlay').click();
  await expect.poll(() => main.locator('#stMode').textContent(), PATIENCE).toBe('Einfaches Karaoke');
  await expect.poll(() => time(main, '#stDur'), PATIENCE).toBeGreaterThan(200);

  const mix = () =>
    main.evaluate(() => {
      const sound = window.KavoronStudio?._E.sound;
      // The empty list matches neither expected mix, so the polls wait for the simple mode. Gains
      // have single precision, where 0.95 reads as 0.949999988, hence the rounding.
      return sound?.mode === 'simple'
        ? [sound.dry, sound.wet].map(({ gain }) => Number(gain.value.toFixed(2)))
        : [];
    });
  await expect.poll(mix).toEqual([0, 0.95]);
  await main.getByRole('button', { name: 'Leise' }).click();
  await expect.poll(mix).toEqual([0.2, 0.76]);

  // The first line begins at 23 s; a part of it has been sung soon after.
  await main.locator('#stSeek').fill('115');
  await expect.poll(() => main.locator('#stNow').textContent()).not.toBe('');
  await expect
    .poll(() =>
      main.locator('#stNow').evaluate((line) => Number.parseFloat(line.style.getPropertyValue('--sung'))),
    )
    .toBeGreaterThan(10);

  const banner = main.locator('#stBanner');
  await banner.getByRole('button').click();
  await expect.poll(() => banner.textContent()).toContain('Platz 1');
  // One question that fails doesn't end the wait.
  server.fault('GET /api/stems', { status: 503, times: 1 });
  // The page could miss what lasts no longer than its pause between two questions. Coming into view, it asks at once.
  const news = async () => {
    await main.evaluate(() => window.setWindowSeen?.(true));
    return banner.textContent();
  };
  // Each try makes the page ask the server, so the tries are kept half a second apart.
  await expect.poll(news, { ...PATIENCE, interval: 500 }).toContain('trennt den Song gerade');
  await expect.poll(() => main.locator('#stMode').textContent(), PATIENCE).toBe('4 Spuren (KI)');
  // The stems go on from the place reached without them. A song begun anew couldn't get to 24 s
  // within this short poll.
  await expect.poll(() => time(main, '#stCur')).toBeGreaterThan(24);
});

test('own lyrics are written, shown in karaoke and player, and removed again', SLOW, async () => {
  const { main } = await launchWithSong();
  // This song comes without lyrics: the studio offers to insert some, and after their removal the
  // player says that there are none.
  await main.locator('#libraryRows .row', { hasText: 'Drehstromballett' }).click();
  await main.locator('#dtbArt').click();
  await main.locator('#fsLyricsToggle').click();
  await main.locator('#fsStudioBtn').click();
  await main.locator('#stOv').getByRole('button', { name: 'Eigenen Songtext einfügen' }).click();
  await main.locator('#stText').fill('[00:01:00]<b>Eins</b>\n[00:02:00]Zwei');
  await main.getByRole('button', { name: 'Speichern' }).click();
  await expect.poll(() => main.locator('#stNow').textContent(), PATIENCE).toBe('Zwei');
  await main.locator('.karaoke-close').click();

  const lyrics = main.locator('#fsLyricsInner');
  // The tags have to show up as typed. Taken as markup, the first line would read 'Eins'.
  await expect.poll(() => lyrics.locator('.lyrics-line').allTextContents()).toEqual(['<b>Eins</b>', 'Zwei']);
  await main.locator('#fsLyrSync').getByRole('button', { name: 'Eigener Text' }).click();
  expect(await main.locator('#stText').inputValue()).toContain('Eins');
  await main.getByRole('button', { name: 'Löschen' }).click();
  await expect.poll(() => lyrics.textContent()).toContain('kein Liedtext verfügbar');
});

test('ends with the song that is sung when the sleep timer says so', SLOW, async () => {
  const { main, row } = await launchWithSong();
  await row.click();
  await expect.poll(() => time(main, '#dtbTimeCurrent'), PATIENCE).toBeGreaterThan(0);
  await main.locator('#dtbArt').click();
  await main.locator('#fsSleepBtn').click();
  await main.getByRole('button', { name: 'Ende des Songs' }).click();
  await main.locator('#fsStudioBtn').click();
  await expect.poll(() => time(main, '#stDur'), PATIENCE).toBeGreaterThan(0);
  await main.locator('#stSeek').fill('990');
  await main.getByText('Gute Nacht').waitFor();
  // The studio takes a moment to go on with the next song.
  await main.waitForTimeout(1500);
  expect(await main.locator('#stTitle').textContent()).toBe('Salz auf den Scheiben');
  // The label names what a press would do: 'Abspielen' means that the sound is paused, 'Pause'
  // that it plays.
  expect(await main.locator('#stPlay').getAttribute('aria-label')).toBe('Abspielen');
});

test('goes on with the next song, but not over what was chosen meanwhile', SLOW, async () => {
  const { main, row } = await launchWithSong();
  await row.click();
  await expect.poll(() => time(main, '#dtbTimeCurrent'), PATIENCE).toBeGreaterThan(0);
  await row.click({ button: 'right' });
  await main.getByText('Karaoke & Remix').click();
  const title = () => main.locator('#stTitle').textContent();
  const first = await title();
  const singToTheEnd = async () => {
    await expect.poll(() => time(main, '#stDur'), PATIENCE).toBeGreaterThan(0);
    await main.locator('#stSeek').fill('990');
  };
  await singToTheEnd();
  await expect.poll(title, PATIENCE).not.toBe(first);
  await singToTheEnd();
  // The studio is hidden between two songs, and the click on the other song has to fall into this
  // gap.
  await main.locator('#stOv').waitFor({ state: 'hidden' });
  await main.locator('#libraryRows .row', { hasText: 'Drehstromballett' }).click();
  // That something doesn't happen can't be polled for, so the studio gets time in which it could
  // wrongly come back.
  await main.waitForTimeout(1500);
  expect(await main.locator('#stOv').isVisible()).toBe(false);
  expect(await main.locator('#dtbTitle').textContent()).toContain('Drehstromballett');
  await main.locator('#dtbPlayBtn[aria-label="Pause"]').waitFor();
});

test('goes on from where it was sung to when the server tells late that there are stems', SLOW, async () => {
  const { server, main, row } = await launchWithSong(serverWithStems);
  await expect.poll(separate, PATIENCE).toBe('done');
  // The page learns of the finished stems only after 6 s and begins in the simple mode. Seeking,
  // pausing and the look at the mode have to fit into that time.
  server.fault('GET /api/stems', { delay: 6000, times: 1 });
  await row.click({ button: 'right' });
  await main.getByText('Karaoke & Remix').click();
  await main.locator('#stPlay').click();
  await expect.poll(() => time(main, '#stDur'), PATIENCE).toBeGreaterThan(0);
  await main.locator('#stSeek').fill('500');
  await main.locator('#stPlay').click();
  expect(await main.locator('#stMode').textContent()).toBe('Einfaches Karaoke');
  await expect.poll(() => main.locator('#stMode').textContent(), PATIENCE).toBe('4 Spuren (KI)');
  // A position that jumps back or a sound that starts by itself after the change would show within
  // this second.
  await main.waitForTimeout(1000);
  expect(await time(main, '#stCur')).toBeGreaterThan(90);
  expect(await main.locator('#stPlay').getAttribute('aria-label')).toBe('Abspielen');
});

test('takes the playing song over, keeps its stems together, and hands the position back', SLOW, async () => {
  const { main, row } = await launchWithSong(serverWithStems);
  await expect.poll(separate, PATIENCE).toBe('done');
  await row.click();
  await expect.poll(() => time(main, '#dtbTimeCurrent'), PATIENCE).toBeGreaterThan(1);
  await main.locator('#dtbArt').click();
  await main.locator('#fsStudioBtn').click();
  await expect.poll(() => main.locator('#stMode').textContent()).toBe('4 Spuren (KI)');
  expect(await main.locator('#dtbPlayBtn').getAttribute('aria-label')).toBe('Abspielen');
  await expect.poll(() => spread(main)).toBeLessThanOrEqual(15);
  expect(await time(main, '#stCur')).toBeGreaterThan(0);

  const changes = {
    pause: async () => {
      // The second press waits until the first has paused the sound. `spread` then stays NaN until
      // the stems play again, so the check after it can't pass on a paused song.
      await main.keyboard.press('Space');
      await expect.poll(() => main.locator('#stPlay').getAttribute('aria-label')).toBe('Abspielen');
      await main.keyboard.press('Space');
    },
    seek: () => main.keyboard.press('ArrowRight'),
    tempo: async () => {
      await main.getByRole('button', { name: 'Remix', exact: true }).click();
      await main.locator('#stTempo').fill('120');
    },
  };
  // Runs in the order written, so the tempo of 120 stays set for the rest of the test. `message`
  // tells which change drove the stems apart.
  for (const [name, change] of Object.entries(changes)) {
    await change();
    await expect.poll(() => spread(main), { message: name }).toBeLessThanOrEqual(15);
  }

  // What the mixer shows is what sounds: only the voice, and less of it the lower its fader stands.
  const heard = () =>
    main.evaluate(() => {
      const sound = window.KavoronStudio?._E.sound;
      return sound?.mode === 'stems'
        ? Object.values(sound.stems).map(({ gain }) => Number(gain.gain.value.toFixed(2)))
        : [];
    });
  await main.getByRole('button', { name: 'A cappella' }).click();
  // The voice is the first of the four stems; a press on its fader takes 0.05 away.
  await expect.poll(heard).toEqual([1, 0, 0, 0]);
  await main.getByRole('slider', { name: 'Gesang' }).press('ArrowDown');
  await expect.poll(heard).toEqual([0.95, 0, 0, 0]);

  await main.locator('#stSeek').fill('500');
  await expect.poll(() => time(main, '#stCur')).toBeGreaterThan(90);
  const reached = await time(main, '#stCur');
  await main.keyboard.press('Escape');
  await expect.poll(() => main.locator('#dtbPlayBtn').getAttribute('aria-label')).toBe('Pause');
  // The player was paused a few seconds into the song. Only a position handed back from the studio
  // can bring it to `reached`, which lies beyond 90 s.
  await expect.poll(() => time(main, '#dtbTimeCurrent')).toBeGreaterThanOrEqual(reached);
});
