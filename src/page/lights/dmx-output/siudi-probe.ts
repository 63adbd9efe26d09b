/** Searches a SIUDI interface for a way in which it takes frames. It is sent nothing but these, and else only asked. */
import { wait } from '../../../shared/wait';
import { t } from '../../core/text';
import type { SiudiProbeResult } from '../../facades/lights';
import { CHANNELS, settled, within } from './dmx-driver';
import {
  ask,
  clearHalt,
  DEVICE_INFO,
  FORMATS,
  failureName,
  hexText,
  isTimeout,
  type SiudiAdapter,
  sendFrame,
} from './siudi-adapter';

const QUESTIONS = [0, 1, 2, 3, 4, 5, 6, 8, 0x10, 0x20, 0x30, DEVICE_INFO, 0x40, 0x80, 0xa0, 0xc0];
const TRIES = 4;
/** Milliseconds for an answer, and for taking a frame. */
const LONGEST_READ = 500;
const LONGEST_ANSWER = 400;
const LONGEST_SEND = 700;
const PACE = 25;

/** Ends whatever the device hasn't done in time. */
async function reclaim({ device, claimed }: SiudiAdapter): Promise<void> {
  await settled(device.releaseInterface(claimed.interfaceNumber));
  await settled(device.claimInterface(claimed.interfaceNumber));
}

/** What a failure is called in the result; one by time is also cleared away. */
async function noteFailure(adapter: SiudiAdapter, failure: unknown, tooLate: string): Promise<string> {
  if (!isTimeout(failure)) return failureName(failure);
  await reclaim(adapter);
  return tooLate;
}

export async function probeAdapter(
  adapter: SiudiAdapter,
  frames: Uint8Array,
  result: { out: string[]; in: string[]; ctrl: string[]; found: SiudiProbeResult['found'] },
  onProgress: (text: string) => void,
  signal: AbortSignal,
): Promise<void> {
  const { device, claimed } = adapter;
  const endpoints = (wanted: USBDirection) =>
    claimed.alternate.endpoints
      .filter(({ direction }) => direction === wanted)
      .map(({ endpointNumber }) => endpointNumber);

  for (const endpoint of endpoints('in')) {
    signal.throwIfAborted();
    onProgress(`${t('Lese Endpunkt')} ${endpoint} …`);
    const read = within(LONGEST_READ, device.transferIn(endpoint, 64));
    const answer = await read.then(
      ({ status, data }) => `${status} ${hexText(data)}`,
      (failure) => noteFailure(adapter, failure, 'nichts'),
    );
    result.in.push(`${endpoint}: ${answer}`);
  }

  for (const request of QUESTIONS) {
    for (const index of [0, 1]) {
      signal.throwIfAborted();
      try {
        const { status, data } = await within(LONGEST_ANSWER, ask(device, request, index));
        if (status === 'ok') result.ctrl.push(`0x${request.toString(16)}/${index}: ${hexText(data)}`);
      } catch (failure) {
        if (isTimeout(failure)) await reclaim(adapter);
      }
    }
  }

  for (const endpoint of endpoints('out')) {
    for (const format of FORMATS) {
      signal.throwIfAborted();
      onProgress(`${t('Teste Endpunkt')} ${endpoint} (${format}) …`);
      const way = { ...adapter, endpoint, format };
      await clearHalt(way).catch(() => {});
      const taken = await countTaken(way, frames).catch((failure) => noteFailure(adapter, failure, 'hängt'));
      result.out.push(`${endpoint}/${format}: ${typeof taken === 'number' ? `ok ${taken}/${TRIES}` : taken}`);
      if (taken === TRIES) result.found ??= { ep: endpoint, fmt: format };
    }
  }
}

async function countTaken(way: SiudiAdapter, frames: Uint8Array): Promise<number> {
  let taken = 0;
  for (let round = 0; round < TRIES; round++) {
    const written = await within(LONGEST_SEND, sendFrame(way, frames.subarray(0, CHANNELS)));
    if (written >= CHANNELS) taken++;
    await wait(PACE);
  }
  return taken;
}
