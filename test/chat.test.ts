import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { dialogueOf } from '../dev/server/people/messages';
import { launch, launchServer, playFirstSong } from './launch';

const texts = (page: Page) => page.locator('.chat-message .chat-bubble > span').allTextContents();

async function openChat(page: Page, name: string): Promise<void> {
  await page.locator('.tab-btn[data-view="chats"]').click();
  await page.locator('#chatList .row', { hasText: name }).click();
  await page.locator('.chat-message').first().waitFor();
}
async function write(page: Page, text: string): Promise<void> {
  await page.locator('#chatText').fill(text);
  await page.locator('#chatText').press('Enter');
}

it('carries messages, reactions and songs between two programs, through a connection that comes and goes', {
  timeout: 180_000,
}, async () => {
  const server = await launchServer({ accounts: ['lena', 'jonas'] });
  const [lena, jonas] = await Promise.all(
    ['lena', 'jonas'].map(async (as) => (await launch({ server, as })).page('main')),
  );
  if (!lena || !jonas) throw new Error('A window is missing');
  await openChat(lena, 'Jonas');
  await openChat(jonas, 'Lena');
  const before = (await texts(lena)).length;

  await write(lena, 'Eins');
  await jonas.locator('.chat-message').getByText('Eins', { exact: true }).waitFor();
  await lena.getByText('✓✓ Gelesen').waitFor();
  // Reports go out every three seconds, while she types.
  const seesTyping = async () => {
    await lena.locator('#chatText').press('x');
    return jonas.locator('.chat-typing').isVisible();
  };
  await expect.poll(seesTyping, { interval: 300 }).toBe(true);

  // The server takes the second message, but its answer is lost; the third one waits for its turn.
  const lift = server.fault('POST /api/chat/:id', { cut: true });
  await write(lena, 'Zwei');
  await write(lena, 'Drei <b>&amp;</b>');
  await jonas.locator('.chat-message').getByText('Zwei', { exact: true }).waitFor();
  await write(jonas, 'Dazwischen').catch(() => {});
  lift();
  await lena.locator('#chatText').fill('Noch nicht fertig');
  const all = ['Eins', 'Zwei', 'Drei <b>&amp;</b>', 'Dazwischen'].toSorted();
  for (const page of [lena, jonas]) {
    await expect
      .poll(async () => (await texts(page)).slice(before).toSorted(), { timeout: 40_000 })
      .toEqual(all);
  }
  expect(await texts(lena)).toEqual(await texts(jonas));

  const row = jonas.locator('.chat-message', { hasText: 'Eins' });
  await row.hover();
  await row.getByRole('button', { name: '🔥' }).click();
  await lena.locator('.chat-reactions', { hasText: '🔥' }).waitFor();

  await playFirstSong(jonas);
  await jonas.locator('.tab-btn[data-view="chats"]').click();
  await jonas.locator('#chatSongButton').click();
  await write(jonas, 'Ab Minute zwei');
  const song = lena.locator('.chat-song');
  await lena.locator('.chat-bubble', { has: song }).getByText('Ab Minute zwei').waitFor();
  const title = (await song.locator('.row-title').textContent()) ?? '';
  await lena.locator('.tab-btn[data-view="library"]').click();
  await lena.locator('#libModeFiles').click();
  await lena.locator('#libraryRows', { hasText: title }).waitFor();
  await lena.locator('.tab-btn[data-view="chats"]').click();
  await song.getByRole('button', { name: 'Abspielen' }).click();
  await lena.locator('#dtbTitle', { hasText: title }).waitFor();

  await lena.reload();
  await openChat(lena, 'Jonas');
  expect(await lena.locator('#chatText').inputValue()).toBe('Noch nicht fertig');
});

it('leaves the reader in place while older messages come', async () => {
  const server = await launchServer({ accounts: ['lena', 'jonas'] });
  const [lena, jonas] = ['lena', 'jonas'].map((name) => server.world.account(name));
  if (!lena || !jonas) throw new Error('An account is missing');
  const dialogue = dialogueOf(server.world, lena, jonas);
  for (let index = 0; index < 400; index++) dialogue.add(jonas, `Nachricht ${index}`);
  const main = await (await launch({ server, as: 'lena' })).page('main');
  await openChat(main, 'Jonas');

  const scroll = main.locator('#chatScroll');
  await scroll.evaluate((area) => area.scrollTo(0, -area.scrollHeight));
  const place = await scroll.evaluate((area) => area.scrollTop);
  await expect.poll(async () => (await texts(main)).length).toBeGreaterThan(50);
  await main.waitForTimeout(1000);
  expect(await scroll.evaluate((area) => area.scrollTop)).toBe(place);
});
