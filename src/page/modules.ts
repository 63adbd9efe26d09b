/**
 * Everything that the page consists of, in the order in which it starts. Of two modules that wrap the same operation
 * the later one is the outer layer, so the order matters.
 */

import { startAccountPage } from './account/account-page/account-page';
import { startConnect } from './account/connect/connect';
import { startLinkedApps } from './account/linked-apps/linked-apps';
import { startMusicImport } from './account/music-import/music-import';
import { startSignIn } from './account/sign-in/sign-in';
import { startSleepTimer } from './account/sleep-timer/sleep-timer';
import { startSmartHome } from './account/smart-home/smart-home';
import { startUp } from './account/start-up/start-up';
import { startTwoFactor } from './account/two-factor/two-factor';
import { startTwoFactorCard } from './account/two-factor/two-factor-card';
import { startAdministrators } from './admin/administrators/administrators';
import { startAnnouncement } from './admin/announcement/announcement';
import { startSeen } from './core/seen';
import { IS_EQ_WINDOW, IS_MINI_WINDOW } from './core/windows';
import { startDesignRecord } from './designs/design-record/design-record';
import { startDesignStudio } from './designs/design-studio/design-studio-entry';
import { startDesignSync } from './designs/design-sync/design-sync';
import { startSeasons } from './designs/seasons/seasons';
import { startWallpaper } from './designs/wallpaper/wallpaper';
import { startJoinLinks } from './desktop/join-links';
import { startMediaKeys } from './desktop/media-keys';
import { startUpdateDisplay } from './desktop/update-display';
import { startAnalysis } from './dj/analysis/analysis';
import { startBeat } from './dj/beat/beat';
import { startHotCues } from './dj/hot-cues/hot-cues';
import { startMixDisplays } from './dj/mix-displays/mix-displays';
import { startPlanner } from './dj/planner/planner';
import { startSongMap } from './dj/song-map/song-map';
import { startTransitions } from './dj/transitions/transitions';
import { startDesignPage } from './frame/design-page/design-page';
import { startHoverTips } from './frame/hover-tips/hover-tips';
import { startPreviewTiles } from './frame/preview-tiles/preview-tiles';
import { startAboutPage } from './frame/settings/about-page';
import { startAccountCard } from './frame/settings/account-card';
import { startLayout } from './frame/settings/layout';
import { startSettingsWindow } from './frame/settings/settings-window';
import { startCompactSearch } from './frame/sidebar/compact-search';
import { startSidebar } from './frame/sidebar/sidebar';
import { startVersionLabel } from './frame/sidebar/version-label';
import { startTour } from './frame/tour/tour';
import { startTrackMenu } from './frame/track-menu/track-menu';
import { startViews } from './frame/views/views';
import { startWhatsNew } from './frame/whats-new/whats-new';
import { startFullscreenFlag } from './frame/window/fullscreen-flag';
import { startHeader } from './frame/window/header';
import { startWheelVolume } from './frame/window/wheel-volume';
import { startWindowButtons } from './frame/window/window-buttons';
import { startLanguagePage } from './language/language-page/language-page';
import { startLightShow } from './lights/light-show/light-show';
import { startPcLights } from './lights/pc-lights/pc-lights';
import { startOnAir } from './live/on-air/on-air';
import { startOnAirManager } from './live/on-air-manager/manager-start';
import { startSongRequests } from './live/song-requests/song-requests';
import { startStreamStudio } from './live/stream-studio/stream-studio';
import { startStreamerMode } from './live/streamer-mode/streamer-mode';
import { startWatching } from './live/watching/watching';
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
import { startScreenshotImport } from './music/screenshot-import/screenshot-import';
import { startSearch } from './music/search/search';
import { startSuggestions } from './music/search/suggestions';
import { startUploads } from './music/uploads/uploads';
import { startBadges } from './people/badges/badges';
import { startChat } from './people/chat/chat';
import { startFriends } from './people/friends/friends';
import { startJams } from './people/jams/jams';
import { startListenAlong } from './people/listen-along/listen-along';
import { startProfiles } from './people/profiles/profiles';
import { startQuests } from './people/quests/quests';
import { startSharedLists } from './people/shared-lists/shared-lists';
import { startYearReview } from './people/year-review/year-review';
import { startPhoneCallbacks } from './phone/phone-callbacks';
import { startBarSwipe } from './player/bars/bar-swipe';
import { startPlayerBars } from './player/bars/player-bars';
import { startEqualizerPanel } from './player/equalizer/equalizer-panel';
import { startEqualizerRelay } from './player/equalizer/equalizer-relay';
import { startFullscreen } from './player/fullscreen/fullscreen';
import { startFullscreenDesign } from './player/fullscreen/fullscreen-design';
import { startKaraoke } from './player/karaoke/karaoke-entries';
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
const inMainWindow = !IS_MINI_WINDOW && !IS_EQ_WINDOW;

export const modules: readonly (readonly [start: () => void, runs: boolean])[] = [
  // Core
  [startNotices, everywhere],
  [startSeen, inMainWindow],
  [startDoubleClicks, everywhere],
  [startLayers, everywhere],
  [startPictures, everywhere],
  [startHost, everywhere],
  [startPlayback, everywhere],
  [startEqualizer, everywhere],
  [startNowPlaying, everywhere],
  [startDialogs, everywhere],
  [startSignIn, everywhere],
  [startDesignRecord, everywhere],
  [startDesignStudio, everywhere],
  [startTwoFactor, !IS_MINI_WINDOW],

  // Frame
  [startSidebar, everywhere],
  [startCompactSearch, everywhere],
  [startHeader, everywhere],
  [startWindowButtons, inMainWindow],
  [startFullscreenFlag, everywhere],
  [startWheelVolume, inMainWindow],
  [startViews, everywhere],
  [startChips, everywhere],
  [startPanels, everywhere],
  [startSettingsWindow, !IS_MINI_WINDOW],
  [startAccountCard, !IS_MINI_WINDOW],
  [startDesignPage, !IS_MINI_WINDOW],
  [startLayout, !IS_MINI_WINDOW],
  [startAboutPage, !IS_MINI_WINDOW],
  [startTrackMenu, everywhere],
  [startHoverTips, everywhere],
  [startPreviewTiles, !IS_MINI_WINDOW],

  // Player
  [startQueuePanel, inMainWindow],
  [startEnqueuing, inMainWindow],
  [startQueueAnimation, inMainWindow],
  [startPlayerBars, inMainWindow],
  [startTopBarControls, inMainWindow],
  [startFullscreen, inMainWindow],
  [startFullscreenDesign, !IS_MINI_WINDOW],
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

  // Music
  [startLibrary, everywhere],
  [startSidebarPlaylists, inMainWindow],
  [startPlaylists, inMainWindow],
  [startPlaylistDetail, inMainWindow],
  [startHome, inMainWindow],
  [startListeningReview, inMainWindow],
  [startForYou, inMainWindow],
  [startAlbums, everywhere],
  [startArtists, inMainWindow],
  [startRadio, inMainWindow],
  [startUploads, inMainWindow],

  // People
  [startBadges, everywhere],
  [startFriends, inMainWindow],
  [startProfiles, inMainWindow],
  [startQuests, inMainWindow],
  [startChat, inMainWindow],
  [startListenAlong, inMainWindow],
  [startJams, inMainWindow],
  [startSharedLists, inMainWindow],
  [startYearReview, inMainWindow],

  // The Smart-DJ, and outside it what sends the player's commands to other devices
  [startBeat, everywhere],
  [startAnalysis, everywhere],
  [startPlanner, everywhere],
  [startTransitions, inMainWindow],
  [startMixDisplays, inMainWindow],
  [startStreamStudio, inMainWindow],
  [startConnect, inMainWindow],
  [startSongMap, everywhere],

  // Lights and cues
  [startLightShow, inMainWindow],
  [startPcLights, inMainWindow],
  [startHotCues, inMainWindow],

  // Search and instant play
  [startDownloads, inMainWindow],
  [startScreenshotImport, inMainWindow],
  [startSuggestions, inMainWindow],
  [startPreviews, inMainWindow],
  [startSearch, inMainWindow],
  [startOwnLyrics, !IS_EQ_WINDOW],
  [startKaraoke, inMainWindow],
  [startInstantPlay, inMainWindow],
  [startFilesToLikes, inMainWindow],
  [startPlaylistMenu, inMainWindow],

  // Live
  [startStreamerMode, inMainWindow],
  [startSongRequests, inMainWindow],
  [startOnAir, inMainWindow],
  [startOnAirManager, inMainWindow],
  [startWatching, inMainWindow],

  // Account and administrators
  [startAccountPage, inMainWindow],
  [startTwoFactorCard, !IS_MINI_WINDOW],
  [startMusicImport, inMainWindow],
  [startLinkedApps, inMainWindow],
  [startSmartHome, inMainWindow],
  [startSleepTimer, inMainWindow],
  [startAdministrators, !IS_MINI_WINDOW],
  [startAnnouncement, !IS_MINI_WINDOW],

  // Guides and looks; the design sync is the outermost layer on everything that changes the look.
  [startLanguagePage, !IS_MINI_WINDOW],
  [startWhatsNew, !IS_MINI_WINDOW],
  [startTour, inMainWindow],
  [startWallpaper, inMainWindow],
  [startSeasons, everywhere],
  [startDesignSync, inMainWindow],
];
