// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide, state } from '../../core/page';
import { topBarActions } from '../../frame/top-bar/top-bar';
import { startViews } from '../../frame/views/views';
import { endSources, isRunning, onServedSource, servedSource } from '../../player/playback/sources';
import { startHost } from '../../server/api';
import { loadCommunity } from './community-list';
import { playCommunityStation } from './community-stations';
import { startRadio } from './radio';
import { playRadioStation, toggleRadioPlayPause } from './radio-player';
import { searchRadioStations } from './station-search';

const audio = state.radioAudioEl as HTMLAudioElement;
/** How the element is; the tests have it fail and end. */
const media = { error: null as Pick<MediaError, 'code' | 'message'> | null, paused: true, ended: false };
const showToast = vi.fn();
let answers: Record<string, object | Promise<object>>;
/** What the server says to who asks for a track's sound. */
let statusOf: (address: string) => number;

const station = (name: string, url = `https://radio.example/${name}`) => ({ name, url, favicon: '' });
const hit = (name: string) => ({ ...station(name), station_uuid: name, country: '', tags: '' });
const now = () => servedSource()?.now?.();
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const titles = (list: string) =>
  [...document.querySelectorAll(`#${list} .row-title`)].map(({ textContent }) => textContent);
const find = (selector: string) => document.querySelector<HTMLElement>(selector) ?? expect.fail(selector);

function tell(type: string, more: Partial<typeof media> = {}): void {
  Object.assign(media, more);
  audio.dispatchEvent(new Event(type));
}
const breakOff = () => tell('error', { error: { code: 2, message: '' } });

beforeAll(() => {
  vi.useFakeTimers();
  vi.stubGlobal('MediaError', { MEDIA_ERR_SRC_NOT_SUPPORTED: 4 });
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      unobserve() {}
    },
  );
  for (const name of ['error', 'paused', 'ended'] as const) {
    Object.defineProperty(audio, name, { get: () => media[name] });
  }
  vi.stubGlobal('fetch', async (address: string) => new Response('', { status: statusOf(address) }));
  audio.play = async () => {
    Object.assign(media, { error: null, paused: false, ended: false });
    await undefined;
    if (statusOf(audio.src) !== 200) breakOff();
  };
  audio.pause = () => {
    media.paused = true;
  };
  openEmptyPage();
  document.body.append(topBarActions);
  startHost();
  startViews();
  startRadio();
  provide(page, {
    showToast,
    loadLyricsForTrack: async () => {},
    request: answerWith((path) => {
      const known = Object.entries(answers).find(([part]) => path.includes(part));
      return known?.[1] ?? { ok: true, stations: [] };
    }),
  });
});
beforeEach(() => {
  endSources();
  answers = {};
  statusOf = () => 200;
  vi.clearAllMocks();
});

it('takes the player from another device, the very first station too', () => {
  const letGo = vi.fn();
  onServedSource(letGo);
  playRadioStation(station('Erste'));
  expect(letGo).toHaveBeenCalledTimes(1);
});

it('says that a station has broken off, and takes it up again', async () => {
  playRadioStation(station('Nacht'));
  for (const end of [breakOff, () => tell('ended', { ended: true, paused: true })]) {
    tell('playing');
    for (let seconds = 0; seconds < 30; seconds += 5) {
      await pass(5000);
      tell('timeupdate');
    }
    vi.clearAllMocks();
    audio.removeAttribute('src');
    end();
    expect([now()?.playing, now()?.loading, showToast.mock.calls.length]).toEqual([true, true, 1]);
    await pass(400);
    expect(audio.src).toBe('https://radio.example/Nacht');
  }
});

it('leaves a station that never answers, until the user wants it again', async () => {
  playRadioStation(station('Stille'));
  await pass(60_000);
  expect([now()?.playing, showToast.mock.calls.length, audio.getAttribute('src')]).toEqual([false, 1, null]);
  toggleRadioPlayPause();
  expect([now()?.playing, audio.src]).toEqual([true, 'https://radio.example/Stille']);
});

it.each(['file:///etc/passwd', 'javascript:alert(1)', 'kavoron-media://track/1/x', 'data:audio/wav,x', ''])(
  'plays no station at "%s"',
  (url) => {
    playRadioStation(station('Böse', url));
    expect([isRunning('radio'), audio.getAttribute('src')]).toEqual([false, null]);
  },
);

it('plays a published playlist from its first track to its last', async () => {
  answers['community/tracks'] = { ok: true, tracks: ['A - 1/2?.mp3', 'A - 2.mp3'] };
  void playCommunityStation(7, '100 % "Nacht"');
  await pass(0);
  expect(audio.src).toContain('/api/radio/community/stream/7/A%20-%201%2F2%3F.mp3?token=');
  servedSource()?.prev?.();
  expect(now()).toMatchObject({ current: 'A - 1/2?', live: false });
  tell('ended', { ended: true });
  expect(now()).toMatchObject({ current: 'A - 2', playing: true });
  tell('ended', { ended: true });
  expect(now()).toMatchObject({ current: 'A - 2', playing: false });
});

it('waits for a server that is away with the track that it has, and leaves one that is gone', async () => {
  answers['community/tracks'] = { ok: true, tracks: ['A - 1.mp3', 'A - 2.mp3'] };
  void playCommunityStation(7, 'Nacht');
  await pass(0);
  vi.clearAllMocks();
  statusOf = () => 503;
  breakOff();
  await pass(300_000);
  expect([now()?.current, now()?.playing, showToast.mock.calls.length]).toEqual(['A - 1', true, 1]);
  statusOf = (address) => (address.includes('A%20-%201') ? 404 : 200);
  await pass(20_000);
  expect([now()?.current, now()?.playing]).toEqual(['A - 2', true]);
});

it('begins a track at its beginning, also after one that broke off', async () => {
  answers['community/tracks'] = { ok: true, tracks: ['A - 1.mp3', 'A - 2.mp3'] };
  void playCommunityStation(7, 'Nacht');
  await pass(0);
  tell('playing');
  audio.currentTime = 16;
  tell('timeupdate');
  breakOff();
  await pass(400);
  expect(audio.currentTime).toBe(16);
  servedSource()?.next?.();
  expect([now()?.current, audio.currentTime]).toEqual(['A - 2', 0]);
});

it('plays what was chosen last, and nothing for a station that is gone', async () => {
  let answerLate = (_: object) => {};
  answers['community/tracks'] = new Promise((resolve) => {
    answerLate = resolve;
  });
  void playCommunityStation(7, 'Spät');
  playRadioStation(station('Nacht'));
  answerLate({ ok: true, tracks: ['A - 1.mp3'] });
  await pass(0);
  answers['community/tracks'] = { ok: true, tracks: [] };
  void playCommunityStation(7, 'Leer');
  await pass(0);
  expect([now()?.current, showToast.mock.calls]).toEqual([
    'Nacht',
    [['Sender ist leer oder nicht mehr öffentlich']],
  ]);
});

it('plays the station that was chosen, though the former one goes on to its next song meanwhile', async () => {
  answers['community/tracks'] = { ok: true, tracks: ['A - 1.mp3', 'A - 2.mp3'] };
  void playCommunityStation(7, 'Eins');
  await pass(0);
  let answerLate = (_: object) => {};
  answers['community/tracks'] = new Promise((resolve) => {
    answerLate = resolve;
  });
  void playCommunityStation(7, 'Zwei');
  tell('ended', { ended: true });
  expect(now()?.current).toBe('A - 2');
  answerLate({ ok: true, tracks: ['B - 1.mp3'] });
  await pass(0);
  expect(now()?.current).toBe('B - 1');
});

it('names the song of the station that was asked about, not of the next one', async () => {
  let answerLate = (_: object) => {};
  answers['identify'] = new Promise((resolve) => {
    answerLate = resolve;
  });
  playRadioStation(station('Eins'));
  await pass(0);
  find('#dtbRadioIdentifyBtn').click();
  playRadioStation(station('Zwei'));
  answerLate({ ok: true, artist: 'Band', title: 'Lied' });
  await pass(0);
  expect(now()?.current).toBe('Zwei');
  answers['identify'] = { ok: true, artist: '', title: 'Lied' };
  find('#dtbRadioIdentifyBtn').click();
  await pass(0);
  expect(now()?.current).toBe('Lied');
});

it('shows the hits of the last search, and why there are none', async () => {
  let answerLate = (_: object) => {};
  const field = find('#radioSearchInput') as HTMLInputElement;
  const search = (text: string) => {
    field.value = text;
    return searchRadioStations();
  };
  answers['q=alt'] = new Promise((resolve) => {
    answerLate = resolve;
  });
  answers['q=neu'] = { ok: true, stations: [hit('<b>Neu</b>')] };
  answers['q=weg'] = { ok: false, error: 'Das Verzeichnis ruht' };
  void search('alt');
  await search('neu');
  answerLate({ ok: true, stations: [hit('Alt')] });
  await pass(0);
  expect(titles('radioSearchResults')).toEqual(['<b>Neu</b>']);
  await search('weg');
  expect([titles('radioSearchResults'), find('#radioSearchResults .error p').textContent]).toEqual([
    [],
    'Das Verzeichnis ruht',
  ]);
  answers['q=weg'] = { ok: true, stations: [hit('Wieder da')] };
  find('#view-radio').dispatchEvent(new Event('shown'));
  await pass(0);
  expect(titles('radioSearchResults')).toEqual(['Wieder da']);
});

it('looks for the genre that is pressed', async () => {
  answers['q=80er'] = { ok: true, stations: [hit('Neon')] };
  find('[data-click="genre 6"]').click();
  await pass(0);
  expect(titles('radioSearchResults')).toEqual(['Neon']);
  expect(find('#radioSearchInput')).toHaveProperty('value', '80er');
});

it('keeps the own stations in sight when the server gives no answer', async () => {
  answers['favorites'] = { ok: true, stations: [hit('Nacht')] };
  const show = () => find('#view-radio').dispatchEvent(new Event('shown'));
  show();
  await pass(0);
  answers['favorites'] = { ok: false };
  show();
  await pass(1000);
  expect(titles('radioFavoritesList')).toEqual(['Nacht']);
});

it("calls a friend's published likes by a word of the user's language, and by their own name to the server", async () => {
  const t = (text: string) => (text === 'Favoriten' ? 'Favorites' : text);
  vi.stubGlobal('KavoronI18n', { lang: 'en', t, tf: t });
  answers['community/tracks?owner_id=7&name=Favoriten'] = { ok: true, tracks: ['A - 1.mp3'] };
  answers['radio/community'] = {
    ok: true,
    stations: [{ name: 'Favoriten', owner_id: 7, owner_name: 'Jonas', count: 1 }],
  };
  await loadCommunity();
  expect(titles('radioCommunityList')).toEqual(['Favorites']);
  find('#radioCommunityList .row').click();
  await pass(0);
  expect(now()?.current).toBe('A - 1');
  vi.stubGlobal('KavoronI18n', undefined);
});
