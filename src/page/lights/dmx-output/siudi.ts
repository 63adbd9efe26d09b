/** What is known of the user's SIUDI interface, for as long as the page is open. */
import { assign } from '../../../shared/assign';
import type { SiudiProbeResult } from '../../facades/lights';
import { findUsbDevice } from './adapter-choice';
import { type DmxDriver, type Lose, type OutputContext, settled } from './dmx-driver';
import {
  failureText,
  newReport,
  openAdapter,
  SIUDI,
  type SiudiAdapter,
  type SiudiReport,
} from './siudi-adapter';
import { driveSiudi } from './siudi-driver';
import { probeAdapter } from './siudi-probe';

export interface Siudi {
  /** False once the adapter has shown that it doesn't take data in this way. */
  isSuited: boolean;
  open(mayRequest: boolean, lose: Lose, signal: AbortSignal): Promise<DmxDriver>;
  /** The output has to be closed before. */
  probe(onProgress: (text: string) => void, signal: AbortSignal): Promise<SiudiProbeResult>;
  noteFailure(failure: unknown): void;
  report(): SiudiReport | null;
}

export function createSiudi(context: OutputContext): Siudi {
  let report: SiudiReport | null = null;
  let lastProbe: SiudiProbeResult | null = null;

  async function openFound(mayRequest: boolean, signal: AbortSignal): Promise<[SiudiAdapter, SiudiReport]> {
    const device = await findUsbDevice(SIUDI, mayRequest);
    signal.throwIfAborted();
    report = newReport(device);
    return [await openAdapter(device, context.settings().iface, report), report];
  }

  const siudi: Siudi = {
    isSuited: true,
    async open(mayRequest, lose, signal) {
      const [adapter, about] = await openFound(mayRequest, signal);
      siudi.isSuited ||= mayRequest;
      return driveSiudi(adapter, about, context, lose, () => {
        siudi.isSuited = false;
      });
    },
    async probe(onProgress, signal) {
      const [adapter] = await openFound(false, signal);
      const result = { out: [], in: [], ctrl: [], found: null };
      lastProbe = result;
      try {
        await probeAdapter(adapter, context.frames, result, onProgress, signal);
      } finally {
        await settled(adapter.device.close());
      }
      return result;
    },
    noteFailure(failure) {
      if (report) report.error = failureText(failure);
    },
    report: () => report && assign(report, { probe: lastProbe }),
  };
  return siudi;
}
