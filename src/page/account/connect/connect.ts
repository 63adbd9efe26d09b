/** Moves the music between the user's devices, and steers another one with the player's own buttons. */
import { assign } from '../../../shared/assign';
import { isAndroid, isIOS } from '../../core/host';
import { onSignInChange } from '../../core/session';
import { onServedSource } from '../../player/playback/sources';
import { startAmazonCard } from './amazon-link';
import { connect, tellConnectChange } from './connect-state';
import { startDeviceMenu, toggleMenu } from './device-menu';
import { askEchos, startEchos } from './echo/echo-poll';
import { startEchoVolume } from './echo/echo-volume';
import { startHeartbeat } from './heartbeat';
import { holdHere, playHere, playUntakenSong, transferTo } from './moving';
import { steerOperations } from './player-layers';
import { shadowInfo, startSilentCopy } from './silent-copy';
import { detach, disconnect, updateControl } from './steering';

async function learnName(): Promise<void> {
  const name = await window.DesktopBridge?.getDeviceName();
  if (name) connect.name = name;
}

/** The next user has other devices. */
function forgetDevices(): void {
  detach(true);
  assign(connect, { devices: [], activeId: null, lastActiveId: null, userDetached: false });
  tellConnectChange();
}

export function startConnect(): void {
  if (isAndroid || isIOS) return;
  void learnName();
  steerOperations();
  startDeviceMenu();
  startHeartbeat((askedAt) => {
    if (!playUntakenSong(askedAt)) updateControl(askedAt);
  });
  startEchos();
  startEchoVolume();
  startAmazonCard();
  startSilentCopy();
  onSignInChange(forgetDevices);
  // A station or a friend's music plays here; the other device keeps its own. A song that is sung comes here with its queue,
  // and stays when the studio closes.
  onServedSource((kind) => (kind === 'karaoke' ? holdHere() : detach(true)));
  window.KavoronConnect = {
    state: connect,
    transferTo,
    playHere,
    disconnect,
    toggleMenu,
    alexaRefresh: async () => askEchos(),
    shadowInfo,
  };
}
