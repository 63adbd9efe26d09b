/**
 * Everything that the page consists of, in the order in which it starts. Of two modules that wrap the same operation
 * the later one is the outer layer, so the order matters.
 */
import { startLayers } from './core/layers';
import { startSeen } from './core/seen';
import { IS_EQ_WINDOW, IS_MINI_WINDOW } from './core/windows';
import { startEqualizerRelay } from './desktop/equalizer-relay';
import { startJoinLinks } from './desktop/join-links';
import { startMediaKeys } from './desktop/media-keys';
import { startUpdateDisplay } from './desktop/update';
import { startVersionLabel } from './desktop/version-label';
import { startDialogs } from './dialogs/dialogs';
import { startScreenshotImport } from './downloads/screenshot-import';
import { startDownloads } from './downloads/start';
import { startChips } from './frame/chips';
import { startCompactSearch } from './frame/compact-search';
import { startEmptyViews } from './frame/empty-views';
import { startHeader } from './frame/header';
import { startLayout } from './frame/layout';
import { startPanels } from './frame/panels';
import { startSettingsPanel } from './frame/settings-panel';
import { startSidebar } from './frame/sidebar';
import { startThemes } from './frame/themes';
import { startViews } from './frame/views';
import { startWindowButtons } from './frame/window-buttons';
import { startHome } from './home/home';
import { startHost } from './host/api';
import { startPhoneCallbacks } from './host/phone-callbacks';
import { startInstantPlay } from './instant/instant';
import { startLibrary } from './library/library';
import { startTrackMenu } from './library/track-menu';
import { startNotices } from './notices/notices';
import { startBarSwipe } from './player/bar-swipe';
import { startPlayerBars } from './player/bars';
import { startDiscordCard } from './player/discord';
import { startEqualizer } from './player/equalizer';
import { startEqualizerPanel } from './player/equalizer-panel';
import { startFullscreen } from './player/fullscreen';
import { startFullscreenDesign } from './player/fullscreen-design';
import { startMiniPlayerCommands } from './player/mini-player/commands';
import { startMiniPlayer } from './player/mini-player/mini-player';
import { startNowPlaying } from './player/now-playing';
import { startPlayback } from './player/playback';
import { startQueueAnimation } from './player/queue-animation';
import { startQueuePanel } from './player/queue-panel';
import { startFilesToLikes } from './playlists/files-to-likes';
import { startPlaylistMenu } from './playlists/menu';
import { startPlaylists } from './playlists/playlists';
import { startSidebarPlaylists } from './playlists/sidebar';
import { startPreviews } from './search/preview';
import { startSearch } from './search/search';
import { startSuggestions } from './search/suggestions';
import { startSignIn } from './sign-in/sign-in';
import { startUp } from './start/start-up';
import { startOwnLyrics } from './studio/own-lyrics';
import { startStudio } from './studio/start';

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
  [startEmptyViews, everywhere],

  // Player
  [startQueuePanel, inMainWindow],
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
  [startTrackMenu, everywhere],
  [startSidebarPlaylists, inMainWindow],
  [startPlaylists, inMainWindow],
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
