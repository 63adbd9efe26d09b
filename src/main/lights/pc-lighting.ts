/** The light show's way to the lights in and around the PC: none are supported yet, and pages are told so. */
import { answer } from '../page-bridge';

export function startPcLighting(): void {
  answer('rgbOrgbConnect', () => ({
    ok: false,
    devices: [],
    error: 'PC-Beleuchtung wird noch nicht unterstützt',
  }));
  answer('rgbGoveeScan', () => []);
}
