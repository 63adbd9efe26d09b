// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { page, provide, state } from '../../core/page';
import './player-state';
import '../sound/audio-chain';
import { goOnIfCutOff, startRecovery } from './recovery';

/** What the server does when it is asked for a song, and what becomes of the song then. */
let answer: () => Response = () => new Response();
let plays = false;
/** What the element says of a song that doesn't come. */
let code = 2;

/** Fails or sounds as soon as it is to play. */
const audio = {
  src: 'https://server/1',
  paused: false,
  readyState: 0,
  currentTime: 0,
  error: null as object | null,
};
const tell = (type: string) => state.audioEl.dispatchEvent(new Event(type));
function load(): void {
  Object.assign(
    audio,
    plays ? { error: null, readyState: 4 } : { error: { code, message: '' }, readyState: 0 },
  );
  tell(plays ? 'playing' : 'error');
}
Object.defineProperties(state.audioEl, {
  ...Object.fromEntries(
    Object.keys(audio).map((key) => [
      key,
      { get: () => Reflect.get(audio, key), set: (value: unknown) => Reflect.set(audio, key, value) },
    ]),
  ),
  load: { value: () => Object.assign(audio, { currentTime: 0, paused: true }) },
  play: {
    async value() {
      audio.paused = false;
      load();
    },
  },
  pause: {
    value() {
      audio.paused = true;
      tell('pause');
    },
  },
});
vi.stubGlobal('MediaError', { MEDIA_ERR_NETWORK: 2 });
vi.stubGlobal('fetch', async () => answer());
vi.useFakeTimers();

const said: string[] = [];
provide(page, {
  showToast: (text) => said.push(text),
  async playNextInQueue() {
    said.push('next');
    plays = true;
    load();
  },
});
startRecovery();

const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * 60_000);

beforeEach(() => {
  state.audioEl.pause();
  said.length = 0;
  Object.assign(state, { currentQueue: ['A', 'B'], currentIndex: 0, currentTrackName: 'A' });
  Object.assign(audio, { paused: false, currentTime: 90 });
  plays = false;
  code = 2;
});

/** The music breaks off, and the server answers like this from then on. */
function breakOff(outage: typeof answer): void {
  answer = outage;
  load();
}

it.each([
  ['is away', () => new Response('', { status: 503 })],
  [
    "can't be reached",
    () => {
      throw new TypeError('Failed to fetch');
    },
  ],
  ['has an error page for everything', () => new Response('', { headers: { 'Content-Type': 'text/html' } })],
])('waits for a server that %s, and goes on from where the music broke off', async (_, outage) => {
  breakOff(outage);
  await pass(5);
  expect([audio.paused, said.length]).toEqual([false, 1]);
  plays = true;
  await pass(0.2);
  expect([audio.currentTime, audio.error, said.length]).toEqual([90, null, 1]);
});

it('waits no longer than anybody would, until the user asks', async () => {
  breakOff(() => new Response('', { status: 503 }));
  await pass(20);
  expect([audio.paused, said.at(-1)]).toEqual([true, expect.stringContaining('mit ▶ geht es weiter')]);
});

it.each([
  ['breaks at the same place each time', 2, 'bricht immer wieder ab'],
  ["can't be played", 4, 'ist beschädigt und lässt sich nicht abspielen'],
])('leaves a song for the next one that %s, and says so', async (_, failure, text) => {
  code = failure;
  breakOff(() => new Response('', { status: 206, headers: { 'Content-Type': 'audio/flac' } }));
  await pass(1);
  expect(said).toEqual([expect.stringContaining(text), 'next']);
});

it.each<[when: string, minutes: number, meanwhile: () => unknown, goesOn: boolean]>([
  ['soon', 0.5, () => {}, true],
  ['late', 2, () => {}, false],
  ['after the user has pressed play', 0.5, () => tell('play'), false],
])('ends with a last song that fails, unless others come behind it: %s', async (_, minutes, act, goesOn) => {
  state.currentIndex = 1;
  code = 4;
  breakOff(() => new Response('', { status: 206, headers: { 'Content-Type': 'audio/flac' } }));
  await pass(0.1);
  expect([audio.paused, said]).toEqual([true, [expect.stringContaining('ist beschädigt')]]);
  act();
  await pass(minutes);
  state.currentQueue = ['A', 'B', 'C'];
  await goOnIfCutOff();
  expect(said.includes('next')).toBe(goesOn);
});

it('goes on with a song that got another name while it played', async () => {
  state.currentTrackName = 'Neu';
  breakOff(() => {
    plays = true;
    return new Response('', { status: 404 });
  });
  await pass(1);
  expect([audio.src, audio.currentTime, said]).toEqual([expect.stringContaining('/Neu?'), 90, []]);
});

it('gives a song that had recovered its attempts again when it is chosen later', async () => {
  const song = 'kavoron-media://track/1/A?';
  const healSoon = () => {
    plays = true;
    return new Response('', { status: 206, headers: { 'Content-Type': 'audio/flac' } });
  };
  code = 4;
  for (const _ of ['first', 'later']) {
    Object.assign(audio, { src: song, currentTime: 0 });
    plays = false;
    breakOff(healSoon);
    await pass(0.1);
  }
  expect([audio.src, audio.error, said]).toEqual([`${song}&anew=1`, null, []]);
});
