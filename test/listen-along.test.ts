import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { launch, launchServer, playFirstSong } from './launch';

/** The page's players aren't in the document: whatever has played is remembered. */
const watchSound = (page: Page) =>
  page.evaluate(() => {
    const players = new Set<HTMLMediaElement>();
    Object.assign(window, { players });
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      players.add(this);
      return play.call(this);
    };
  });

/** The track that sounds, and where it is by the clock, in seconds; null while all is still. */
const soundOf = (page: Page) =>
  page.evaluate(() => {
    const { players } = window as unknown as { players: Set<HTMLMediaElement> };
    const player = [...players].find(({ paused, readyState }) => !paused && readyState > 2);
    if (!player) return null;
    const track = decodeURIComponent(new URL(player.src).pathname.split('/').at(-1) ?? '');
    return { track, startedAt: Date.now() / 1000 - player.currentTime };
  });

it('two friends hear the same, until one of them has had enough or allows it no longer', {
  timeout: 180_000,
}, async () => {
  const server = await launchServer({ accounts: ['lena', 'jonas'] });
  const programs = await Promise.all(['lena', 'jonas'].map((as) => launch({ server, as })));
  const [lena, jonas] = await Promise.all(programs.map((program) => program.page('main')));
  if (!lena || !jonas) throw new Error('A window is missing');
  await Promise.all([lena, jonas].map(watchSound));
  await Promise.all([lena, jonas].map(playFirstSong));
  const ownTitle = (await lena.locator('#dtbTitle b').textContent()) ?? '';
  const banner = lena.locator('#listenAlongBanner');

  const sounds = () => Promise.all([soundOf(jonas), soundOf(lena)]);
  const soon = { timeout: 15_000 };
  const hearsTheSame = () =>
    expect
      .poll(async () => {
        const [theirs, mine] = await sounds();
        return (
          theirs && mine && theirs.track === mine.track && Math.abs(theirs.startedAt - mine.startedAt) < 2.5
        );
      }, soon)
      .toBe(true);
  const join = async () => {
    // Only who is known to hear something can be joined. The page asks anew whenever its window comes into view.
    const friend = lena.locator('#kavFriends .kf-friend', { hasText: /Jonas.* - /s });
    const isKnown = async () => {
      await lena.evaluate(() => window.setWindowSeen?.(true));
      return friend.isVisible();
    };
    await expect.poll(isKnown, { ...soon, interval: 500 }).toBe(true);
    await friend.click();
    await lena.getByRole('button', { name: '🎧 Mithören' }).click(soon);
  };

  await join();
  await hearsTheSame();
  await jonas.locator('#dtbListenersBadge', { hasText: 'Lena' }).waitFor(soon);

  // The player is the friend's.
  await lena.locator('#dtbPlayBtn').click({ force: true });
  await lena.getByText('Jonas bestimmt, was läuft').waitFor();
  expect(await soundOf(lena)).not.toBeNull();
  await jonas.locator('#dtbPlayBtn').click();
  await expect.poll(() => soundOf(lena), soon).toBeNull();
  await jonas.locator('#dtbNextBtn').click();
  await hearsTheSame();

  await banner.getByRole('button', { name: 'Beenden' }).click();
  await banner.waitFor({ state: 'hidden' });
  expect(await soundOf(lena)).toBeNull();
  await lena.locator('#dtbPlayBtn').click();
  await lena.locator('#dtbTitle b', { hasText: ownTitle }).waitFor();

  await join();
  await hearsTheSame();
  await jonas.evaluate(() => window.KavoronSettings?.open('community'));
  await jonas.getByRole('switch', { name: 'Anderen das Mithören erlauben' }).click();
  await lena.locator('.toast.show', { hasText: 'Jonas ist nicht mehr zu hören' }).waitFor(soon);
  await banner.waitFor({ state: 'hidden', ...soon });
  expect(await soundOf(lena)).toBeNull();
  expect(await soundOf(jonas)).not.toBeNull();
});
