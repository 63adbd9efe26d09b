/**
 * Everything that the page consists of, in the order in which it starts. Of two modules that wrap the same operation
 * the later one is the outer layer, so the order matters.
 */

import { startSignIn } from './account/sign-in/sign-in';
import { startUp } from './account/start-up/start-up';
import { startSeen } from './core/seen';
import { IS_EQ_WINDOW, IS_MINI_WINDOW } from './core/windows';
import { startJoinLinks } from './desktop/join-links';
import { startMediaKeys } from './desktop/media-keys';
import { startUpdateDisplay } from './desktop/update-display';
import { startLayout } from './frame/settings/layout';
import { startSettingsPanel } from './frame/settings/settings-panel';
import { startThemes } from './frame/settings/themes';
import { startCompactSearch } from './frame/sidebar/compact-search';
import { startSidebar } from './frame/sidebar/sidebar';
import { startVersionLabel } from './frame/sidebar/version-label';
import { startTrackMenu } from './frame/track-menu/track-menu';
import { startEmptyViews } from './frame/views/empty-views';
import { startViews } from './frame/views/views';
import { startHeader } from './frame/window/header';
import { startWindowButtons } from './frame/window/window-buttons';
import { startDownloads } from './music/downloads/downloads';
import { startFilesToLikes } from './music/files-to-likes/files-to-likes';
import { startHome } from './music/home/home';
import { startInstantPlay } from './music/instant/instant';
import { startLibrary } from './music/library/library';
import { startPlaylistDetail } from './music/playlist-detail/playlist-detail';
import { startPlaylistMenu } from './music/playlist-menu/playlist-menu';
import { startPlaylists } from './music/playlists/playlists';
import { startSidebarPlaylists } from './music/playlists/sidebar-playlists';
import { startPreviews } from './music/previews/previews';
import { startScreenshotImport } from './music/screenshot-import/screenshot-import';
import { startSearch } from './music/search/search';
import { startSuggestions } from './music/search/suggestions';
import { startPhoneCallbacks } from './phone/phone-callbacks';
import { startBarSwipe } from './player/bars/bar-swipe';
import { startPlayerBars } from './player/bars/player-bars';
import { startEqualizerPanel } from './player/equalizer/equalizer-panel';
import { startEqualizerRelay } from './player/equalizer/equalizer-relay';
import { startFullscreen } from './player/fullscreen/fullscreen';
import { startFullscreenDesign } from './player/fullscreen/fullscreen-design';
import { startStudio } from './player/karaoke/studio-entries';
import { startOwnLyrics } from './player/lyrics/own-lyrics';
import { startMiniPlayerCommands } from './player/mini-player/mini-commands';
import { startMiniPlayer } from './player/mini-player/mini-player';
import { startDiscordCard } from './player/now-playing/discord';
import { startNowPlaying } from './player/now-playing/now-playing';
import { startPlayback } from './player/playback/playback';
import { startEnqueuing } from './player/queue/enqueue';
import { startQueueAnimation } from './player/queue/queue-animation';
import { startQueuePanel } from './player/queue/queue-panel';
import { startEqualizer } from './player/sound/equalizer';
import { startHost } from './server/api';
import { startChips } from './ui/controls/chips';
import { startNotices } from './ui/notices/notices';
import { startDialogs } from './ui/overlays/dialogs';
import { startLayers } from './ui/overlays/layers';
import { startPanels } from './ui/overlays/panels';

// Operations and values of files that start nothing.
import './player/playback/player-state';
import './music/playlists/add-to-playlist';
import './ui/notices/failures';
import './ui/notices/toast';

const everywhere = true;
const inMainWindow = !IS_MINI_WINDOW && !IS_EQ_WINDOW;

export const modules: readonly (readonly [start: () => void, runs: boolean])[] = [
  // Core
  [startNotices, everywhere],
  [startSeen, inMainWindow],
  [startLayers, everywhere],
  [startHost, everywhere],
  [startPlayback, everywhere],
  [startEqualizer, everywhere],
  [startNowPlaying, everywhere],
  [startDialogs, everywhere],
  [startSignIn, everywhere],

  // Frame
  [startSidebar, everywhere],
  [startCompactSearch, everywhere],
  [startHeader, everywhere],
  [startWindowButtons, everywhere],
  [startViews, everywhere],
  [startChips, everywhere],
  [startPanels, everywhere],
  [startSettingsPanel, everywhere],
  [startThemes, everywhere],
  [startLayout, everywhere],
  [startTrackMenu, everywhere],
  [startEmptyViews, everywhere],

  // Player
  [startQueuePanel, inMainWindow],
  [startEnqueuing, inMainWindow],
  [startQueueAnimation, inMainWindow],
  [startPlayerBars, inMainWindow],
  [startFullscreen, inMainWindow],
  [startFullscreenDesign, everywhere],
  [startDiscordCard, inMainWindow],
  [startBarSwipe, inMainWindow],
  [startEqualizerPanel, !IS_MINI_WINDOW],
  [startMiniPlayer, IS_MINI_WINDOW],
  [startMiniPlayerCommands, inMainWindow],

  // What the desktop program and the phone apps ask of the page
  [startPhoneCallbacks, inMainWindow],
  [startVersionLabel, inMainWindow],
  [startJoinLinks, inMainWindow],
  [startMediaKeys, inMainWindow],
  [startEqualizerRelay, inMainWindow],
  [startUpdateDisplay, inMainWindow],

  // The first requests are on their way while the features start.
  [startUp, everywhere],

  // Features
  [startLibrary, everywhere],
  [startSidebarPlaylists, inMainWindow],
  [startPlaylists, inMainWindow],
  [startPlaylistDetail, inMainWindow],
  [startHome, inMainWindow],
  [startDownloads, inMainWindow],
  [startScreenshotImport, inMainWindow],
  [startSuggestions, inMainWindow],
  [startPreviews, inMainWindow],
  [startSearch, inMainWindow],
  [startOwnLyrics, !IS_EQ_WINDOW],
  [startStudio, inMainWindow],
  [startInstantPlay, inMainWindow],
  [startFilesToLikes, inMainWindow],
  [startPlaylistMenu, inMainWindow],
];
