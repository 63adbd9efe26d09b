// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

const exitApp = vi.hoisted(() => {
  const exitApp = vi.fn();
  window.Android = { exitApp };
  return exitApp;
});

import { page, provide } from '../core/page';
import { byId } from '../ui/markup/elements';
import { html, render } from '../ui/markup/markup';
import { startPhoneCallbacks } from './phone-callbacks';

const isOpen = (id: string) => byId(id).classList.contains('show');
const close = (id: string) => () => byId(id).classList.remove('show');
const callPage = (name: string, ...args: unknown[]) => Reflect.get(window, name)(...args);
const activeView = () => document.querySelector<HTMLElement>('.tab-btn.active')?.dataset['view'];

it('goes back by one layer a press, then home, then out of the app', () => {
  render(
    document.body,
    html`
      <input id="sidebarQuery" />
      <b class="tab-btn" data-view="download"></b><b class="tab-btn active" data-view="playlists"></b>
      <main id="views">
        <section class="view" id="view-download"></section>
        <section class="view active" id="view-playlists"><div id="playlistDetail"></div></section>
      </main>
      <div class="show" id="fsPlayer"></div><div class="show" id="queuePanel"></div><div class="show" id="modalOverlay"></div>`,
  );
  provide(page, {
    closeModal: close('modalOverlay'),
    closeFullscreen: close('fsPlayer'),
    toggleQueuePanel: close('queuePanel'),
    closePlaylistDetail() {
      byId('playlistDetail').style.display = 'none';
    },
  });
  startPhoneCallbacks();

  const seen = Array.from({ length: 6 }, () => {
    callPage('handleAndroidBack');
    return [
      ...['modalOverlay', 'fsPlayer', 'queuePanel'].filter(isOpen),
      byId('playlistDetail').style.display !== 'none' && 'playlist',
      activeView(),
      exitApp.mock.calls.length,
    ];
  });
  expect(seen).toEqual([
    ['fsPlayer', 'queuePanel', 'playlist', 'playlists', 0],
    ['queuePanel', 'playlist', 'playlists', 0],
    ['playlist', 'playlists', 0],
    [false, 'playlists', 0],
    [false, 'download', 0],
    [false, 'download', 1],
  ]);

  callPage('onSharedUrl', 'https://example.org/song');
  expect([byId('sidebarQuery', HTMLInputElement).value, activeView()]).toEqual([
    'https://example.org/song',
    'download',
  ]);
});
