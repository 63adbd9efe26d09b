import { expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { launch, launchServer, playFirstSong } from './launch';

it('two programs speak to one server, which tells each what the other plays', {
  timeout: 120_000,
}, async () => {
  const server = await launchServer({ accounts: ['lena', 'jonas'] });
  const [, jonas] = await Promise.all(['lena', 'jonas'].map((as) => launch({ server, as })));
  const page = await jonas?.page('main');
  if (!page) throw new Error('Jonas has no window');
  await playFirstSong(page);
  const title = (await page.locator('#dtbTitle b').textContent()) ?? '';
  const friends = async () => (await Client.as(server, 'lena').get('/api/friends')).friends;
  const listening = { name: 'Jonas', playing: true, track: expect.stringContaining(title) };
  await expect.poll(friends).toContainEqual(expect.objectContaining(listening));
});
