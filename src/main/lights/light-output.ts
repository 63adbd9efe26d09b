/** The light show's way to stage lights: over the network from here, and to adapters that the page opens itself. */
import { answer, hear } from '../page-bridge';
import { setLastWork } from '../windows/last-work';
import { onMainWindowClosed } from '../windows/main-window';
import { startDeviceChoice } from './device-choice';
import { closeSender, sendUniverse } from './dmx-sender';
import { findArtNetNodes } from './node-search';

export function startLightOutput(): void {
  hear('lichtUdp', ([message]) => sendUniverse(message));
  hear('lichtUdpClose', closeSender);
  onMainWindowClosed(closeSender);
  hear('setLightsConnected', ([isConnected], window) => setLastWork(window, 'darkenLights', isConnected));
  answer('lichtArtnetFind', findArtNetNodes);
  startDeviceChoice();
}
