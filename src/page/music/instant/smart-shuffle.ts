/** Smart Shuffle: the server mixes the likes or a list by the user's taste, with recommendations among them. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { requestQuietly } from '../../core/request';
import { t, tf } from '../../core/text';
import type { InstantPlay } from '../../facades/music';
import { awaitMusic } from '../../player/playback/transport';
import { reportAchievement } from '../../server/badge-reports';
import { withList } from '../../server/replies';
import { timeLimit } from './autoplay';
import { playSongs } from './instant-play';

interface SmartShuffleReply {
  tracks: { name: TrackName; smart?: boolean }[];
  /** How many of them are recommendations. */
  smart: number;
}

export const smartSet = new Set<TrackName>();
let running = false;

export const smartShuffle: InstantPlay['smartShuffle'] = async ({ playlist = '', names, start } = {}) => {
  if (running) return;
  running = true;
  page.showToast(t('✨ Smart Shuffle wird gemischt …'));
  const isWanted = awaitMusic();
  try {
    const source = playlist ? 'playlist' : 'likes';
    const json = { source, name: playlist, names, start };
    const reply = await withList(
      requestQuietly<SmartShuffleReply>('/api/flow/smartshuffle', { json, timeLimit }),
      'tracks',
      { name: 'string' },
    );
    if (!isWanted()) return;
    const { ok, error, tracks, smart = 0 } = reply;
    if (!ok || tracks.length === 0) {
      page.showToast(t(error || 'Smart Shuffle fehlgeschlagen'));
      return;
    }
    for (const { name, smart } of tracks) if (smart) smartSet.add(name);
    const playing = playSongs(tracks, 0, { radio: false });
    reportAchievement('smart');
    page.showToast(
      smart > 0 ? tf('✨ Smart Shuffle: {0} passende Empfehlungen eingestreut', smart) : t('🔀 Gemischt'),
    );
    await playing;
  } finally {
    running = false;
  }
};
