// @vitest-environment happy-dom
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import '../../modules';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { API, page, provide, state } from '../../core/page';
import { setAuthUser, storeToken } from '../../core/session';
import { addTab, HOME, openView } from '../../frame/views/views';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { html } from '../../ui/markup/markup';
import { overlayLink } from './overlay-link';
import { loadRequests } from './request-loading';
import type { SongRequest, SongRequestSettings } from './request-records';
import { overlayEvent, reportRequests } from './request-reports';
import { startSongRequests } from './song-requests';

vi.mock('../../music/library/refresh-library');

const request = (id: number, changes: Partial<SongRequest> = {}): SongRequest => ({
  id,
  status: 'ready',
  platform: 'kick',
  viewer: `Gast ${id}`,
  title: `Lied ${id}`,
  created: 0,
  filename: `Band - Lied ${id}.mp3`,
  ...changes,
});

/** The server's side: a song is given out once. */
let server: { settings: Partial<SongRequestSettings>; requests: SongRequest[]; history: SongRequest[] };
let asked: [path: string, body: unknown][];
/** What becomes of the next answer to a claim. */
let fate: 'comes' | 'is lost' | 'is refused';
const showToast = vi.fn();

function claim(id: number): object {
  const found = server.requests.find((wish) => wish.id === id && wish.status === 'accepted');
  const answer = fate;
  fate = 'comes';
  if (answer === 'is refused' || !found) return { ok: false, httpStatus: 409 };
  server.requests = server.requests.filter((wish) => wish !== found);
  server.history.unshift({ ...found, status: 'queued' });
  if (answer === 'is lost') return { ok: false, httpStatus: 504 };
  return { ok: true, filename: found.filename, mode: 'end' };
}

beforeAll(() => {
  openEmptyPage();
  addTab(HOME, 'Startseite', html``, 10);
  startSongRequests();
});

beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  [asked, fate] = [[], 'comes'];
  server = { settings: { open: true, cooldown_s: 60, prefix: '!' }, requests: [], history: [] };
  provide(page, {
    showToast,
    renderQueuePanel() {},
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      const id = /requests\/(\d+)\/claim/.exec(path)?.[1];
      if (id) return claim(Number(id));
      if (path === '/api/stream/settings') server.settings = json as SongRequestSettings;
      return { ok: true, ...structuredClone(server) };
    }),
  });
  provide(API, { setQueue: async () => ({ ok: true }), updateQueue: async () => ({ ok: true }) });
  Object.assign(state, { shuffleOn: false, baseQueue: ['X'], currentQueue: ['X'], currentIndex: 0 });
  setAuthUser(null);
  signIn();
});

function signIn(): void {
  storeToken('token');
  setAuthUser({ id: 1, name: 'Lena', email: '' });
}

describe('an accepted song gets into the queue exactly once', () => {
  it.each(['comes', 'is lost', 'is refused'] as const)('when the answer to the claim %s', async (happens) => {
    server.requests = [request(1, { status: 'accepted' }), request(2), request(3, { status: 'accepted' })];
    fate = happens;
    for (let load = 0; load < 4; load++) await loadRequests();
    expect(state.currentQueue.toSorted()).toEqual(['Band - Lied 1.mp3', 'Band - Lied 3.mp3', 'X']);
  });

  it('when the program ends before the answer comes', async () => {
    server.requests = [request(1, { status: 'accepted' })];
    fate = 'is lost';
    await loadRequests();
    setAuthUser(null);
    signIn();
    for (let load = 0; load < 3; load++) await loadRequests();
    expect(state.currentQueue).toEqual(['X', 'Band - Lied 1.mp3']);
  });

  it('when the queue takes it only later, of which the streamer hears once', async () => {
    server.requests = [request(1, { status: 'accepted' })];
    Object.defineProperty(state, 'currentQueue', { get: () => ['X'], set() {}, configurable: true });
    for (let load = 0; load < 3; load++) await loadRequests();
    expect(showToast.mock.calls).toEqual([[expect.stringContaining('sobald es geht')]]);
    Object.defineProperty(state, 'currentQueue', { value: ['X'], writable: true, configurable: true });
    for (let load = 0; load < 2; load++) await loadRequests();
    expect(state.currentQueue).toEqual(['X', 'Band - Lied 1.mp3']);
  });
});

it('announces what comes while somebody waits for it, but no tests', async () => {
  server.requests = [request(1)];
  await loadRequests();
  server.requests.push(request(2), request(3, { platform: 'test' }));
  await loadRequests();
  expect(showToast.mock.calls).toEqual([['🎤 Neuer Wunsch von @Gast 2: Lied 2']]);
});

it('saves a changed rule though a list with the old one comes first, and leaves what is being typed', async () => {
  openView('streaming');
  await vi.waitFor(() => expect(document.querySelector('#smFound:not([hidden])')).not.toBeNull());
  document.querySelector<HTMLElement>('#smRulesButton')?.click();
  const field = document.querySelector<HTMLInputElement>('[data-change="rule cooldown_s"]');
  const text = document.querySelector<HTMLInputElement>('#smTestText');
  if (!field || !text) throw new Error('The form is missing');
  field.value = '90';
  field.dispatchEvent(new Event('change', { bubbles: true }));
  text.value = 'halb getippt';
  server.requests = [request(1)];
  await loadRequests();
  expect([field.value, text.value]).toEqual(['90', 'halb getippt']);
  await vi.waitFor(() => expect(server.settings.cooldown_s).toBe(90));
  expect(server.settings.prefix).toBe('!');
  expect(document.querySelector('#smRequests .row-title')?.textContent).toBe('Lied 1');
});

it('tells the overlays whose wish plays, and which ones follow', () => {
  const wishes = {
    settings: {} as SongRequestSettings,
    kick: { connected: true },
    requests: [request(1, { status: 'accepted', updated: 9 }), request(2)],
    history: [
      request(3, { status: 'played', updated: 5 }),
      request(4, { status: 'queued', updated: 7 }),
      request(5, { status: 'played', updated: 8, filename: 'Band - Lied 3.mp3' }),
      request(6, { status: 'rejected', updated: 8 }),
    ],
  };
  expect(overlayEvent(wishes, 'Band - Lied 3.mp3')).toMatchObject({
    connected: true,
    now_by: 'Gast 5',
    now_title: 'Lied 3',
    next: [
      { artist: 'Band', title: 'Lied 4', viewer: 'Gast 4' },
      { artist: 'Band', title: 'Lied 1', viewer: 'Gast 1' },
    ],
  });
  expect(overlayEvent(wishes, null)).toMatchObject({ now_by: null, now_title: null });
});

it("tells the bot a friend's song while that runs", async () => {
  const friend: PlaybackSource = { kind: 'along', end() {}, served: {} };
  startSource(friend);
  state.currentTrackName = 'Mira - Ihres.mp3';
  await loadRequests();
  reportRequests();
  sourceEnded(friend);
  expect(asked).toContainEqual(['/api/stream/now', expect.objectContaining({ track: 'Mira - Ihres.mp3' })]);
});

it.each([
  ['voll', 'links', '#12345', 'http://o/1'],
  ['kompakt', 'rechts', '#0df', 'http://o/1?ansicht=kompakt&pos=rechts&akzent=0df'],
])('shows the overlay as %s and %s with %s', (ovView, ovPos, ovColor, link) => {
  expect(overlayLink('http://o/1', { showSettings: false, ovView, ovPos, ovColor })).toBe(link);
});
