/**
 * What the first picture doesn't need: it is fetched and started once that is there, in this order. What it offers, the
 * modules of the first picture use by `whenOffered`. Who adds to what another offers stands behind it: `startWatching`
 * before `startOnAir` would leave the page without the live player, and without an error.
 */

import { startLinkedApps } from './account/linked-apps/linked-apps';
import { startMusicImport } from './account/music-import/music-import';
import { startSleepTimer } from './account/sleep-timer/sleep-timer';
import { startSmartHome } from './account/smart-home/smart-home';
import { startTwoFactorCard } from './account/two-factor/two-factor-card';
import { startAnnouncement } from './admin/announcement/announcement';
import { IS_MAIN_WINDOW, IS_MINI_WINDOW } from './core/windows';
import { startWallpaper } from './designs/wallpaper/wallpaper';
import { startHotCues } from './dj/hot-cues/hot-cues';
import { startAboutPage } from './frame/settings/about-page';
import { startTour } from './frame/tour/tour';
import { startWhatsNew } from './frame/whats-new/whats-new';
import { startLanguagePage } from './language/language-page/language-page';
import { startLightShow } from './lights/light-show/light-show';
import { startPcLights } from './lights/pc-lights/pc-lights';
import { startOnAir } from './live/on-air/on-air';
import { startOnAirManager } from './live/on-air-manager/manager-start';
import { startSongRequests } from './live/song-requests/song-requests';
import { startStreamStudio } from './live/stream-studio/stream-studio';
import { startStreamerMode } from './live/streamer-mode/streamer-mode';
import { startWatching } from './live/watching/watching';
import type { Modules } from './modules';
import { startScreenshotImport } from './music/screenshot-import/screenshot-import';
import { startChat } from './people/chat/chat';
import { startQuests } from './people/quests/quests';
import { startSharedLists } from './people/shared-lists/shared-lists';
import { startYearReview } from './people/year-review/year-review';
import { startKaraoke } from './player/karaoke/karaoke-entries';
import { startVisualizer } from './player/visualizer/visualizer';

export const laterModules: Modules = [
  [startAboutPage, !IS_MINI_WINDOW],
  [startQuests, IS_MAIN_WINDOW],
  [startChat, IS_MAIN_WINDOW],
  [startSharedLists, IS_MAIN_WINDOW],
  [startYearReview, IS_MAIN_WINDOW],
  [startStreamStudio, IS_MAIN_WINDOW],
  [startLightShow, IS_MAIN_WINDOW],
  [startPcLights, IS_MAIN_WINDOW],
  [startHotCues, IS_MAIN_WINDOW],
  [startScreenshotImport, IS_MAIN_WINDOW],
  [startKaraoke, IS_MAIN_WINDOW],
  [startStreamerMode, IS_MAIN_WINDOW],
  [startSongRequests, IS_MAIN_WINDOW],
  [startOnAir, IS_MAIN_WINDOW],
  [startOnAirManager, IS_MAIN_WINDOW],
  [startWatching, IS_MAIN_WINDOW],
  [startTwoFactorCard, !IS_MINI_WINDOW],
  [startMusicImport, IS_MAIN_WINDOW],
  [startLinkedApps, IS_MAIN_WINDOW],
  [startSmartHome, IS_MAIN_WINDOW],
  [startSleepTimer, IS_MAIN_WINDOW],
  [startAnnouncement, !IS_MINI_WINDOW],
  [startLanguagePage, !IS_MINI_WINDOW],
  [startWhatsNew, !IS_MINI_WINDOW],
  [startTour, IS_MAIN_WINDOW],
  [startWallpaper, IS_MAIN_WINDOW],
  [startVisualizer, IS_MAIN_WINDOW],
];
