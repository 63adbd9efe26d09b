/** Tells the server's bot what plays, and the overlays whose wish it is and which ones follow. */
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { state } from '../../core/page';
import { otherMusic } from '../../player/now-playing/other-music';
import { isDesktop } from '../streamer-mode/is-streamer';
import type { SongRequest, SongRequestState } from './request-records';
import { askStream, canAsk, songRequests } from './request-state';
import { currentRules } from './rule-changes';

/** In milliseconds: by this sign of life the streamer's phone knows that the player is there. */
const SIGN_OF_LIFE = 10_000;
const NEXT_SONGS = 3;
const NEXT_WISHES = 5;

/** Artist and title, also of files that the player itself doesn't name. */
const partsOf = (name: TrackName) => splitArtistTitle(name.replace(/\.(?:ogg|webm)$/i, ''));

/** As the player's bars show it. */
function whatPlays() {
  const other = otherMusic();
  if (other) return { ...other, name: other.current || null, next: [] };
  const { currentQueue, currentIndex } = state;
  const next = currentIndex < 0 ? [] : currentQueue.slice(currentIndex + 1, currentIndex + 1 + NEXT_SONGS);
  return { ...state.lastPlaySnapshot, playing: state.lastKnownPlaying, next };
}

let [lastSignature, lastReportAt] = ['', Number.NEGATIVE_INFINITY];

function reportNow(): void {
  const { name: track, playing, next, position_ms, duration_ms } = whatPlays();
  const signature = [track ?? '', playing, ...next].join('|');
  if (signature === lastSignature && performance.now() - lastReportAt < SIGN_OF_LIFE) return;
  [lastSignature, lastReportAt] = [signature, performance.now()];
  const [source, device] = isDesktop() ? ['pc', 'Windows-App'] : ['web', 'Web-Player'];
  void askStream('/api/stream/now', {
    json: {
      track,
      playing,
      next,
      source,
      device,
      position_ms: position_ms || 0,
      duration_ms: duration_ms || 0,
    },
  });
}

const changedAt = ({ updated = 0 }: SongRequest) => updated;

/** What the overlays show of the requests while this song plays. */
export function overlayEvent(
  { requests, history = [], kick, twitch }: SongRequestState,
  current: TrackName | null,
) {
  const all = [...requests, ...history];
  const [now] = all
    .filter(
      ({ filename, status }) => filename === current && ['played', 'queued', 'accepted'].includes(status),
    )
    .toSorted((one, other) => changedAt(other) - changedAt(one));
  const next = all
    .filter(
      ({ filename, status }) => filename && filename !== current && ['accepted', 'queued'].includes(status),
    )
    .toSorted((one, other) => changedAt(one) - changedAt(other))
    .slice(0, NEXT_WISHES);
  const { open = false, prefix = '!' } = currentRules();
  const isWish = current && now;
  return {
    t: 'sr' as const,
    connected: Boolean(kick?.connected || twitch?.connected),
    open,
    cmd: `${prefix}sr`,
    now_by: isWish ? now.viewer : null,
    now_title: isWish ? partsOf(current).title : null,
    next: next.map(({ filename = '', viewer }) => ({ ...partsOf(filename), viewer })),
  };
}

/** Tells both what has changed; the overlays hear it all again, since one may have been opened meanwhile. */
export function reportRequests(): void {
  const { found, problem } = songRequests();
  if (!canAsk() || !found || problem) return;
  reportNow();
  window.DesktopBridge?.overlayEvent?.(overlayEvent(found, whatPlays().name));
}
