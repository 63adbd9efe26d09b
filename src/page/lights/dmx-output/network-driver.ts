/** Art-Net and sACN: the main process sends the universes that are handed to it. */
import { t } from '../../core/text';
import { uniCount } from '../fixtures/patch';
import { CHANNELS, DARK, type DmxDriver, type OutputContext } from './dmx-driver';

export function openNetwork(
  proto: 'artnet' | 'sacn',
  { settings, frames, countFrame }: OutputContext,
): DmxDriver {
  const bridge = window.DesktopBridge;
  if (!bridge) throw new Error(t('Geht nur in der Windows-App'));
  /** Everybody who was sent light is sent darkness in the end, also after the address has changed. */
  const reached = new Map<string, { host: string; universe: number }>();
  return {
    send() {
      const { iface, unis } = settings();
      for (let index = 0; index < uniCount({ iface, unis }); index++) {
        const target = { host: iface.host ?? '', universe: Math.trunc(iface.universe) + index };
        reached.set(`${target.host} ${target.universe}`, target);
        // A copy: what is handed over as part of a buffer takes the whole buffer along.
        bridge.lichtUdp({ proto, ...target, data: frames.slice(index * CHANNELS, (index + 1) * CHANNELS) });
      }
      countFrame();
    },
    async close() {
      for (const target of reached.values()) bridge.lichtUdp({ proto, ...target, data: DARK });
      bridge.lichtUdpClose();
    },
  };
}
