// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

const exitApp = vi.hoisted(() => {
  const exitApp = vi.fn();
  window.Android = { exitApp };
  return exitApp;
});

import '../modules';
import { page, provide } from '../core/page';
import { byId } from '../ui/markup/elements';
import { html, render } from '../ui/markup/markup';
import { startDialogs } from '../ui/overlays/dialogs';
import { showPanel } from '../ui/overlays/panels';
import { startPhoneCallbacks } from './phone-callbacks';

const callPage = (name: string, ...args: unknown[]) => Reflect.get(window, name)(...args);
const activeView = () => document.querySelector<HTMLElement>('.tab-btn.active')?.dataset['view'];

it('goes back by one layer a press, then home, then out of the app', async () => {
  render(
    document.body,
    html`
      <input id="sidebarQuery" />
      <b class="tab-btn" data-view="download"></b><b class="tab-btn active" data-view="playlists"></b>
      <main id="views">
        <section class="view" id="view-download"></section>
        <section class="view active" id="view-playlists"><div id="playlistDetail"></div></section>
      </main>
      <div id="pageModalBackdrop"></div><div id="queuePanel"></div><div id="eqPanel"></div><div id="modalOverlay"></div>`,
  );
  provide(page, {
    closePlaylistDetail() {
      byId('playlistDetail').style.display = 'none';
    },
  });
  startDialogs();
  startPhoneCallbacks();
  for (const id of ['eqPanel', 'queuePanel']) showPanel(byId(id), true, () => showPanel(byId(id), false));
  const answer = page.showConfirm('?');

  const seen = Array.from({ length: 6 }, () => {
    callPage('handleAndroidBack');
    return [
      ...[...document.querySelectorAll('.show:not(#pageModalBackdrop)')].map(({ id }) => id),
      byId('playlistDetail').style.display !== 'none' && 'playlist',
      activeView(),
      exitApp.mock.calls.length,
    ];
  });
  expect(seen).toEqual([
    ['queuePanel', 'eqPanel', 'playlist', 'playlists', 0],
    ['eqPanel', 'playlist', 'playlists', 0],
    ['playlist', 'playlists', 0],
    [false, 'playlists', 0],
    [false, 'download', 0],
    [false, 'download', 1],
  ]);
  await expect(answer).resolves.toBeNull();

  callPage('onSharedUrl', 'https://example.org/song');
  expect([byId('sidebarQuery', HTMLInputElement).value, activeView()]).toEqual([
    'https://example.org/song',
    'download',
  ]);
});
