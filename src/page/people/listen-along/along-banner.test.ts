// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import type { TrackName } from '../../../shared/records';
import '../../modules';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { FAVORITES_PLAYLIST_NAME } from '../../music/library/likes';
import { holdTracks } from '../../music/library/track-lists';
import { startHost } from '../../server/api';
import { byId } from '../../ui/markup/elements';
import { startAlongBanner } from './along-banner';
import { followUser, startFollowing } from './following';

vi.mock('../../music/library/refresh-library');

function signIn(id: number): void {
  setAuthUser({ id, name: 'Lena', email: '' });
  holdTracks(FAVORITES_PLAYLIST_NAME, []);
}

/** The user listens along with somebody who hears the track, and takes it; `meanwhile` happens until the server answers. */
async function takeSong(track: TrackName, meanwhile = () => {}): Promise<void> {
  openEmptyPage();
  startHost();
  startFollowing();
  startAlongBanner();
  signIn(1);
  provide(page, {
    async renderNowPlaying() {},
    renderQueuePanel() {},
    showToast: vi.fn(),
    request: answerWith((path) => {
      if (path.startsWith('/api/listen/status'))
        return { ok: true, active: true, track_name: track, playing: false, position_ms: 0 };
      if (path === '/api/listen/save') meanwhile();
      return { ok: true, files: [], tracks: [] };
    }),
  });
  followUser(7, 'Mira');
  await vi.waitFor(() => expect(state.listenAlongState?.lastTrack).toBe(track));
  const save = byId('listenAlongSave', HTMLButtonElement);
  save.click();
  await vi.waitFor(() => expect(save.disabled).toBe(false));
}

it.each([
  ['Band - Lied.ytstream~x', ['Band - Lied.ytstream~x']],
  ['Band - Lied.mp3', []],
])('takes %s where the user finds it', async (track, likes) => {
  await takeSong(track);
  expect(page.showToast).toHaveBeenLastCalledWith(
    expect.stringContaining('in deiner Bibliothek gespeichert'),
  );
  expect(state.favoritesCache).toEqual(likes);
});

it('puts no song among the likes of who has signed in meanwhile', async () => {
  await takeSong('Band - Lied.ytstream~x', () => signIn(2));
  expect(state.favoritesCache).toEqual([]);
});
