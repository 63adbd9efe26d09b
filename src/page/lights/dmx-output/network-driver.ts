/** Art-Net and sACN: the main process sends the universes that are handed to it. */
import { isIpAddress } from '../../core/ip-address';
import { t, tf } from '../../core/text';
import { firstUniverse, uniCount } from '../fixtures/patch';
import { CHANNELS, DARK, type DmxDriver, type OutputContext } from './dmx-driver';

export function openNetwork(
  proto: 'artnet' | 'sacn',
  { settings, frames, countFrame }: OutputContext,
): DmxDriver {
  const bridge = window.DesktopBridge;
  if (!bridge) throw new Error(t('Geht nur in der Windows-App'));
  /** Who was sent light is sent darkness when nothing more follows: in the end, and after the address has changed. */
  let reached: readonly { host: string; universe: number }[] = [];
  function darken(targets: typeof reached): void {
    for (const target of targets) bridge?.lichtUdp({ proto, ...target, data: DARK });
  }
  return {
    fault() {
      const host = settings().iface.host?.trim();
      if (!host || isIpAddress(host)) return '';
      return tf('„{0}“ hat keine gültige Adresse', proto === 'sacn' ? 'sACN' : 'Art-Net');
    },
    send() {
      const { iface, unis } = settings();
      const targets = Array.from({ length: uniCount({ iface, unis }) }, (_, index) => ({
        host: iface.host ?? '',
        universe: firstUniverse(iface) + index,
      }));
      darken(
        reached.filter(
          (former) =>
            !targets.some(({ host, universe }) => host === former.host && universe === former.universe),
        ),
      );
      reached = targets;
      for (const [index, target] of targets.entries()) {
        // A copy: what is handed over as part of a buffer takes the whole buffer along.
        bridge.lichtUdp({ proto, ...target, data: frames.slice(index * CHANNELS, (index + 1) * CHANNELS) });
      }
      countFrame();
    },
    async close() {
      darken(reached);
      bridge.lichtUdpClose();
    },
  };
}
