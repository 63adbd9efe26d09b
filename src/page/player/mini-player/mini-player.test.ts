// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { MiniControlCommand, NowPlayingRecord } from '../../../shared/records';

const program = vi.hoisted(() => {
  document.documentElement.classList.add('mini-mode-early');
  const program = {
    sent: [] as MiniControlCommand[],
    push: (_record: NowPlayingRecord) => {},
  };
  Object.assign(window, {
    DesktopBridge: {
      sendMiniControl: (command: MiniControlCommand) => program.sent.push(command),
      onNowPlayingSync(callback: typeof program.push) {
        program.push = callback;
      },
    },
  });
  return program;
});

import { page, provide } from '../../core/page';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { startMiniPlayer } from './mini-player';

const RECORD: NowPlayingRecord = {
  title: 'Lied',
  artist: 'Band',
  art_url: null,
  playing: true,
  loading: false,
  live: false,
  position_ms: 60_000,
  duration_ms: 180_000,
  queue: [...'ABCD'],
  queueIndex: 1,
  volume: 40,
  next_title: null,
  next_artist: null,
  bpm: null,
};
const text = (id: string) => byId(id).textContent;
const asked: (string | null)[] = [];

beforeAll(() => {
  vi.useFakeTimers();
  render(document.body, html`<div id="miniPlayerBar"></div>`);
  provide(page, { loadLyricsForTrack: async (name) => void asked.push(name) });
  startMiniPlayer();
});
beforeEach(() => {
  program.sent.length = asked.length = 0;
});

it('counts on between two reports, and not beyond the end', async () => {
  const times = () => [text('mpTimeCurrent'), text('mpTimeTotal')];
  program.push(RECORD);
  const seen = [times()];
  await vi.advanceTimersByTimeAsync(2000);
  seen.push(times());
  await vi.advanceTimersByTimeAsync(300_000);
  seen.push(times());
  program.push({ ...RECORD, duration_ms: 0 });
  expect([...seen, times()]).toEqual([
    ['1:00', '-2:00'],
    ['1:02', '-1:58'],
    ['3:00', '-0:00'],
    ['1:00', '0:00'],
  ]);
});

it.each([
  [{}, ['Lied', 'Band', 'Band - Lied']],
  [{ artist: null }, ['Lied', '', 'Lied']],
])('shows a song and asks for its lyrics: %j', (change, expected) => {
  program.push({ ...RECORD, ...change });
  expect([text('mpTitle'), text('mpArtist'), asked[0]]).toEqual(expected);
});

it("shows the former song's cover only for a moment beside the next one's title", async () => {
  let loadTime = 0;
  class Picture {
    width = 1;
    onload = () => {};
    set src(_: string) {
      setTimeout(() => this.onload(), loadTime);
    }
  }
  vi.stubGlobal('Image', Picture);
  const cover = () => byId('mpArt').style.backgroundImage.match(/\w+(?=\.jpg)/)?.[0];
  program.push({ ...RECORD, art_url: 'http://server/one.jpg' });
  await vi.advanceTimersByTimeAsync(10);
  loadTime = 3000;
  program.push({ ...RECORD, title: 'Nächstes', art_url: 'http://server/two.jpg' });
  const seen = [cover()];
  for (const time of [500, 3000]) {
    await vi.advanceTimersByTimeAsync(time);
    seen.push(cover());
  }
  expect(seen).toEqual(['one', undefined, 'two']);
  vi.unstubAllGlobals();
});

it('shows the cover where there are no lyrics to see, and finds back from the queue', async () => {
  const views: string[] = [];
  const press = async (id: string) => {
    byId(id).click();
    await vi.advanceTimersByTimeAsync(0);
    views.push(byId('miniPlayerBar').className.replace('mp-playing', '').trim());
  };
  await press('mpQueueToggleBtn');
  await press('mpLyricsToggleBtn');
  render(byId('mpLyricsInner'), html`<p class="lyrics-line">La</p>`);
  for (const id of ['mpQueueToggleBtn', 'mpQueueToggleBtn', 'mpLyricsToggleBtn', 'mpQueueToggleBtn'])
    await press(id);
  expect(views).toEqual([
    'mp-show-queue',
    'mp-cover-view',
    'mp-show-queue',
    '',
    'mp-hide-lyrics mp-cover-view',
    'mp-show-queue',
  ]);
});
