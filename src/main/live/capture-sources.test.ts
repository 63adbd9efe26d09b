import { pathToFileURL } from 'node:url';
import type { DisplayMediaRequestHandlerHandlerRequest, Streams } from 'electron';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { mainPageFile } from '../pages';
import { startCaptureSources } from './capture-sources';

type Grant = (
  request: Pick<DisplayMediaRequestHandlerHandlerRequest, 'frame'>,
  callback: (streams: Streams | null) => void,
) => void;

const system = vi.hoisted(() => ({
  sources: [] as { id: string; name: string }[],
  asks: new Map<string, (event: object, ...args: unknown[]) => unknown>(),
  grant: undefined as Grant | undefined,
}));
vi.mock('electron', () => ({
  BrowserWindow: { getAllWindows: () => [] },
  desktopCapturer: {
    getSources: async () =>
      system.sources.map((source) => ({
        ...source,
        thumbnail: { isEmpty: () => source.name === 'Kavoron', toDataURL: () => 'data:image/png;base64,' },
      })),
  },
  ipcMain: { handle: (name: string, ask: () => unknown) => system.asks.set(name, ask), on() {} },
  session: { defaultSession: { setDisplayMediaRequestHandler: (grant: Grant) => (system.grant = grant) } },
}));

const url = pathToFileURL(mainPageFile).href;
const ownFrame = { url, parent: null };
const ask = (name: string, ...args: unknown[]) => system.asks.get(name)?.({ senderFrame: ownFrame }, ...args);

/** What the page gets: the picture's source, and its sound. */
async function capture(frame: object = ownFrame): Promise<(string | undefined)[] | null> {
  const streams = await new Promise<Streams | null>((resolve) => system.grant?.({ frame } as never, resolve));
  return streams && [(streams.video as { name: string }).name, streams.audio as string | undefined];
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { platform } = process;
  Object.defineProperty(process, 'platform', { value: 'win32' });
  onTestFinished(() => {
    vi.useRealTimers();
    Object.defineProperty(process, 'platform', { value: platform });
  });
  system.sources = [
    { id: 'window:1:0', name: 'Kavoron' },
    { id: 'window:2:0', name: 'Decks' },
    { id: 'screen:1:0', name: 'Kavoron' },
  ];
  startCaptureSources();
});

test('the program offers all screens, and the windows of others', async () => {
  const screen = { id: 'screen:1:0', name: 'Kavoron', screen: true, thumb: null };
  const window = { id: 'window:2:0', name: 'Decks', screen: false, thumb: 'data:image/png;base64,' };
  expect(await ask('onairSources')).toEqual([window, screen]);
});

test('only what was picked goes live', async () => {
  await ask('onairPick', 'window:2:0', false);
  expect(await capture()).toEqual(['Decks', undefined]);

  // The window has closed since, and the screen must not take its place.
  system.sources = system.sources.filter(({ name }) => name !== 'Decks');
  expect(await capture()).toBeNull();

  await ask('onairPick', null, true);
  expect(await capture()).toEqual(['Kavoron', 'loopback']);
});

test('pages that others put into the program capture nothing', async () => {
  await ask('onairPick', 'window:2:0', true);
  for (const frame of [{ url: 'https://example.org/', parent: null }, { url, parent: ownFrame }, null]) {
    expect(await capture(frame as object)).toBeNull();
  }
});

test.each<[string, number, (() => unknown) | undefined, string]>([
  ['gets the sound with the first screen', 9000, undefined, 'Kavoron'],
  ['is forgotten after ten seconds', 11_000, undefined, 'Decks'],
  ['gives way to a later pick', 1000, () => ask('onairPick', 'window:2:0', true), 'Decks'],
])('the light show %s', async (_, delay, meanwhile, picture) => {
  await ask('onairPick', 'window:2:0', true);
  expect(await ask('lichtLoopbackArm')).toBe(true);
  vi.advanceTimersByTime(delay);
  await meanwhile?.();
  expect(await capture()).toEqual([picture, 'loopback']);
  expect(await capture()).toEqual(['Decks', 'loopback']);
});
