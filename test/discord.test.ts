import { expect, onTestFinished, test } from 'vitest';
import { startDiscordApp } from '../dev/stand-ins/discord-app';
import { launch } from './launch';

test.skipIf(process.platform === 'win32')('Discord shows what a page reports', async () => {
  const discord = await startDiscordApp();
  onTestFinished(() => discord.stop());
  const program = await launch({ env: { XDG_RUNTIME_DIR: discord.folder, KAVORON_DISCORD_ID: '1234' } });
  const page = await program.page('main');
  await expect.poll(() => discord.received).toHaveLength(1);

  await page.evaluate(() => {
    window.DesktopBridge?.updateDiscordActivity({ details: 'Nachtflug', jamCode: 'AB12' });
    window.DesktopBridge?.clearDiscordActivity();
  });
  const buttons = [{ label: 'Gemeinsam hören', url: `${program.server.address}/jam/AB12` }];
  await expect
    .poll(() => discord.received.map(({ message }) => message))
    .toEqual([
      { v: 1, client_id: '1234' },
      expect.objectContaining({
        cmd: 'SET_ACTIVITY',
        args: {
          pid: expect.any(Number),
          activity: expect.objectContaining({ type: 2, details: 'Nachtflug', buttons }),
        },
      }),
      expect.objectContaining({ cmd: 'SET_ACTIVITY', args: { pid: expect.any(Number) } }),
    ]);
});
