// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { startSidebar } from '../../frame/sidebar/sidebar';
import { addView } from '../../frame/views/views';
import { startHost } from '../../server/api';
import { startChips } from '../../ui/controls/chips';
import { restPolls, wakePolls } from '../../ui/overlays/resting-polls';
import { refreshLibrary } from '../library/refresh-library';
import { entryOf, filterOcrLines } from '../screenshot-import/screenshot-import';
import { startDownloads } from './downloads';
import { followDownload, pollDownloadState } from './follow-download';

vi.mock('../library/refresh-library');

const byId = (id: string) => document.getElementById(id) ?? expect.fail(`no ${id}`);

let sent: [path: string, json: unknown][];
let download: object;

startChips();
beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
  vi.mocked(refreshLibrary).mockClear();
  openEmptyPage();
  startSidebar();
  addView('playlists');
  startHost();
  startDownloads();
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  provide(page, {
    request: answerWith((path, { json }) => {
      if (json) sent.push([path, json]);
      const replies: Record<string, object> = {
        '/api/download/state': download,
        '/api/playlists': { playlists: [{ name: 'Mix' }, { name: 'Mix (2)' }] },
      };
      return { ok: true, ...replies[path] };
    }),
  });
});
afterEach(() => {
  state.pollTimer?.stop();
  vi.useRealTimers();
});

it('makes one playlist of a downloaded one, even if its end comes while a dialog is open', async () => {
  download = { running: true, phase: 'Lädt', filename: 'A.mp3', progress: 40 };
  followDownload();
  await vi.advanceTimersByTimeAsync(1000);
  expect([byId('sbProgressPhase').textContent, byId('sidebarProgress').hidden]).toEqual([
    'Lädt · A.mp3',
    false,
  ]);

  download = { running: false, status: 'done', playlist_title: ' Mix ', completed_files: ['B', 'A'] };
  const lastLook = pollDownloadState();
  restPolls();
  await lastLook;
  wakePolls();
  await vi.advanceTimersByTimeAsync(5000);
  expect(sent).toEqual([
    ['/api/playlists/create', { name: 'Mix (3)' }],
    ['/api/playlists/add_tracks_bulk', { name: 'Mix (3)', tracks: ['B', 'A'] }],
  ]);
  expect(refreshLibrary).toHaveBeenCalledOnce();
  expect([byId('sidebarProgress').hidden, state.pollTimer]).toEqual([true, null]);
});

it('takes a finished song into the library, and nothing from a download that failed', async () => {
  for (const status of ['done', 'error']) {
    download = { running: false, status, completed_files: ['A.mp3'] };
    followDownload();
    await vi.advanceTimersByTimeAsync(4000);
  }
  expect([sent, vi.mocked(refreshLibrary).mock.calls.length]).toEqual([[], 1]);
});

it('offers whole playlists except from Apple Music', () => {
  const chip = (value: string) => document.querySelector<HTMLElement>(`[data-value="${value}"]`)?.click();
  const playlist = byId('playlistChip');
  const seen = () => [playlist.hidden, playlist.classList.contains('on')];
  playlist.click();
  expect(seen()).toEqual([false, true]);
  chip('applemusic');
  expect(seen()).toEqual([true, false]);
  chip('deezer');
  expect(seen()).toEqual([false, false]);
});

it('finds titles in recognised text', () => {
  const lines = filterOcrLines('12\n A - B \r\n3:07\nAb\nHello World\nÖl!\n夜行列車');
  expect(lines).toEqual(['A - B', 'Hello World', 'Öl!']);
  expect(['Artist - Title - Live', 'Song'].map(entryOf)).toEqual([
    { artist: 'Artist', title: 'Title - Live' },
    { title: 'Song' },
  ]);
});
