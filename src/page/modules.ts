/**
 * What the page consists of, in the order in which it starts; `later-modules.ts` has the rest. Of two modules that wrap
 * the same operation the later one is the outer layer, so the order matters.
 */

import { startAccountPage } from './account/account-page/account-page';
import { startConnect } from './account/connect/connect';
import { startSignIn } from './account/sign-in/sign-in';
import { startUp } from './account/start-up/start-up';
import { startTwoFactor } from './account/two-factor/two-factor';
import { startAdministrators } from './admin/administrators/administrators';
import { startSeen } from './core/seen';
import { IS_EQ_WINDOW, IS_MAIN_WINDOW, IS_MINI_WINDOW } from './core/windows';
import { startDesignRecord } from './designs/design-record/design-record';
import { startDesignStudio } from './designs/design-studio/design-studio-entry';
import { startDesignSync } from './designs/design-sync/design-sync';
import { startSeasons } from './designs/seasons/seasons';
import { startJoinLinks } from './desktop/join-links';
import { startMediaKeys } from './desktop/media-keys';
import { startUpdateDisplay } from './desktop/update-display';
import { startAnalysis } from './dj/analysis/analysis';
import { startBeat } from './dj/beat/beat';
import { startMixDisplays } from './dj/mix-displays/mix-displays';
import { startPlanner } from './dj/planner/planner';
import { startSongMap } from './dj/song-map/song-map';
import { startTransitions } from './dj/transitions/transitions';
import { startDesignPage } from './frame/design-page/design-page';
import { startHoverTips } from './frame/hover-tips/hover-tips';
import { startPreviewTiles } from './frame/preview-tiles/preview-tiles';
import { startAccountCard } from './frame/settings/account-card';
import { startLayout } from './frame/settings/layout';
import { startSettingsWindow } from './frame/settings/settings-window';
import { startCompactSearch } from './frame/sidebar/compact-search';
import { startSidebar } from './frame/sidebar/sidebar';
import { startVersionLabel } from './frame/sidebar/version-label';
import { startTrackMenu } from './frame/track-menu/track-menu';
import { startViews } from './frame/views/views';
import { startFullscreenFlag } from './frame/window/fullscreen-flag';
import { startHeader } from './frame/window/header';
import { startWheelVolume } from './frame/window/wheel-volume';
import { startWindowButtons } from './frame/window/window-buttons';
import { startSharedLanguage } from './language/language-page/shared-language';
import { startOnAirTabs } from './live/on-air/on-air-tabs';
import { startSongRequestsTab } from './live/song-requests/song-requests-tab';
import { startAlbums } from './music/albums/albums';
import { startArtists } from './music/artists/artists';
import { startDownloads } from './music/downloads/downloads';
import { startFilesToLikes } from './music/files-to-likes/files-to-likes';
import { startForYou } from './music/for-you/for-you';
import { startHome } from './music/home/home';
import { startInstantPlay } from './music/instant/instant';
import { startLibrary } from './music/library/library';
import { startListeningReview } from './music/listening-review/listening-review';
import { startPlaylistDetail } from './music/playlist-detail/playlist-detail';
import { startPlaylistMenu } from './music/playlist-menu/playlist-menu';
import { startPlaylists } from './music/playlists/playlists';
import { startSidebarPlaylists } from './music/playlists/sidebar-playlists';
import { startPreviews } from './music/previews/previews';
import { startRadio } from './music/radio/radio';
import { startSearch } from './music/search/search';
import { startSuggestions } from './music/search/suggestions';
import { startUploads } from './music/uploads/uploads';
import { startBadges } from './people/badges/badges';
import { startChatTab } from './people/chat/chat-tab';
import { startFriends } from './people/friends/friends';
import { startJams } from './people/jams/jams';
import { startListenAlong } from './people/listen-along/listen-along';
import { startProfiles } from './people/profiles/profiles';
import { startPhoneCallbacks } from './phone/phone-callbacks';
import { startBarSwipe } from './player/bars/bar-swipe';
import { startPlayerBars } from './player/bars/player-bars';
import { startEqualizerPanel } from './player/equalizer/equalizer-panel';
import { startEqualizerRelay } from './player/equalizer/equalizer-relay';
import { startFullscreen } from './player/fullscreen/fullscreen';
import { startFullscreenDesign } from './player/fullscreen/fullscreen-design';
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
import { startTopBarControls } from './player/top-bar-controls/top-bar-controls';
import { startHost } from './server/api';
import { startChips } from './ui/controls/chips';
import { startDoubleClicks } from './ui/controls/double-clicks';
import { startPictures } from './ui/lists/failed-pictures';
import { startNotices } from './ui/notices/notices';
import { startDialogs } from './ui/overlays/dialogs';
import { startLayers } from './ui/overlays/layers';
import { startPanels } from './ui/overlays/panels';

// Operations and values of files that start nothing.
import './player/playback/player-state';
import './ui/notices/toast';

const everywhere = true;

export type Modules = readonly (readonly [start: () => void, runs: boolean])[];

export const modules: Modules = [
  // Core
  [startNotices, everywhere],
  [startSeen, IS_MAIN_WINDOW],
  [startDoubleClicks, everywhere],
  [startLayers, everywhere],
  [startPictures, everywhere],
  [startHost, everywhere],
  [startPlayback, everywhere],
  [startEqualizer, everywhere],
  [startNowPlaying, everywhere],
  [startDialogs, everywhere],
  [startSignIn, everywhere],
  // The first requests are on their way while the others start.
  [startUp, everywhere],
  [startDesignRecord, everywhere],
  [startDesignStudio, everywhere],
  [startTwoFactor, !IS_MINI_WINDOW],

  // Frame
  [startSidebar, everywhere],
  [startCompactSearch, everywhere],
  [startHeader, everywhere],
  [startWindowButtons, IS_MAIN_WINDOW],
  [startFullscreenFlag, everywhere],
  [startWheelVolume, IS_MAIN_WINDOW],
  [startViews, everywhere],
  [startChips, everywhere],
  [startPanels, everywhere],
  [startSettingsWindow, !IS_MINI_WINDOW],
  [startAccountCard, !IS_MINI_WINDOW],
  [startDesignPage, !IS_MINI_WINDOW],
  [startLayout, !IS_MINI_WINDOW],
  [startTrackMenu, everywhere],
  [startHoverTips, everywhere],
  [startPreviewTiles, !IS_MINI_WINDOW],

  // Player
  [startQueuePanel, IS_MAIN_WINDOW],
  [startEnqueuing, IS_MAIN_WINDOW],
  [startQueueAnimation, IS_MAIN_WINDOW],
  [startPlayerBars, IS_MAIN_WINDOW],
  [startTopBarControls, IS_MAIN_WINDOW],
  [startFullscreen, IS_MAIN_WINDOW],
  [startFullscreenDesign, !IS_MINI_WINDOW],
  [startDiscordCard, IS_MAIN_WINDOW],
  [startBarSwipe, IS_MAIN_WINDOW],
  [startEqualizerPanel, !IS_MINI_WINDOW],
  [startMiniPlayer, IS_MINI_WINDOW],
  [startMiniPlayerCommands, IS_MAIN_WINDOW],

  // What the desktop program and the phone apps ask of the page
  [startPhoneCallbacks, IS_MAIN_WINDOW],
  [startVersionLabel, IS_MAIN_WINDOW],
  [startJoinLinks, IS_MAIN_WINDOW],
  [startMediaKeys, IS_MAIN_WINDOW],
  [startEqualizerRelay, IS_MAIN_WINDOW],
  [startUpdateDisplay, IS_MAIN_WINDOW],

  // Music
  [startLibrary, everywhere],
  [startSidebarPlaylists, IS_MAIN_WINDOW],
  [startPlaylists, IS_MAIN_WINDOW],
  [startPlaylistDetail, IS_MAIN_WINDOW],
  [startHome, IS_MAIN_WINDOW],
  [startListeningReview, IS_MAIN_WINDOW],
  [startForYou, IS_MAIN_WINDOW],
  [startAlbums, everywhere],
  [startArtists, IS_MAIN_WINDOW],
  [startRadio, IS_MAIN_WINDOW],
  [startUploads, IS_MAIN_WINDOW],

  // People
  [startBadges, everywhere],
  [startFriends, IS_MAIN_WINDOW],
  [startProfiles, IS_MAIN_WINDOW],
  [startListenAlong, IS_MAIN_WINDOW],
  [startJams, IS_MAIN_WINDOW],

  // The tabs of later modules: nothing in the sidebar moves when those come
  [startSongRequestsTab, IS_MAIN_WINDOW],
  [startOnAirTabs, IS_MAIN_WINDOW],
  [startChatTab, IS_MAIN_WINDOW],

  // The Smart-DJ, and outside it what sends the player's commands to other devices
  [startBeat, everywhere],
  [startAnalysis, everywhere],
  [startPlanner, everywhere],
  [startTransitions, IS_MAIN_WINDOW],
  [startMixDisplays, IS_MAIN_WINDOW],
  [startConnect, IS_MAIN_WINDOW],
  [startSongMap, everywhere],

  // Search and instant play
  [startDownloads, IS_MAIN_WINDOW],
  [startSuggestions, IS_MAIN_WINDOW],
  [startPreviews, IS_MAIN_WINDOW],
  [startSearch, IS_MAIN_WINDOW],
  [startOwnLyrics, !IS_EQ_WINDOW],
  [startInstantPlay, IS_MAIN_WINDOW],
  [startFilesToLikes, IS_MAIN_WINDOW],
  [startPlaylistMenu, IS_MAIN_WINDOW],

  // Account and looks; the design sync is the outermost layer on everything that changes the look.
  [startAccountPage, IS_MAIN_WINDOW],
  // Whenever its user leaves, the administrators' session has to end.
  [startAdministrators, !IS_MINI_WINDOW],
  [startSeasons, everywhere],
  [startDesignSync, IS_MAIN_WINDOW],

  // The other windows restart by it, and ask the main one what to show.
  [startSharedLanguage, everywhere],
];
