// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { storeToken } from '../../core/session';
import { on } from './light-events';
import type { RemoteLightCommand } from './remote-commands';
import { rig } from './show-rig';

const { startRemoteCommands } = await vi.hoisted(async () => {
  Object.assign(window, { KavoronConfig: { serverAddress: 'http://server' } });
  return await import('./remote-commands');
});

let answer: object;
let asked: string[];

/** Has the server answer with these commands, numbered from a start. */
function send(first: number, ...commands: Partial<RemoteLightCommand>[]): void {
  const cmds = commands.map((command, index) => ({ seq: first + index, ...command }));
  answer = { ok: true, seq: first + commands.length - 1, cmds };
}

beforeEach(async () => {
  vi.useFakeTimers();
  asked = [];
  answer = { ok: true, seq: 0 };
  storeToken('token');
  provide(page, {
    showToast: vi.fn(),
    request: answerWith((path) => {
      asked.push(path);
      return answer;
    }),
  });
  Object.assign(rig.settings, { on: true, show: true, strobe: false });
});
afterEach(() => vi.useRealTimers());

it('obeys each command once, and never holds anything for ever', async () => {
  const drops = vi.fn();
  on('drop', drops);
  send(5, { type: 'flash', on: true }, { type: 'drop' }, { type: 'strobe', on: true, ms: 500 });
  startRemoteCommands();
  await vi.advanceTimersByTimeAsync(3100);
  expect([asked, rig.manual, rig.music.level]).toEqual([
    ['/api/light/poll?since=-1&chat=0'],
    expect.objectContaining({ flash: true, strobe: false }),
    2,
  ]);
  await vi.advanceTimersByTimeAsync(1000);
  expect([asked.at(-1), drops.mock.calls.length, rig.manual.flash]).toEqual([
    '/api/light/poll?since=7&chat=0',
    1,
    false,
  ]);

  send(8, { type: 'blackout', on: true }, { type: 'color', value: '#00ff00', src: 'chat', who: 'Ada' });
  await vi.advanceTimersByTimeAsync(300);
  expect([rig.manual.blackout, rig.remote.col, rig.remote.colUntil > 30]).toEqual([true, '#00ff00', true]);
  expect(page.showToast).toHaveBeenCalledExactlyOnceWith('💡 Ada: Farbe');
  await vi.advanceTimersByTimeAsync(8000);
  expect(rig.manual.blackout).toBe(false);

  answer = { ok: false, httpStatus: 404 };
  await vi.advanceTimersByTimeAsync(300);
  asked = [];
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toHaveLength(2);
  rig.settings.show = false;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked.length).toBeLessThan(4);
});
