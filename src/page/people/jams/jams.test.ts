// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import type { DiscordActivityPayload } from '../../../shared/records';
import { page, provide, state } from '../../core/page';
import '../../modules';
import { openView } from '../../frame/views/views';
import { startHost } from '../../server/api';
import { clearJamDiscordPresence, updateJamDiscordPresence } from './jam-discord';
import { leaveJam } from './jam-session';
import { jamState } from './jam-state';
import { startJams } from './jams';

const track = { id: 1, name: 'Band - Lied.mp3', uploaded_by_name: 'Mira' };
const running = {
  ok: true,
  host_name: 'Jonas',
  queue: [track],
  current_index: 0,
  playing: false,
  position_ms: 0,
};
const text = (id: string) => document.getElementById(id)?.textContent ?? '';
const answered = () => new Promise((resolve) => setTimeout(resolve));

beforeAll(startHost);
beforeEach(async () => {
  await leaveJam(true);
  openEmptyPage();
  state.currentVolumeLevel = 100;
  startJams();
});

function joinBy(input: string): Promise<unknown> {
  const field = document.getElementById('jamJoinCodeInput') as HTMLInputElement;
  field.value = input;
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  return answered();
}

it.each([
  [' ab12cd ', { ok: false, error: 'Voll' }, ['AB12CD'], 'Voll'],
  ['ab12cd', { ok: false }, ['AB12CD'], 'Ungültiger Code'],
  ['ab12cd', undefined, ['AB12CD'], 'Verbindungsfehler'],
  ['  ', { ok: true }, [], ''],
])('joins by "%s", and says what went wrong', async (input, answer, asked, status) => {
  const codes: unknown[] = [];
  provide(page, {
    request: answerWith((path, { json }) => {
      if (path !== '/api/jam/join') return { ok: true };
      codes.push((json as { code: string }).code);
      if (!answer) throw new Error('No network');
      return answer;
    }),
  });
  await joinBy(input);
  expect([codes, text('jamStatus'), jamState.inJam]).toEqual([asked, status, false]);
});

it('takes no answer any more for a jam that the user has left', async () => {
  let answer = (_: object) => {};
  const late = new Promise<object>((resolve) => (answer = resolve));
  const state = vi.fn(() => late);
  provide(page, {
    request: answerWith((path) => (path.startsWith('/api/jam/state') ? state() : { ok: true })),
  });
  await joinBy('AB12CD');
  expect([jamState.inJam, state.mock.calls.length]).toEqual([true, 1]);
  await leaveJam();
  answer({ ...running, playing: true });
  await answered();
  expect(jamState).toMatchObject({ inJam: false, code: '', queue: [], playing: false });
});

it.each([
  ['stays in a jam whose server has failed', { ok: false, httpStatus: 500 }, true],
  ['leaves a jam that has ended', { ok: false, httpStatus: 404 }, false],
])('%s', async (_, answer, stays) => {
  provide(page, {
    showToast() {},
    request: answerWith((path) => (path.startsWith('/api/jam/state') ? answer : { ok: true })),
  });
  await joinBy('AB12CD');
  expect(jamState.inJam).toBe(stays);
});

it('comes back only once the server knows of the leaving', async () => {
  const asked: string[] = [];
  let heard = () => {};
  provide(page, {
    request: answerWith((path) => {
      if (!path.startsWith('/api/jam/state')) asked.push(path.replace('/api/jam/', ''));
      return path.endsWith('/leave')
        ? new Promise<object>((resolve) => (heard = () => resolve({ ok: true })))
        : running;
    }),
  });
  await joinBy('AB12CD');
  void leaveJam();
  await joinBy('AB12CD');
  expect(asked).toEqual(['join', 'leave']);
  heard();
  await answered();
  expect([asked.at(-1), jamState.inJam]).toEqual(['join', true]);
});

it('says of songs on a slow line that they are on their way, until the jam has them', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true });
  vi.stubGlobal('fetch', async () => new Response('Musik'));
  const names = ['Eins', 'Zwei'];
  const queue: object[] = [];
  const arrive: (() => void)[] = [];
  const upload = (resolve: (answer: object) => void) =>
    arrive.push(() => {
      queue.push({ ...track, id: queue.length });
      resolve({ ok: true });
    });
  provide(state, { libraryRawFiles: names.map((name) => ({ name })) });
  provide(page, {
    showToast() {},
    request: answerWith((path) =>
      path.startsWith('/api/jam/queue') ? new Promise(upload) : { ...running, queue: [...queue] },
    ),
  });
  const found = async () => {
    await vi.advanceTimersByTimeAsync(6000);
    return [text('jamStatus'), document.getElementById('jamQueueEmpty')?.hidden || text('jamQueueNote')];
  };
  openView('jam');
  await joinBy('AB12CD');
  expect(await found()).toEqual(['', 'Noch keine Titel - füg welche hinzu.']);
  for (const index of names.keys()) {
    document.getElementById('jamAdd')?.click();
    await answered();
    document.querySelectorAll<HTMLElement>('#jamUploadList .row')[index]?.click();
    await vi.waitFor(() => expect(arrive.length).toBe(index + 1));
  }
  const [first, second] = names.map((name) => `Lade "${name}" hoch...`);
  expect(await found()).toEqual([second, second]);
  arrive[1]?.();
  await answered();
  expect(text('jamStatus')).toContain('Hinzugefügt: Zwei');
  expect(await found()).toEqual([first, true]);
  arrive[0]?.();
  await answered();
  expect(await found()).toEqual(['', true]);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('gives up a song on its way into a jam that the user leaves, and says no more of it', async () => {
  const uploads: (AbortSignal | null | undefined)[] = [];
  const song = new Promise<Response>(() => {});
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    uploads.push(signal);
    return Promise.race([
      song,
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
    ]);
  });
  provide(state, { libraryRawFiles: [{ name: 'Eins.mp3' }] });
  provide(page, { showToast() {}, request: answerWith(() => running) });
  openView('jam');
  await joinBy('AB12CD');
  document.getElementById('jamAdd')?.click();
  await answered();
  document.querySelector<HTMLElement>('#jamUploadList .row')?.click();
  expect(text('jamStatus')).toBe('Lade "Eins" hoch...');
  void leaveJam();
  await answered();
  expect([uploads.map((signal) => signal?.aborted), text('jamStatus')]).toEqual([[true], '']);
  vi.unstubAllGlobals();
});

it('lists a jam whose host has no name', async () => {
  const sessions = [{ code: 'AB12CD', host_name: null, now_playing: null, participant_count: 2 }];
  provide(page, { request: answerWith(() => ({ ok: true, sessions })) });
  openView('jam');
  await answered();
  expect(document.querySelector('#jamSessions .row-title')?.textContent).toBe('Jemand');
});

it('tells Discord of each song and each pause once, and never the cover', () => {
  const told: (DiscordActivityPayload | null)[] = [];
  vi.stubGlobal('DesktopBridge', {
    updateDiscordActivity: (activity: DiscordActivityPayload) => told.push(activity),
    clearDiscordActivity: () => told.push(null),
  });
  vi.spyOn(Date, 'now').mockReturnValue(100_500);
  const sound = Object.assign(new Audio(), { currentTime: 10 });
  Object.defineProperties(sound, { paused: { value: false }, duration: { value: 60.5 } });
  Object.assign(jamState, { code: 'AB12CD', hostName: 'Jonas', playing: true });
  updateJamDiscordPresence(track, sound);
  updateJamDiscordPresence(track, sound);
  Object.assign(jamState, { isHost: true, playing: false });
  updateJamDiscordPresence(track, sound);
  updateJamDiscordPresence(undefined, sound);
  clearJamDiscordPresence();
  const song = { details: 'Band - Lied', jamCode: 'AB12CD' };
  expect(told).toEqual([
    { ...song, state: 'Mit Jonas', startTimestamp: 90, endTimestamp: 150 },
    { ...song, state: 'Hosted eine Jam' },
    null,
  ]);
  vi.unstubAllGlobals();
});
