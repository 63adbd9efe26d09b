/** The page's way to the lights in and around the PC: OpenRGB, Govee's lamps, and strips with WLED. */
import { powerMonitor } from 'electron';
import { answer, hear, safeSend } from '../page-bridge';
import { getMainWindow, onMainWindowClosed } from '../windows/main-window';
import { findGoveeLamps } from './govee-search';
import { sendToLamp } from './lamp-datagrams';
import { closeOrgb, connectOrgb, showOrgbColors } from './openrgb-connection';

export function startPcLighting(): void {
  answer('rgbOrgbConnect', ([address]) =>
    connectOrgb(address, () => safeSend(getMainWindow(), 'onRgbOrgbLost')),
  );
  hear('rgbOrgbLeds', ([frame]) => showOrgbColors(frame));
  hear('rgbOrgbClose', closeOrgb);
  onMainWindowClosed(closeOrgb);
  hear('rgbUdp', ([datagram]) => sendToLamp(datagram));
  answer('rgbGoveeScan', findGoveeLamps);
  powerMonitor.on('resume', () => safeSend(getMainWindow(), 'onWake'));
}
