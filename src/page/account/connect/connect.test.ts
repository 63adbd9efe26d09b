// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { setAuthUser, storeToken } from '../../core/session';
import type { ConnectDevice, ConnectState } from '../../facades/account';
import { startPlayerBars } from '../../player/bars/player-bars';
import { endSources, type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { playFrom, playPrevInQueue, togglePlay } from '../../player/playback/transport';
import { enqueue, playQueue, removeFromQueue } from '../../player/queue/change-queue';
import { toggleShuffle } from '../../player/queue/shuffle-and-repeat';
import { startHost } from '../../server/api';
import { append, html } from '../../ui/markup/markup';
import { startConnect } from './connect';
import { connect, tellConnectChange } from './connect-state';
import type { AlexaStatus, EchoEntry } from './echo/echo-state';
import { setEchoLevel } from './echo/echo-volume';
import { playHere, transferTo } from './moving';
import { loadData } from './queue-excerpt';
import { remotePosition } from './remote-state';

vi.useFakeTimers();

/** Plays nothing, but behaves as the media element of a browser does. */
const audio = { paused: true, ended: false, currentTime: 0, duration: 200, volume: 1 };
Object.defineProperties(state.audioEl, {
  ...Object.fromEntries(
    Object.keys(audio).map((key) => [
      key,
      { get: () => Reflect.get(audio, key), set: (value: unknown) => Reflect.set(audio, key, value) },
    ]),
  ),
  pause: { value: () => Object.assign(audio, { paused: true }) },
  load: { value() {} },
});

const here: [operation: string, ...values: unknown[]][] = [];
const inOwnPlayer =
  (operation: string, paused = audio.paused) =>
  async (...values: unknown[]) => {
    here.push([operation, ...values]);
    audio.paused = paused;
    return { ok: true };
  };

openEmptyPage();
append(document.body, html`<p id="fsArtist"></p><button id="dtbVolBtn"></button><div id="dtbVolPop"></div>`);
startHost();
provide(API, {
  async setQueue(names, index) {
    here.push(['setQueue', names.join(''), index]);
    state.currentTrackName = names[index] ?? null;
    state.audioEl.src = `http://localhost/${names[index]}`;
    Object.assign(audio, { paused: false, currentTime: 0 });
    return { ok: true };
  },
  updateQueue: inOwnPlayer('updateQueue'),
  pause: inOwnPlayer('pause', true),
  resume: inOwnPlayer('resume', false),
  stop: inOwnPlayer('stop', true),
  next: inOwnPlayer('next'),
  prev: inOwnPlayer('prev'),
  seek: inOwnPlayer('seek'),
  setVolume: inOwnPlayer('setVolume'),
  getVolume: async () => ({ ok: true, level: 100 }),
  setRepeatMode: inOwnPlayer('setRepeatMode'),
  playerState: async () => ({
    ok: true,
    current: state.currentTrackName ?? '',
    playing: !audio.paused,
    position_ms: audio.currentTime * 1000,
    duration_ms: 200_000,
    finished: false,
    art: '',
  }),
});
startPlayerBars();
provide(page, {
  renderQueuePanel() {},
  renderNowPlaying: async () => {},
  showToast: (text) => void notices.push(text),
});

const notices: string[] = [];
const sent: { target: string; type: string; data: object }[] = [];
let devices: ConnectDevice[] = [];
let active: string | null = null;
let commands: object[] = [];
let alexa: Partial<AlexaStatus> = {};
const asked: object[] = [];
/** Milliseconds that the next commands take on their way. */
let delays: number[] = [];
/** What this device said last. */
let reported: ConnectState;
/** Milliseconds that the devices' reports take. */
let lateness = 0;

const playback = (changes: Partial<ConnectState> = {}): ConnectState => ({
  track_name: 'B',
  position_ms: 0,
  position_now_ms: 50_000,
  duration_ms: 200_000,
  playing: true,
  volume: 0.5,
  queue: [...'ABC'],
  queue_index: 1,
  shuffle: false,
  repeat: 'off',
  ...changes,
});
const phone = (changes?: Partial<ConnectState>, device_id = 'phone'): ConnectDevice => ({
  device_id,
  name: `Das ${device_id}`,
  platform: 'ios',
  state: playback(changes),
});

async function takeCommand({ target_device_id: target, type, data }: Record<string, unknown>) {
  const delay = delays.shift();
  if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
  sent.push({ target, type, data } as (typeof sent)[number]);
  if (target === 'mute') throw new Error('No network');
  return target === 'refuser' ? { ok: false, error: 'Nein' } : { ok: true };
}

provide(page, {
  request: answerWith((path, { json }) => {
    if (path === '/api/connect/heartbeat') {
      reported = (json as { state: ConnectState }).state;
      const reply = { ok: true, devices, active_device_id: active, commands: commands.splice(0) };
      return lateness ? new Promise((resolve) => setTimeout(resolve, lateness, reply)) : reply;
    }
    if (path === '/api/connect/command') return takeCommand(json as Record<string, unknown>);
    if (path === '/api/alexa/status') return { ok: true, ...alexa };
    if (path === '/api/alexa/remote') asked.push(json as object);
    if (path === '/api/alexa/handover') return { ok: true, skipped: 3, hint: 'Sag es Alexa' };
    return { ok: true };
  }),
});
storeToken('abc');
startConnect();

const shown = async () => {
  const { current, playing, position_ms } = await API.playerState();
  return [current, playing, position_ms];
};
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const steer = async (device = phone()) => {
  [devices, active] = [[device], device.device_id];
  await pass(5000);
  expect(connect.controlling?.device_id).toBe(device.device_id);
};

beforeEach(async () => {
  [devices, active, alexa] = [[], null, { amazon_linked: true, echos: [] }];
  lateness = 0;
  await pass(9000);
  endSources();
  Object.assign(audio, { paused: true, ended: false, currentTime: 0 });
  Object.assign(state, { currentQueue: [], currentIndex: -1, baseQueue: [], currentTrackName: null });
  Object.assign(state, { shuffleOn: false, repeatMode: 'off' });
  connect.userDetached = false;
  for (const list of [notices, sent, here, asked]) list.length = 0;
});

describe('while another device plays', () => {
  it('the player shows it, unless something plays here', async () => {
    await playQueue(['X']);
    [devices, active] = [[phone()], 'phone'];
    await pass(5000);
    expect(connect.controlling).toBeNull();
    await API.pause();
    await pass(2500);
    expect(connect.controlling?.name).toBe('Das phone');
    expect(state).toMatchObject({ currentTrackName: 'B', currentQueue: [...'ABC'], currentIndex: 1 });
  });

  it('what the user asks for stays, until the device has had its time', async () => {
    await steer();
    await togglePlay();
    await pass(1500);
    expect((await shown())[1]).toBe(false);
    expect(sent).toEqual([{ target: 'phone', type: 'pause', data: {} }]);
    await pass(2500);
    expect((await shown())[1]).toBe(true);

    await playQueue([...'XYZ'], 2);
    await pass(1500);
    expect(await shown()).toEqual(['Z', true, 1500]);
    expect(state.currentQueue).toEqual([...'XYZ']);
    devices = [phone({ track_name: 'Z', queue: [...'XYZ'], queue_index: 2, position_now_ms: 300 })];
    await pass(4000);
    expect((await shown())[0]).toBe('Z');
    expect(here).toEqual([]);
  });

  it('a report from before does not undo it, however late it comes', async () => {
    await steer();
    lateness = 4000;
    await pass(1200);
    await togglePlay();
    devices = [phone({ playing: false })];
    for (let i = 0; i < 8; i++) {
      await pass(1000);
      expect((await shown())[1]).toBe(false);
    }
  });

  it('a skip shows as soon as the device tells of it', async () => {
    await steer();
    await page.playNextInQueue();
    devices = [phone({ track_name: 'C', queue_index: 2, position_now_ms: 100 })];
    await pass(1300);
    expect([(await shown())[0], state.currentIndex]).toEqual(['C', 2]);
  });

  it('sends it what changes the queue', async () => {
    await steer();
    await playQueue([...'ABC'], 2);
    await enqueue('D', 'next');
    await enqueue('E', 'end');
    await removeFromQueue(0);
    expect(state.currentQueue).toEqual([...'ABCDE']);
    expect(notices.at(-1)).toContain('Auf Das phone lassen sich Songs nur hinzufügen');
    toggleShuffle();
    await pass(10);
    expect(sent.map(({ type, data }) => [type, data])).toEqual([
      ['jump', { index: 2 }],
      ['add', { track: 'D', next: true }],
      ['add', { track: 'E', next: false }],
      ['shuffle', { value: true }],
    ]);
  });

  it('shuffles its queue, also when that is too long for its report', async () => {
    await steer(phone({ track_name: 'Z', queue_index: 700 }));
    toggleShuffle();
    expect(sent).toMatchObject([{ type: 'shuffle', data: { value: true } }]);
  });

  it('plays the song that was chosen, whatever order it has shuffled its queue into', async () => {
    await steer();
    toggleShuffle();
    await enqueue('D', 'end');
    const queue = [...state.currentQueue];
    await playFrom(2);
    await pass(10);
    expect(sent.at(-1)).toMatchObject({ type: 'load', data: { queue, queue_index: 2, shuffle: true } });
    devices = [phone({ track_name: queue[2] ?? '', queue: [...'DBCA'], queue_index: 0, shuffle: true })];
    await pass(6000);
    await playFrom(1);
    expect(sent.at(-1)).toMatchObject({ type: 'jump', data: { index: 1 } });
  });

  it('gets the commands in their order, on a slow line too', async () => {
    await steer();
    delays = [2000];
    await page.playNextInQueue();
    await API.pause();
    await pass(2500);
    expect(sent.map(({ type }) => type)).toEqual(['next', 'pause']);
    expect((await shown())[1]).toBe(false);
  });

  it('sends the last volume of a drag', async () => {
    await steer();
    for (const level of [10, 20, 30]) void API.setVolume(level);
    expect(await API.getVolume()).toMatchObject({ level: 30 });
    await pass(200);
    expect(sent).toEqual([{ target: 'phone', type: 'volume', data: { value: 0.3 } }]);
  });

  it('the own queue is back when the device is gone, left, or something else plays here', async () => {
    const ends = [
      () => {
        devices = [];
      },
      () => window.KavoronConnect?.disconnect(),
      () => startSource({ kind: 'radio', end() {}, served: {} }),
    ];
    for (const end of ends) {
      await playQueue([...'XY'], 1);
      await API.pause();
      connect.userDetached = false;
      await steer();
      end();
      await pass(3000);
      expect(connect.controlling).toBeNull();
      expect(state).toMatchObject({ currentTrackName: 'Y', currentQueue: [...'XY'], currentIndex: 1 });
      endSources();
    }
    expect(notices).toEqual(['Das phone ist nicht mehr erreichbar']);
  });

  it('a song that is sung comes here with its queue, and goes on where the studio ends', async () => {
    await steer();
    const studio: PlaybackSource = { kind: 'karaoke', end() {}, served: {} };
    startSource(studio);
    expect(connect.controlling).toBeNull();
    expect(state).toMatchObject({ currentTrackName: 'B', currentQueue: [...'ABC'], currentIndex: 1 });
    sourceEnded(studio);
    const { currentTime } = audio;
    expect(currentTime).toBeGreaterThanOrEqual(50);
    await API.resume();
    expect([here, audio.currentTime]).toEqual([[['setQueue', 'ABC', 1]], currentTime]);
  });

  it.each([
    ['is listed, but was closed a moment ago', () => {}],
    [
      'was stopped before that',
      () => {
        devices = [phone({ track_name: '', playing: false, queue: [] })];
      },
    ],
    [
      'has gone meanwhile',
      () => {
        devices = [];
      },
    ],
  ])('a song that it never takes plays here, in its queue: the device %s', async (_, leave) => {
    await steer();
    await playQueue([...'XYZ'], 1);
    await enqueue('N', 'next');
    await pass(3000);
    expect(await shown()).toEqual(['Y', true, 3000]);
    leave();
    await pass(9000);
    expect(here.at(-1)).toEqual(['setQueue', 'XYNZ', 1]);
    expect([connect.controlling, state.currentTrackName]).toEqual([null, 'Y']);
  });

  it('a long shuffled list that it never takes keeps its order without shuffle', async () => {
    const list = Array.from({ length: 500 }, (_, index) => `${index}`);
    await steer();
    state.shuffleOn = true;
    await playQueue(list.toReversed(), 1, list);
    devices = [];
    await pass(8000);
    expect([state.currentTrackName, state.baseQueue]).toEqual(['498', list]);
  });

  /** The device plays a song from a second on, and tells of it until another one. */
  const playThere = async (track_name: string, from: number, to: number) => {
    for (let ms = from * 1000; ms < to * 1000; ms += 1000) {
      devices = [phone({ track_name, position_ms: ms, position_now_ms: ms })];
      await pass(1000);
    }
  };

  it.each<[string, from: number, shownWithin: number, goOn: () => unknown]>([
    ['goes back', 0, 4, playPrevInQueue],
    ['chooses the former song in the queue', 0, 4, () => playFrom(1)],
    ['chooses a list that begins with the former song', 0, 4, () => playQueue([...'BXY'])],
    ['begins the former song anew and jumps ahead', 90, 4, () => playFrom(1).then(() => API.seek(90_000))],
    ['goes back at the device itself', 0, 13, () => {}],
  ])('counts as there when the chosen song was never heard of, for the user %s', async (...steps) => {
    const [, from, shownWithin, goOn] = steps;
    await steer();
    await playFrom(2);
    await pass(300);
    await goOn();
    await playThere('B', from, from + shownWithin);
    expect((await shown())[0]).toBe('B');
    await playThere('B', from + shownWithin, from + 20);
    expect([here, notices.filter((text) => text.includes('erreichbar'))]).toEqual([[], []]);
    expect(connect.controlling?.device_id).toBe('phone');
  });

  it('has its time for a chosen song only when the slow server has taken that', async () => {
    await steer();
    delays = [4000];
    lateness = 4000;
    await playFrom(2);
    for (let second = 0; second < 20; second++) {
      if (second === 10) devices = [phone({ track_name: 'C', queue_index: 2, position_now_ms: 0 })];
      await pass(1000);
      expect([(await shown())[0], here]).toEqual(['C', []]);
    }
  });

  it.each([true, false])(
    'has its time for a chosen song while it reports slowly: it played, %s',
    async (playing) => {
      await steer();
      devices = [phone({ playing })];
      await pass(3000);
      await playFrom(2);
      const seen = new Set<unknown>();
      // It hears of the song with the first of these reports, and tells of it with the second.
      for (const track_name of 'BC') {
        for (let second = 0; second < 4; second++) {
          await pass(1000);
          seen.add((await shown())[0]);
        }
        devices = [
          phone({ track_name, playing: playing || track_name === 'C', position_ms: playing ? 4000 : 0 }),
        ];
      }
      await pass(4000);
      seen.add((await shown())[0]);
      expect([[...seen], connect.controlling?.device_id, here]).toEqual([['C'], 'phone', []]);
    },
  );

  it('the copy for lights is behind it by their delay, which the user may change', async () => {
    const sound = { time: 0, at: 0 };
    let copy: HTMLAudioElement | undefined;
    class Copy extends Audio {
      constructor() {
        super();
        copy = Object.defineProperties(this, {
          readyState: { value: 4 },
          currentTime: {
            get: () => sound.time + (Date.now() - sound.at) / 1000,
            set: (time: number) => Object.assign(sound, { time, at: Date.now() }),
          },
        });
      }
    }
    const node = { connect: (next: unknown) => next };
    vi.stubGlobal('Audio', Copy);
    vi.stubGlobal(
      'GainNode',
      class {
        connect() {}
      },
    );
    const audioCtx = { createMediaElementSource: () => node, async resume() {}, async suspend() {} };
    Object.assign(state, { audioCtx, pcAnalyser: {} });
    const cfg = { on: true, audioSrc: 'kavoron', remoteDelay: 150 };
    vi.stubGlobal('KavoronLicht', { cfg });
    const delay = () => Math.round(remotePosition() - (copy?.currentTime ?? 0) * 1000);
    await steer();
    copy?.dispatchEvent(new Event('loadedmetadata'));
    expect(delay()).toBe(150);
    cfg.remoteDelay = 60;
    await pass(1000);
    expect(delay()).toBe(60);
    vi.unstubAllGlobals();
  });

  it('nothing of the former user comes back', async () => {
    setAuthUser({ id: 1, name: 'Lena', email: '' });
    await playQueue([...'XY']);
    await API.pause();
    await steer();
    setAuthUser({ id: 2, name: 'Jonas', email: '' });
    expect(connect).toMatchObject({ controlling: null, saved: null });
    expect(state.currentQueue).toEqual([]);
  });
});

describe('the music moves', () => {
  it('from here to a device, with the wanted part of a long queue', async () => {
    const names = Array.from({ length: 900 }, (_, index) => `${index}`);
    await playQueue(names, 700);
    audio.currentTime = 12.3;
    devices = [phone({ playing: false, track_name: '' })];
    await pass(2500);
    transferTo(devices[0] as ConnectDevice);
    const [command] = sent;
    expect(command).toMatchObject({
      target: 'phone',
      type: 'load',
      data: { position_ms: 12_300, playing: true },
    });
    const { queue, queue_index } = { ...command?.data } as ReturnType<typeof loadData>;
    expect([queue.length, queue[queue_index]]).toEqual([400, '700']);
    expect(audio.paused).toBe(true);
    await pass(2000);
    expect(await shown()).toEqual(['700', true, 14_300]);
    expect(state.currentQueue).toEqual(queue);
  });

  it('from device to device and here, at its second', async () => {
    await steer();
    devices = [phone(), phone({ playing: false, track_name: '' }, 'tablet')];
    await pass(1300);
    sent.length = 0;
    transferTo(devices[1] as ConnectDevice);
    // The phone still plays, and the server still takes it for the active one.
    await pass(2000);
    expect(connect.controlling?.device_id).toBe('tablet');
    expect(sent.map(({ target, type }) => [target, type])).toEqual([
      ['tablet', 'load'],
      ['phone', 'pause'],
    ]);
    const [, , position] = await shown();
    playHere();
    expect(sent.at(-1)).toMatchObject({ target: 'tablet', type: 'pause' });
    expect(here.at(-1)).toEqual(['setQueue', 'ABC', 1]);
    expect(audio.currentTime * 1000).toBe(position);
  });

  it.each([
    ['goes on where it was when a device refuses it', 'refuser', true],
    ['waits where it was when nobody knows whether the device plays it', 'mute', false],
  ])('%s', async (_, name, playing) => {
    const target = phone({ playing: false, track_name: '' }, name);
    await playQueue([...'XY'], 1);
    transferTo(target);
    await pass(10);
    expect(await shown()).toEqual(['Y', playing, 0]);
    expect(connect.controlling).toBeNull();

    await API.pause();
    await steer();
    transferTo(target);
    await pass(10);
    expect(connect.controlling?.device_id).toBe('phone');
    expect((await shown()).slice(0, 2)).toEqual(['B', playing]);
    expect(sent.filter(({ target }) => target === 'phone').map(({ type }) => type)).toEqual(
      playing ? ['pause', 'play'] : ['pause'],
    );
  });

  it('only where a device can take it: a station goes on here, unless the device plays something', async () => {
    const station = { kind: 'radio' as const, end: vi.fn(), served: {} };
    startSource(station);
    transferTo(phone({ playing: false }));
    expect([station.end.mock.calls.length, connect.controlling, notices.length]).toEqual([0, null, 1]);
    transferTo(phone());
    expect([station.end.mock.calls.length, connect.controlling?.device_id]).toEqual([1, 'phone']);
  });

  it('with the songs around the one that plays, however long the list is', async () => {
    const names = Array.from({ length: 10_000 }, (_, index) => `${index}`);
    await playQueue(names, 1637);
    await pass(2500);
    await API.pause();
    await steer(phone(reported));
    expect(state.currentQueue.slice(state.currentIndex, state.currentIndex + 2)).toEqual(['1637', '1638']);
    await playFrom(state.currentIndex + 1);
    expect(sent.at(-1)).toMatchObject({ type: 'jump', data: { index: 1638 } });
    playHere();
    expect(state.currentQueue.slice(state.currentIndex, state.currentIndex + 2)).toEqual(['1638', '1639']);
  });

  it.each([
    [{}, [...'ABC'], 1],
    [{ queue_index: 0 }, [...'ABC'], 1],
    [{ queue_index: 450, track_name: 'Z' }, [...'ZABC'], 0],
    [{ queue: [], queue_index: 3 }, ['B'], 0],
  ])('with the song that plays, whatever the queue says: %o', (changes, queue, queue_index) => {
    expect(loadData(playback(changes))).toMatchObject({ queue, queue_index });
  });
});

describe('other devices ask this one', () => {
  const ask = async (type: string, data?: object) => {
    commands = [{ type, data }];
    await pass(2500);
  };

  it.each<[type: string, data: object, effect: object]>([
    ['load', { queue: [...'XYZ'], queue_index: 9 }, { currentTrackName: 'Z' }],
    ['load', { queue: [] }, { currentTrackName: 'A' }],
    ['load', { queue: null }, { currentTrackName: 'A' }],
    ['jump', { index: 1 }, { currentTrackName: 'B' }],
    ['jump', { index: 7 }, { currentTrackName: 'A' }],
    ['add', { track: 'N', next: true }, { currentQueue: [...'ANBC'] }],
    ['add', { track: 'N' }, { currentQueue: [...'ABCN'] }],
    ['add', {}, { currentQueue: [...'ABC'] }],
    ['volume', { value: 1.7 }, { currentVolumeLevel: 100 }],
    ['volume', { value: -0.2 }, { currentVolumeLevel: 0 }],
    ['repeat', { value: 'one' }, { repeatMode: 'one' }],
    ['shuffle', { value: true }, { shuffleOn: true }],
    ['constructor', {}, { currentTrackName: 'A' }],
  ])('%s %o', async (type, data, effect) => {
    await playQueue([...'ABC']);
    await ask(type, data);
    expect(state).toMatchObject(effect);
  });

  it('to load a song without a sound', async () => {
    await ask('load', { queue: ['X'], position_ms: 5000, playing: false });
    expect([state.currentTrackName, audio.paused, audio.currentTime]).toEqual(['X', true, 5]);
  });

  it("to go on with their repeat mode, also in place of a friend's music", async () => {
    startSource({ kind: 'along', end() {}, served: {} });
    await ask('repeat', { value: 'one' });
    expect(state.repeatMode).toBe('off');
    await ask('load', { queue: ['X'], repeat: 'all' });
    expect(state).toMatchObject({ currentTrackName: 'X', repeatMode: 'all' });
  });

  it('to be silent, which takes nobody out of a jam', async () => {
    const press = vi.fn();
    const now = () => ({ current: 'J', playing: true, position_ms: 0, duration_ms: 0, art: '' });
    const served = { now, toggle: press };
    startSource({ kind: 'jam', end() {}, served });
    await ask('pause');
    expect(press).not.toHaveBeenCalled();
    startSource({ kind: 'upload', end() {}, served });
    await ask('pause');
    expect(press).toHaveBeenCalledOnce();
  });

  it('for the song that shows, not for the one that played here before', async () => {
    await playQueue(['X']);
    await API.pause();
    await steer();
    here.length = 0;
    await ask('pause');
    expect(connect.controlling).not.toBeNull();
    await ask('play');
    expect(connect.controlling).toBeNull();
    expect(here).toEqual([['setQueue', 'ABC', 1]]);
  });
});

it('passes every call on at once while it steers nothing', () => {
  void API.setQueue([...'AB'], 1);
  void API.seek(5);
  expect(here).toEqual([
    ['setQueue', 'AB', 1],
    ['seek', 5],
  ]);
});

describe('an Echo', () => {
  const plays = (changes: Partial<EchoEntry> = {}) => {
    const echo: EchoEntry = {
      id: 'G1',
      name: 'Küche',
      online: true,
      pending: false,
      playing: true,
      track: 'B',
      queue: [...'ABC'],
      index: 1,
      volume: 37,
      updated_at: Date.now() / 1000,
      ...changes,
    };
    alexa = { amazon_linked: true, echos: [echo] };
  };
  const steerEcho = async () => {
    plays();
    await pass(9000);
    expect(connect.controlling?.name).toBe('Küche');
  };

  it('that begins by itself shows here; one that the user has left only with something new', async () => {
    await steerEcho();
    expect(state).toMatchObject({ currentTrackName: 'B', currentIndex: 1, currentVolumeLevel: 37 });
    await API.next();
    window.KavoronConnect?.disconnect();
    await pass(2500);
    // Only now it has done what it was asked for before.
    plays({ track: 'C', index: 2 });
    await pass(9000);
    expect(connect.controlling).toBeNull();
    plays({ track: 'A', index: 0 });
    await pass(9000);
    expect(connect.controlling?.name).toBe('Küche');
  });

  it('says null for what it lacks', async () => {
    await steerEcho();
    plays({ playing: false, track: null, queue: [], volume: null });
    await pass(2500);
    expect(await shown()).toEqual(['', false, 0]);
    expect(state.currentVolumeLevel).toBe(50);
  });

  it('gets the commands in its own words', async () => {
    await steerEcho();
    await API.pause();
    await API.resume();
    await API.seek(900.6);
    await playQueue([...'ABC'], 2);
    toggleShuffle();
    await pass(10);
    expect(asked).toMatchObject([
      { echo: 'G1', action: 'pause' },
      { action: 'resume' },
      { action: 'seek', position_ms: 900 },
      { action: 'play', queue: [...'ABC'], index: 2, position_ms: 0, shuffle: false },
      { action: 'queue', shuffle: true },
    ]);
    expect(sent).toEqual([]);
  });

  it('has its volume in ten steps, of which the last one counts', async () => {
    await steerEcho();
    await API.setVolume(46);
    await pass(600);
    setEchoLevel(3);
    setEchoLevel(12);
    await pass(300);
    expect(asked).toEqual([50, 100].map((value) => ({ echo: 'G1', action: 'volume', value })));
    // One swipe on a touchpad.
    for (let turn = 0; turn < 20; turn++) {
      document.querySelector('#dtbVolBtn')?.dispatchEvent(new WheelEvent('wheel', { deltaY: 5 }));
    }
    expect(state.currentVolumeLevel).toBe(80);
  });

  it('takes the queue over by word of mouth where the server steers none', async () => {
    alexa = {};
    await pass(9000);
    connect.menuOpen = true;
    tellConnectChange();
    const menu = document.querySelector('#connectMenu');
    const handOver = async () => {
      menu?.querySelector<HTMLElement>('[data-click=handover]')?.click();
      await pass(10);
      return menu?.textContent;
    };
    expect(await handOver()).toContain('Starte erst einen Titel');
    await playQueue([...'AB']);
    expect(await handOver()).toContain('Sag es Alexa (3 Titel liegen nicht auf dem Server');
    expect(audio.paused).toBe(true);
    connect.menuOpen = false;
  });
});
