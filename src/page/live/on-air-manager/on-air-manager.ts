/**
 * The On Air Manager, in which a DJ prepares a broadcast and sends it. It is loaded when a DJ opens it for the first
 * time, and put together here; then it stays for the page's life. Of its folders, `frame` holds what stands around the
 * others, `sources` and `picture` make what `sending` sends, and `obs` stands in their place.
 */
import './on-air-manager.css';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { resolveActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { askOnAir } from '../on-air/on-air-request';
import { startBroadcastChat } from './frame/broadcast-chat';
import { drawFrame, showTab } from './frame/manager-frame';
import { showTips } from './frame/manager-tips';
import { startOwnProfile } from './frame/own-profile';
import { startRecordingsPane } from './frame/recordings-pane';
import { startStatusBar } from './frame/status-bar';
import { addManagerActions, managerAction, tellManager } from './manager-events';
import { saveCfg } from './manager-settings';
import { manager, type OnAirMeReply } from './manager-state';
import { startObsMode } from './obs/obs-mode';
import { startBroadcastPicture } from './picture/broadcast-picture';
import { startLayoutPane } from './picture/layout-pane';
import { startPictureClock } from './picture/picture-clock';
import { startGoingLive } from './sending/going-live';
import { startQualityDesk } from './sending/quality-desk';
import { startRunningBroadcast } from './sending/running-broadcast';
import { setupMix } from './sources/broadcast-mixer';
import { listDevices } from './sources/device-lists';
import { startDevicesPane } from './sources/devices-pane';
import { startLevelMeters } from './sources/level-meters';
import { startMixerPane } from './sources/mixer-pane';
import { startSourceSwitches } from './sources/source-switches';
import { startSourceTiles } from './sources/source-tiles';

let built = false;

function buildManager(): void {
  built = true;
  const view = byId('view-onairmgr');
  drawFrame(view);
  resolveActions(view, managerAction);
  addManagerActions({
    tips: showTips,
    tab({ argument }) {
      showTab(argument);
      saveCfg();
    },
  });
  startSourceSwitches();
  startSourceTiles();
  startMixerPane();
  startLevelMeters();
  startLayoutPane();
  startDevicesPane();
  startStatusBar();
  startOwnProfile();
  startObsMode();
  startBroadcastPicture();
  startPictureClock();
  startQualityDesk();
  startRunningBroadcast();
  startGoingLive();
  startBroadcastChat();
  startRecordingsPane();
}

const turn = createTurns();

export async function openManager(): Promise<void> {
  if (!built) buildManager();
  // The levels move before anybody is live, and also while the server takes its time.
  try {
    setupMix();
  } catch (failure) {
    // Whoever needs the sound tries again.
    console.warn('[Kavoron]', failure);
  }
  void listDevices();
  const isCurrent = turn();
  const me = await askOnAir<OnAirMeReply>('/api/onair/me');
  if (!isCurrent()) return;
  manager.me = me;
  if (me.ok && me.live && !me.live.obs && manager.sid === null) {
    manager.err = t(
      'Auf einem anderen Gerät läuft gerade noch eine Übertragung von dir – „Live gehen“ beendet sie.',
    );
  }
  tellManager('opened');
}
