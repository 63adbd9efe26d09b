import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type DiscordApp, startDiscordApp } from '../../../dev/stand-ins/discord-app';
import { buildActivity, DiscordPresence } from './discord-activity';

const server = 'https://music.example';
const plain = {
  type: 2,
  details: 'Nachtflug',
  timestamps: {},
  assets: {
    large_image: 'kavoron_logo',
    large_text: 'Nachtflug',
    small_image: 'kavoron_logo',
    small_text: 'Kavoron',
  },
  instance: false,
};

test.each([
  ['only a title', { details: 'Nachtflug' }, plain],
  [
    'a playing track',
    {
      details: 'Nachtflug',
      state: 'Mondkinder',
      startTimestamp: 100,
      endTimestamp: 300,
      artUrl: 'https://a.example/cover',
      listenUrl: 'https://a.example/listen',
    },
    {
      ...plain,
      state: 'Mondkinder',
      timestamps: { start: 100, end: 300 },
      assets: { ...plain.assets, large_image: 'https://a.example/cover' },
      buttons: [{ label: 'Auf Kavoron anhören', url: 'https://a.example/listen' }],
    },
  ],
  [
    'a jam before a public page',
    { details: 'Nachtflug', jamCode: 'AB12', listenUrl: 'https://a.example/listen' },
    { ...plain, buttons: [{ label: 'Gemeinsam hören', url: `${server}/jam/AB12` }] },
  ],
  [
    'addresses that are not https',
    { details: 'Nachtflug', artUrl: 'http://a.example/cover', listenUrl: 'http://a.example/listen' },
    plain,
  ],
  [
    'nothing',
    { details: '', state: '', startTimestamp: 0 },
    { ...plain, details: 'Kavoron', assets: { ...plain.assets, large_text: 'Kavoron' } },
  ],
])('builds the activity for %s', (_, payload, activity) => {
  expect(buildActivity(payload, server)).toEqual(activity);
});

async function startDiscord(): Promise<DiscordApp> {
  const discord = await startDiscordApp();
  vi.stubEnv('XDG_RUNTIME_DIR', discord.folder);
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    await discord.stop();
  });
  return discord;
}

test('Discord receives the login, the activity and its end', async () => {
  const discord = await startDiscord();
  const presence = new DiscordPresence(server);
  presence.show({ details: 'Zu früh' });
  await presence.connect('1234');
  presence.show({ details: 'Nachtflug' });
  presence.clear();
  presence.close();
  await expect.poll(() => discord.received).toHaveLength(3);
  expect(discord.received).toMatchObject([
    { kind: 0, message: { v: 1, client_id: '1234' } },
    { kind: 1, message: { cmd: 'SET_ACTIVITY', args: { pid: process.pid, activity: plain } } },
    { kind: 1, message: { cmd: 'SET_ACTIVITY', args: { pid: process.pid } } },
  ]);
  expect(discord.received[2]?.message['args']).not.toHaveProperty('activity');
});

test('after a broken connection Discord shows again what plays by then', async () => {
  const discord = await startDiscord();
  const presence = new DiscordPresence(server);
  await presence.connect('1234');
  onTestFinished(() => presence.close());
  presence.show({ details: 'Mondkinder' });
  await expect.poll(() => discord.received).toHaveLength(2);
  discord.hangUp();
  presence.show({ details: 'Nachtflug' });
  await expect.poll(() => discord.received, { timeout: 5000 }).toHaveLength(4);
  expect(discord.received.slice(2)).toMatchObject([
    { kind: 0, message: { client_id: '1234' } },
    { kind: 1, message: { args: { activity: plain } } },
  ]);
});

test('the program goes on when Discord is missing or ends', async () => {
  vi.stubEnv('XDG_RUNTIME_DIR', tmpdir());
  const lonely = new DiscordPresence(server);
  await lonely.connect('1234');
  lonely.show({ details: 'Nachtflug' });

  const discord = await startDiscord();
  const presence = new DiscordPresence(server);
  await presence.connect('1234');
  await discord.stop();
  // Written to a socket that nobody reads any more; its failure would end this test run.
  presence.show({ details: 'Nachtflug' });
  await new Promise((resolve) => setTimeout(resolve, 50));
  presence.show({ details: 'Nachtflug' });
  presence.close();
});

test('the program leaves whoever announces a packet larger than any of Discord', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-imposter-'));
  vi.stubEnv('XDG_RUNTIME_DIR', folder);
  const imposter = createServer();
  onTestFinished(async () => {
    vi.unstubAllEnvs();
    imposter.close();
    await rm(folder, { recursive: true, force: true });
  });
  imposter.listen(join(folder, 'discord-ipc-0'));
  await once(imposter, 'listening');
  const presence = new DiscordPresence(server);
  const login = presence.connect('1234');
  const [socket] = (await once(imposter, 'connection')) as [Socket];
  socket.on('error', () => {});
  socket.resume();
  // A message of 4 GB, of which nothing more follows.
  socket.write(Buffer.from([1, 0, 0, 0, 255, 255, 255, 255]));
  await once(socket, 'close');
  await login;
});
