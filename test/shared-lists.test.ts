import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { launch, launchServer } from './launch';

declare global {
  interface Window {
    /** The element that was started last. */
    heard?: HTMLMediaElement;
  }
}

/** The longest between two questions to the server, and some more. */
const soon = { timeout: 40_000 };

const openJams = (page: Page) => page.locator('.tab-btn[data-view="jam"]').click();
const press = (page: Page, name: string, place = '.gp-list') =>
  page.locator(place).getByRole('button', { name, exact: true }).click(soon);
const titles = (page: Page) => page.locator('.gp-track .row-title').allTextContents();

const noteSound = (page: Page) =>
  page.evaluate(() => {
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      window.heard = this;
      return play.call(this);
    };
  });

/** When the song would have begun, in seconds: equal for those who hear the same moment. Nothing while it is silent. */
const beginning = (page: Page) =>
  page.evaluate(() => {
    const { heard } = window;
    return heard && !heard.paused && heard.currentTime > 0
      ? Date.now() / 1000 - heard.currentTime
      : undefined;
  });

/** Seconds between what they hear, as the median of some looks; none while somebody hears nothing. */
async function distance(pages: readonly Page[]): Promise<number> {
  const looks: number[] = [];
  for (let look = 0; look < 9; look++) {
    const all = await Promise.all(pages.map(beginning));
    const heard = all.filter((start) => start !== undefined);
    if (heard.length < pages.length) return Number.NaN;
    looks.push(Math.max(...heard) - Math.min(...heard));
  }
  return looks.toSorted((a, b) => a - b)[4] ?? Number.NaN;
}

it('friends fill a list, vote at once, and hear the same moment in their party until its host is gone', {
  timeout: 300_000,
}, async () => {
  const server = await launchServer({ accounts: ['lena', 'jonas'] });
  const programs = await Promise.all(['lena', 'jonas'].map((as) => launch({ server, as })));
  const pages = await Promise.all(programs.map((program) => program.page('main')));
  const [lena, jonas] = pages;
  if (!lena || !jonas) throw new Error('A window is missing');
  await Promise.all(pages.map(noteSound));

  await openJams(lena);
  await press(lena, 'Neu', '#gpHome');
  await lena.keyboard.type('Hausfest\n');
  for (const song of [0, 1, 2]) await lena.locator('.gp-choice .row').nth(song).click();
  await press(lena, 'Hinzufügen', '.gp-dialog');
  await press(lena, 'Freunde einladen');
  await lena.locator('.gp-dialog').getByText('Jonas').click();
  await press(lena, 'Einladen', '.gp-dialog');
  await lena.getByText('1 eingeladen').waitFor();
  await openJams(jonas);
  await press(jonas, 'Annehmen', '#gpHome');
  await jonas.locator('.gp-track').first().waitFor();

  const [first = '', , last = ''] = await titles(lena);
  const vote = (page: Page, title: string, name: string) =>
    page.getByRole('group', { name: title }).getByRole('button', { name }).click();
  await Promise.all([vote(jonas, last, '👍'), vote(lena, first, '👎')]);
  const seesVotes = (page: Page) =>
    expect
      .poll(async () => (await titles(page)).map((title) => [last, first].indexOf(title)), soon)
      .toEqual([0, -1, 1]);
  await seesVotes(lena);
  // Before Jonas has looked, so that one look tells him of both.
  await press(lena, 'Party starten');
  await seesVotes(jonas);
  await press(jonas, 'Mitfeiern');
  await jonas.getByText('🎉 Lena hat die Party gestartet').waitFor();
  await expect.poll(() => distance(pages), soon).toBeLessThan(0.4);

  const lift = server.fault('/api/gp', { delay: 400 });
  const heading = (page: Page) => page.locator('.gp-party h2').textContent();
  const former = await heading(lena);
  await press(lena, 'Nächster');
  // The former song goes on until the answer is there.
  for (const page of pages) await expect.poll(() => heading(page), soon).not.toBe(former);
  await expect.poll(() => distance(pages), soon).toBeLessThan(1.2);
  lift();

  await press(lena, 'Pause', '.gp-party');
  const place = (page: Page) => page.evaluate(() => window.heard?.paused && window.heard.currentTime);
  const rest = async () => {
    const [one, other] = await Promise.all(pages.map(place));
    return typeof one === 'number' && one === other;
  };
  await expect.poll(rest, soon).toBe(true);
  await press(lena, 'Abspielen', '.gp-party');
  await expect.poll(() => distance(pages), soon).toBeLessThan(0.4);

  await press(jonas, 'Zurück');
  await jonas.locator('#gpPill').waitFor();
  await jonas.locator('.tab-btn[data-view="chats"]').click();
  await jonas.locator('#chatList .row', { hasText: 'Lena' }).click();
  const edge = (selector: string) => jonas.locator(selector).evaluate((part) => part.getBoundingClientRect());
  expect((await edge('#chatText')).bottom).toBeLessThan((await edge('#gpPill')).top);
  await programs[0]?.app.close();
  // By itself the server gives her fifteen seconds to come back.
  const host = Client.as(server, 'lena');
  const { lists } = await host.get('/api/gp');
  const { id } = lists.find(({ name }: { name: string }) => name === 'Hausfest');
  await host.post(`/api/gp/${id}/party/leave`);
  await jonas.getByText('Die Party ist vorbei').waitFor(soon);
  expect([await beginning(jonas), await jonas.locator('#gpPill').isVisible()]).toEqual([undefined, false]);
});
