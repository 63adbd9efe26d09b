/**
 * The On Air Manager, in which a DJ prepares a broadcast and sends it. It is loaded when a DJ opens it for the first
 * time, and put together here; then it stays for the page's life.
 */
import './on-air-manager.css';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { resolveActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { askOnAir } from '../on-air/on-air-request';
import { startBroadcastChat } from './broadcast-chat';
import { setupMix } from './broadcast-mixer';
import { listDevices } from './device-lists';
import { startDevicesPane } from './devices-pane';
import { startGoingLive } from './going-live';
import { startLayoutPane } from './layout-pane';
import { startLevelMeters } from './level-meters';
import { addManagerActions, managerAction, tellManager } from './manager-events';
import { drawFrame, showTab } from './manager-frame';
import { saveCfg } from './manager-settings';
import { manager, type OnAirMeReply } from './manager-state';
import { showTips } from './manager-tips';
import { startMixerPane } from './mixer-pane';
import { startObsMode } from './obs-mode';
import { startOwnProfile } from './own-profile';
import { startRecordingsPane } from './recordings-pane';
import { startSourceSwitches } from './source-switches';
import { startSourceTiles } from './source-tiles';
import { startStatusBar } from './status-bar';
import { startStudioBroadcast } from './studio-broadcast';
import { startStudioClock } from './studio-clock';
import { startStudioDesk } from './studio-desk';
import { startStudioPicture } from './studio-picture';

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
  startStudioPicture();
  startStudioClock();
  startStudioDesk();
  startStudioBroadcast();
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
