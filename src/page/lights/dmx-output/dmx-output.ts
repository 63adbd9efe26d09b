/**
 * Gets the frames to the lamps: over the network, by an adapter, or nowhere while the user only looks at the preview.
 * One interface is connected at a time, and none is left with its lamps lit.
 */
import { assign } from '../../../shared/assign';
import { t } from '../../core/text';
import type {
  LightInterface,
  LightSettings,
  LightShow,
  OutputStatus,
  SiudiProbeResult,
} from '../../facades/lights';
import {
  type ChoosePort,
  findUsbDevice,
  knownPort,
  listenForDevices,
  listenForPorts,
  requestPort,
} from './adapter-choice';
import { type DmxDriver, framePace, type Lose, type OutputContext } from './dmx-driver';
import { openNetwork } from './network-driver';
import { openEnttec, openOpenDmx } from './serial-drivers';
import { createSiudi } from './siudi';
import { UNSUITED } from './siudi-driver';
import { openUdmx, UDMX } from './usb-drivers';

export interface DmxOutputOptions extends Omit<OutputContext, 'countFrame'> {
  /** The same record each time, after each change. */
  onStatus(status: OutputStatus): void;
  /** The desktop program offers ports that nobody has asked for. */
  onPorts: Parameters<typeof listenForPorts>[0];
}

export interface DmxOutput extends Pick<LightShow, 'connect' | 'disconnect' | 'siudiProbe' | 'usbDiag'> {
  readonly status: OutputStatus;
  /** Brings the status up to date after the settings have changed, which hold the address on the network. */
  checkAddress(): void;
  /** Sends the frame that is due: for each tick, since it keeps to the user's rate unless it is forced. */
  output(force?: boolean): void;
  /** How many frames went out since it was asked last. */
  takeFrameCount(): number;
  /** For each tick while the lights are on: looks now and then whether a lost adapter is back. */
  reconnect(): void;
}

/** Milliseconds between two looks for a lost adapter. */
const RETRY_PACE = 6000;
/** By so much a frame may come early, so that ticks aren't missed by a hair. */
const EARLY = 6;
/** Milliseconds between two ticks. */
const TICK = 25;

/** Where each tick's frame goes out, the one that follows a late one does too. */
function shortestGap(settings: LightSettings): number {
  const pace = framePace(settings);
  return pace > TICK ? pace - EARLY : pace / 2;
}

export function createDmxOutput({ onStatus, onPorts, ...shared }: DmxOutputOptions): DmxOutput {
  const { settings, save } = shared;
  const status: OutputStatus = { connected: false, error: '', type: 'none', fps: 0 };
  let driver: DmxDriver | null = null;
  let closing: Promise<void> = Promise.resolve();
  /** Ends the connecting that is going on, if any. */
  let connecting: AbortController | null = null;
  let lastTurn: Promise<unknown> = Promise.resolve();
  let lastTry = 0;
  let lastFrame = Number.NEGATIVE_INFINITY;
  let frameCount = 0;
  const context: OutputContext = { ...shared, countFrame: () => void frameCount++ };
  const siudi = createSiudi(context);

  function setStatus(changes: Partial<OutputStatus>): void {
    assign(status, changes);
    window.DesktopBridge?.setLightsConnected(status.connected);
    onStatus(status);
  }

  function showState(type = status.type): void {
    const error = driver?.fault?.() ?? '';
    setStatus({ connected: !error, error, type });
  }

  function closeDriver(): Promise<void> {
    const old = driver;
    driver = null;
    if (old) closing = Promise.all([closing, old.close()]).then(() => {});
    return closing;
  }

  async function openDriver(
    type: LightInterface,
    choose: ChoosePort | null,
    signal: AbortSignal,
  ): Promise<DmxDriver> {
    let opened: DmxDriver | null = null;
    const lose: Lose = (error) => {
      if (driver !== opened) return;
      setStatus({ connected: false, error: t(error) });
      void closeDriver();
    };
    const needs = (isThere: boolean) => {
      if (!isThere) throw new Error(t('Geht nur in der Windows-App'));
    };
    switch (type) {
      case 'none':
        opened = { send: context.countFrame, close: async () => {} };
        break;
      case 'artnet':
      case 'sacn':
        opened = openNetwork(type, context);
        break;
      case 'enttec':
      case 'opendmx': {
        needs('serial' in navigator);
        const port = await (choose ? requestPort(choose, signal) : knownPort(settings().iface));
        signal.throwIfAborted();
        opened = await (type === 'enttec' ? openEnttec : openOpenDmx)(port, context, lose);
        break;
      }
      case 'udmx': {
        needs('usb' in navigator);
        const device = await findUsbDevice(UDMX, choose !== null);
        signal.throwIfAborted();
        opened = await openUdmx(device, context, lose);
        break;
      }
      case 'siudi':
        needs('usb' in navigator);
        // The user reads on what is wrong with it.
        if (!choose && !siudi.isSuited) throw new Error(status.error || t(UNSUITED));
        opened = await siudi.open(choose !== null, lose, signal);
        break;
      default:
        throw new Error('?');
    }
    return opened;
  }

  async function tryConnect(
    type: LightInterface,
    options: Partial<LightSettings['iface']> | null,
    choose: ChoosePort | null,
    signal: AbortSignal,
  ): Promise<boolean> {
    try {
      await closeDriver();
      signal.throwIfAborted();
      Object.assign(settings().iface, options, { type });
      save();
      const opened = await openDriver(type, choose, signal);
      if (signal.aborted) {
        await opened.close();
        return false;
      }
      driver = opened;
      showState(type);
      opened.start?.();
      return status.connected;
    } catch (failure) {
      if (signal.aborted) return false;
      if (type === 'siudi') siudi.noteFailure(failure);
      // No request stays open that nobody will answer.
      window.DesktopBridge?.lichtSerialChoose('');
      setStatus({ connected: false, error: explain(failure, type), type });
      return false;
    }
  }

  /** Does something with the interface, while nothing else does. */
  async function take<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    const own = new AbortController();
    connecting = own;
    // What was ended before may still be closing what it had opened.
    const turn = lastTurn.then(() => work(own.signal));
    lastTurn = turn.catch(() => {});
    try {
      return await turn;
    } finally {
      lastTry = performance.now();
      if (connecting === own) connecting = null;
    }
  }

  const connect: DmxOutput['connect'] = async (type, options = null, choose = null) =>
    !connecting && take((signal) => tryConnect(type, options, choose, signal));

  async function siudiProbe(onProgress: (text: string) => void = () => {}): Promise<SiudiProbeResult> {
    while (connecting) await lastTurn;
    return take(async (signal) => {
      setStatus({ connected: false });
      await closeDriver();
      const result = await siudi.probe(onProgress, signal);
      if (result.found) {
        siudi.isSuited = true;
        const { ep, fmt } = result.found;
        await tryConnect('siudi', { siudiEp: ep, siudiFmt: fmt }, null, signal);
      } else {
        setStatus({ error: t('Kein Weg gefunden, wie der Adapter Daten annimmt.') });
      }
      return result;
    });
  }

  async function disconnect(): Promise<void> {
    connecting?.abort();
    connecting = null;
    lastTry = performance.now();
    setStatus({ connected: false, error: '', type: settings().iface.type });
    await closeDriver();
  }

  listenForPorts(onPorts);
  listenForDevices();
  // The program waits for this when it ends; a page that is loaded anew does what it can.
  window.darkenLights = disconnect;
  window.addEventListener('pagehide', () => void disconnect());

  return {
    status,
    connect,
    disconnect,
    siudiProbe,
    usbDiag: siudi.report,
    checkAddress() {
      if (driver?.fault && driver.fault() !== status.error) showState();
    },
    output(force = false) {
      const now = performance.now();
      if (!driver?.send || (!force && now - lastFrame < shortestGap(settings()))) return;
      lastFrame = now;
      driver.send();
    },
    takeFrameCount() {
      const count = frameCount;
      frameCount = 0;
      return count;
    },
    reconnect() {
      const { type } = settings().iface;
      const comesBack = type === 'enttec' || type === 'opendmx' || (type === 'siudi' && siudi.isSuited);
      if (status.connected || connecting || !comesBack) return;
      if (performance.now() - lastTry > RETRY_PACE) void connect(type);
    },
  };
}

/** What the user can do about it, where the platform only names the failure. */
function explain(failure: unknown, type: LightInterface): string {
  const { name, message } = failure instanceof Error ? failure : new Error(String(failure));
  if (name === 'SecurityError' && (type === 'udmx' || type === 'siudi')) {
    return t(
      'Windows lässt Kavoron nicht an den Adapter – mit Zadig den WinUSB-Treiber zuweisen (siehe Anleitung).',
    );
  }
  if (name === 'NotFoundError') return t('Kein USB-Adapter ausgewählt');
  // The second one is the answer while the port still hangs from an earlier try.
  if (name === 'TimeoutError' || name === 'InvalidStateError') {
    return t('Der Anschluss antwortet nicht – Adapter neu anstecken');
  }
  if (name === 'NetworkError') return t('Der Anschluss ist belegt – anderes DMX-Programm schließen');
  return message;
}
