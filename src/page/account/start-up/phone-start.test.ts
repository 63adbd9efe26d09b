// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { openEmptyPage } from '../../../../test/page';

vi.mock('../../music/library/refresh-library');

it('gives a new phone app its server before the sign-in, and asks for a music folder', async () => {
  vi.useFakeTimers();
  const calls: string[] = [];
  const method =
    (name: string, reply: object) =>
    (...args: string[]) => {
      calls.push([name, ...args.slice(0, -1)].join(' '));
      setTimeout(() => Reflect.get(window, args.at(-1) ?? '')(JSON.stringify(reply)), 10);
    };
  Object.assign(window, {
    KavoronConfig: { serverAddress: '', mainServerIp: '10.0.0.7' },
    Android: {
      getServerConfig: method('getServerConfig', { ok: true, ip: '' }),
      setServer: method('setServer', { ok: true }),
      authMe: method('authMe', { ok: false }),
      getDownloadState: method('getDownloadState', { ok: true, running: false }),
      hasMusicFolder: method('hasMusicFolder', { ok: true, has: false }),
      pickMusicFolder: method('pickMusicFolder', { ok: true }),
    },
  });
  openEmptyPage();
  (await import('../../server/api')).startHost();
  (await import('../sign-in/sign-in')).startSignIn();
  const { refreshLibrary } = await import('../../music/library/refresh-library');

  (await import('./start-up')).startUp();
  await vi.advanceTimersByTimeAsync(500);
  expect(calls).toEqual([
    'hasMusicFolder',
    'getDownloadState',
    'getServerConfig',
    'setServer 10.0.0.7 7432',
    'authMe',
  ]);
  await vi.advanceTimersByTimeAsync(50);
  expect(calls.at(-1)).toBe('pickMusicFolder');
  expect(refreshLibrary).toHaveBeenCalledWith();
  vi.useRealTimers();
});
