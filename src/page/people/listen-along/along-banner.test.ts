// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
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

it.each([
  ['Band - Lied.ytstream~x', ['Band - Lied.ytstream~x']],
  ['Band - Lied.mp3', []],
])('takes %s where the user finds it', async (track, likes) => {
  openEmptyPage();
  startHost();
  startFollowing();
  startAlongBanner();
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  holdTracks(FAVORITES_PLAYLIST_NAME, []);
  const showToast = vi.fn();
  provide(page, {
    async renderNowPlaying() {},
    renderQueuePanel() {},
    showToast,
    request: answerWith((path) =>
      path.startsWith('/api/listen/status')
        ? { ok: true, active: true, track_name: track, playing: false, position_ms: 0 }
        : { ok: true, files: [], tracks: [] },
    ),
  });
  followUser(7, 'Mira');
  await vi.waitFor(() => expect(state.listenAlongState?.lastTrack).toBe(track));
  byId('listenAlongSave').click();
  await vi.waitFor(() => expect(showToast).toHaveBeenCalled());
  expect(showToast.mock.lastCall?.[0]).toContain('in deiner Bibliothek gespeichert');
  expect(state.favoritesCache).toEqual(likes);
});
