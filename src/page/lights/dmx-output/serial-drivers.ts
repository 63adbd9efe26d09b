/** DMX adapters at serial ports: those that time the frames themselves, and plain cables for which the page does. */
import { wait } from '../../../shared/wait';
import {
  CHANNELS,
  DARK,
  type DmxDriver,
  framePace,
  LOST,
  type Lose,
  type OutputContext,
  openInTime,
  sendOneByOne,
  settled,
} from './dmx-driver';

interface OpenPort {
  write(bytes: Uint8Array): Promise<void>;
  close(): Promise<void>;
}

async function openPort(
  port: SerialPort,
  options: SerialOptions,
  { settings, save }: OutputContext,
): Promise<OpenPort> {
  await openInTime(port.open(options), () => port.close());
  settings().iface.portInfo = { ...port.getInfo() };
  save();
  const writer = port.writable?.getWriter();
  return {
    async write(bytes) {
      await writer?.write(bytes);
    },
    async close() {
      await settled(writer?.close() ?? null);
      // What an adapter doesn't take would keep the port open.
      await settled(writer?.abort() ?? null);
      writer?.releaseLock();
      await settled(port.close());
    },
  };
}

/** "Send this frame", with its length and the start code before the values. */
const ENTTEC_START = [0x7e, 6, (CHANNELS + 1) & 255, (CHANNELS + 1) >> 8, 0];
const ENTTEC_END = 0xe7;

/** The Enttec DMX USB Pro and what speaks like it. */
export async function openEnttec(port: SerialPort, context: OutputContext, lose: Lose): Promise<DmxDriver> {
  const options = { baudRate: 57_600, dataBits: 8, stopBits: 1, parity: 'none', bufferSize: 2048 } as const;
  const { write, close } = await openPort(port, options, context);
  const send = (frame: Uint8Array) => write(Uint8Array.of(...ENTTEC_START, ...frame, ENTTEC_END));
  return sendOneByOne(context, send, close, lose);
}

/** Milliseconds: what a value takes on the wire, and how late the cable's driver may begin. */
const BYTE_TIME = 0.044;
const LATENCY = 20;
const FEWEST_CHANNELS = 24;

/** Open DMX: the cable knows nothing of frames. */
export async function openOpenDmx(port: SerialPort, context: OutputContext, lose: Lose): Promise<DmxDriver> {
  const options = {
    baudRate: 250_000,
    dataBits: 8,
    stopBits: 2,
    parity: 'none',
    flowControl: 'none',
    bufferSize: 1024,
  } as const;
  const { write, close } = await openPort(port, options, context);
  const { settings, frames, countFrame } = context;
  let isOver = false;
  let isLost = false;
  let running: Promise<void> | null = null;
  let count = FEWEST_CHANNELS;

  /**
   * Completes when the values have left the cable: a break that comes earlier would put what is left of them into
   * the wrong channels. So only those are sent that somebody listens to, or did: a lamp that was moved or removed
   * still has to hear that its old channels are dark.
   */
  const sendFrame = async (values: Uint8Array) => {
    const used = settings()
      .fixtures.filter(({ uni }) => !uni)
      .map(({ addr, ch }) => addr + ch.length - 1);
    count = Math.min(CHANNELS, Math.max(count, ...used));
    await port.setSignals({ break: true });
    await wait(1);
    await port.setSignals({ break: false });
    await write(Uint8Array.of(0, ...values.subarray(0, count)));
    await wait(Math.max(framePace(settings()), (count + 1) * BYTE_TIME + LATENCY));
  };
  const run = async () => {
    try {
      while (!isOver) {
        await sendFrame(frames);
        countFrame();
      }
    } catch {
      isLost = true;
      lose(LOST);
    }
  };
  return {
    start() {
      running = run();
    },
    async close() {
      isOver = true;
      await settled(running);
      if (!isLost) await settled(sendFrame(DARK));
      await close();
    },
  };
}
