/** Every route of the central server's interface. A new subsystem adds one file beside this one and one line here. */

import { outsideRoutes } from '../outside/sign-in';
import type { Route } from '../routing';
import { connectRoutes } from './account/connect-routes';
import { echoRoutes } from './account/echo-routes';
import { importRoutes } from './account/import-routes';
import { linkedAppRoutes } from './account/linked-app-routes';
import { signInRoutes } from './account/sign-in-routes';
import { smartHomeRoutes } from './account/smart-home-routes';
import { spotifyRoutes } from './account/spotify-routes';
import { twoFactorRoutes } from './account/two-factor-routes';
import { adminCommunityRoutes } from './admin/admin-community-routes';
import { adminRoutes } from './admin/admin-routes';
import { adminUserRoutes } from './admin/admin-user-routes';
import { announcementRoutes } from './admin/announcement-routes';
import { designSyncRoutes } from './designs/design-sync-routes';
import { seasonRoutes } from './designs/season-routes';
import { themeRoutes } from './designs/theme-routes';
import { updateRoutes } from './desktop/update-routes';
import { mixRoutes } from './dj/mix-routes';
import { translationRoutes } from './language/translation-routes';
import { lightRoutes } from './lights/light-routes';
import { ingestRoutes } from './live/ingest-routes';
import { obsRoutes } from './live/obs-routes';
import { onAirManagerRoutes } from './live/on-air-manager-routes';
import { onAirRoutes } from './live/on-air-routes';
import { songRequestRoutes } from './live/song-request-routes';
import { albumRoutes } from './music/album-routes';
import { artistRoutes } from './music/artist-routes';
import { discoveryRoutes } from './music/discovery-routes';
import { downloadRoutes } from './music/download-routes';
import { forYouRoutes } from './music/for-you-routes';
import { instantPlayRoutes } from './music/instant-play-routes';
import { libraryRoutes } from './music/library-routes';
import { playRoutes } from './music/play-routes';
import { playlistRoutes } from './music/playlist-routes';
import { previewRoutes } from './music/preview-routes';
import { radioRoutes } from './music/radio-routes';
import { uploadRoutes } from './music/upload-routes';
import { uploadSendingRoutes } from './music/upload-sending-routes';
import { badgeRoutes } from './people/badge-routes';
import { chatRoutes } from './people/chat-routes';
import { friendRoutes } from './people/friend-routes';
import { jamLinkRoutes, jamRoutes } from './people/jam-routes';
import { profileRoutes } from './people/profile-routes';
import { questRoutes } from './people/quest-routes';
import { sharedListRoutes } from './people/shared-list-routes';
import { yearReviewRoutes } from './people/year-review-routes';
import { karaokeRoutes } from './player/karaoke-routes';
import { ownLyricsRoutes } from './player/own-lyrics-routes';
import { playerRoutes } from './player/player-routes';

// A fixed path goes before one with a parameter in its place: /api/albums/mine before /api/albums/:id.
const parameters = ({ name }: Route): number => name.split(':').length;

/** Of two routes for the same requests the second would never answer. */
function refuseTwins(routes: readonly Route[]): readonly Route[] {
  // Holds the names seen so far with their HTTP method in front, so 'GET /api/onair/me' and 'POST
  // /api/onair/me' are two entries and may stand side by side.
  const known = new Set<string>();
  // The list is walked in the order in which it is written below, before it is sorted. The error
  // therefore names the later of the two twins.
  for (const { name } of routes) {
    // The name of a parameter makes no difference to which requests a route matches, so each is
    // cut down to its colon: 'GET /api/onair/vods/:dj' becomes 'GET /api/onair/vods/:' and would
    // collide with a route ending in '/vods/:id'. The colon stays, which keeps a parameter
    // distinct from a fixed word in the same place.
    const address = name.replaceAll(/:[^/]+/g, ':');
    // This is thrown while the module loads, because the list below is checked at the top level. A
    // twin thus shows itself at start and not at the first request.
    if (known.has(address)) throw new Error(`Two routes answer ${name}`);
    known.add(address);
  }
  // The array comes back unchanged, so the check can be wrapped around the list without altering
  // it.
  return routes;
}

/**
 * The check comes first, then a copy is sorted by the number of colons in the name. 'POST
 * /api/stream/requests/clear' has none and counts 1, 'POST /api/stream/requests/:id/accept' counts
 * 2 and goes behind it. The sort is stable: routes with equal counts, such as the two-parameter
 * ones for studio and recording files, keep the order of this list. Where a new route could match
 * the same request as another with as many parameters, its place here decides.
 */
export const apiRoutes = refuseTwins([
  ...signInRoutes,
  ...spotifyRoutes,
  ...libraryRoutes,
  ...playlistRoutes,
  ...downloadRoutes,
  ...playRoutes,
  ...playerRoutes,
  ...ownLyricsRoutes,
  ...karaokeRoutes,
  ...discoveryRoutes,
  ...instantPlayRoutes,
  ...previewRoutes,
  ...radioRoutes,
  ...friendRoutes,
  ...jamRoutes,
  ...jamLinkRoutes,
  ...onAirRoutes,
  ...ingestRoutes,
  ...onAirManagerRoutes,
  ...obsRoutes,
  ...updateRoutes,
  ...forYouRoutes,
  ...albumRoutes,
  ...artistRoutes,
  ...uploadSendingRoutes,
  ...uploadRoutes,
  ...badgeRoutes,
  ...profileRoutes,
  ...questRoutes,
  ...chatRoutes,
  ...sharedListRoutes,
  ...yearReviewRoutes,
  ...mixRoutes,
  ...twoFactorRoutes,
  ...connectRoutes,
  ...echoRoutes,
  ...importRoutes,
  ...linkedAppRoutes,
  ...smartHomeRoutes,
  ...lightRoutes,
  ...songRequestRoutes,
  ...themeRoutes,
  ...designSyncRoutes,
  ...seasonRoutes,
  ...adminRoutes,
  ...adminUserRoutes,
  ...adminCommunityRoutes,
  ...announcementRoutes,
  ...translationRoutes,
  ...outsideRoutes,
]).toSorted((a, b) => parameters(a) - parameters(b));
