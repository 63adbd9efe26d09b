/**
 * What the first picture doesn't need: it is fetched and started once that is there, in this order. What it offers, the
 * modules of the first picture use by `whenOffered`.
 */

import { startLinkedApps } from './account/linked-apps/linked-apps';
import { startMusicImport } from './account/music-import/music-import';
import { startSleepTimer } from './account/sleep-timer/sleep-timer';
import { startSmartHome } from './account/smart-home/smart-home';
import { startTwoFactorCard } from './account/two-factor/two-factor-card';
import { startAnnouncement } from './admin/announcement/announcement';
import { IS_MINI_WINDOW } from './core/windows';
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
import { inMainWindow, type Modules } from './modules';
import { startScreenshotImport } from './music/screenshot-import/screenshot-import';
import { startUploads } from './music/uploads/uploads';
import { startChat } from './people/chat/chat';
import { startQuests } from './people/quests/quests';
import { startSharedLists } from './people/shared-lists/shared-lists';
import { startYearReview } from './people/year-review/year-review';
import { startKaraoke } from './player/karaoke/karaoke-entries';
import { startVisualizer } from './player/visualizer/visualizer';

export const laterModules: Modules = [
  [startAboutPage, !IS_MINI_WINDOW],
  [startUploads, inMainWindow],
  [startQuests, inMainWindow],
  [startChat, inMainWindow],
  [startSharedLists, inMainWindow],
  [startYearReview, inMainWindow],
  [startStreamStudio, inMainWindow],
  [startLightShow, inMainWindow],
  [startPcLights, inMainWindow],
  [startHotCues, inMainWindow],
  [startScreenshotImport, inMainWindow],
  [startKaraoke, inMainWindow],
  [startStreamerMode, inMainWindow],
  [startSongRequests, inMainWindow],
  [startOnAir, inMainWindow],
  [startOnAirManager, inMainWindow],
  [startWatching, inMainWindow],
  [startTwoFactorCard, !IS_MINI_WINDOW],
  [startMusicImport, inMainWindow],
  [startLinkedApps, inMainWindow],
  [startSmartHome, inMainWindow],
  [startSleepTimer, inMainWindow],
  [startAnnouncement, !IS_MINI_WINDOW],
  [startLanguagePage, !IS_MINI_WINDOW],
  [startWhatsNew, !IS_MINI_WINDOW],
  [startTour, inMainWindow],
  [startWallpaper, inMainWindow],
  [startVisualizer, inMainWindow],
];
