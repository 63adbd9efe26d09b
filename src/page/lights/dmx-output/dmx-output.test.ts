// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { DesktopBridge } from '../../../shared/bridge';
import type { DmxUniverseMessage, SerialPortEntry } from '../../../shared/records';
import type { Fixture, LightSettings } from '../../facades/lights';
import { createDmxOutput, type DmxOutput } from './dmx-output';

const FTDI = { usbVendorId: 0x0403, usbProductId: 0x6001 };
const GONE = new DOMException('The device has been lost.', 'NetworkError');

let settings: LightSettings;
let frames: Uint8Array<ArrayBuffer>;
let output: DmxOutput;
/** What went out over the network, and what the main process was told. */
let sent: DmxUniverseMessage[];
let told: string[];
let offerPorts: (ports: SerialPortEntry[]) => void;

/** A port whose adapter can be slow, or vanish. */
class FakePort {
  written: Uint8Array[] = [];
  calls: string[] = [];
  isGone = false;
  /** Holds up what is written or opened. */
  hold: Promise<void> | null = null;
  writable: WritableStream<Uint8Array> | null = null;

  constructor(private readonly info = FTDI) {}

  getInfo = () => this.info;
  async open(): Promise<void> {
    await this.hold;
    if (this.isGone) throw GONE;
    this.calls.push('open');
    this.writable = new WritableStream({
      write: async (bytes) => {
        await this.hold;
        if (this.isGone) throw GONE;
        this.written.push(bytes);
      },
    });
  }
  async setSignals({ break: isOn }: { break: boolean }): Promise<void> {
    if (this.isGone) throw GONE;
    if (isOn) this.calls.push('break');
  }
  async close(): Promise<void> {
    if (this.writable?.locked) throw new TypeError('Cannot close a locked stream');
    this.calls.push('close');
  }
}

const plugIn = (name: 'serial' | 'usb', members: object) =>
  Object.defineProperty(navigator, name, { value: members, configurable: true });
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(() => {
  vi.useFakeTimers();
  settings = {
    iface: { type: 'none', host: '', universe: 0, portInfo: null },
    unis: 1,
    rate: 40,
    fixtures: [] as Fixture[],
  } as LightSettings;
  frames = new Uint8Array(2048).fill(200);
  sent = [];
  told = [];
  window.DesktopBridge = {
    lichtUdp: (message: DmxUniverseMessage) => void sent.push(message),
    lichtUdpClose: () => void told.push('closed'),
    setLightsConnected() {},
    onLichtSerialPorts: (listener: typeof offerPorts) => {
      offerPorts = listener;
    },
    lichtSerialChoose: (id: string) => void told.push(`port ${id}`),
    onLichtUsbDevices() {},
  } as Partial<DesktopBridge> as DesktopBridge;
  output = createDmxOutput({ settings: () => settings, save() {}, frames, onStatus() {}, onPorts() {} });
});

describe('the network', () => {
  const lights = () => sent.map(({ host, universe, data }) => `${host}/${universe}: ${Math.max(...data)}`);

  it('gets each universe at the rate that is set, and darkness in the end', async () => {
    settings.unis = 3;
    expect(await output.connect('artnet', { universe: 5, host: '10.0.0.5' })).toBe(true);
    for (let step = 0; step < 4; step++) {
      output.output();
      await wait(10);
    }
    expect(sent.map(({ universe }) => universe)).toEqual([5, 6, 7, 5, 6, 7]);
    expect(sent[0]).toMatchObject({ proto: 'artnet', host: '10.0.0.5', data: frames.slice(0, 512) });
    expect(output.takeFrameCount()).toBe(2);
    sent = [];
    await output.disconnect();
    expect(lights()).toEqual(['10.0.0.5/5: 0', '10.0.0.5/6: 0', '10.0.0.5/7: 0']);
    expect(told).toEqual(['closed']);
  });

  it('leaves no lamp lit that the settings no longer reach', async () => {
    settings.unis = 2;
    await output.connect('artnet', { host: '10.0.0.5' });
    output.output(true);
    sent = [];
    settings.unis = 1;
    output.output(true);
    settings.iface.host = '10.0.0.6';
    output.output(true);
    expect(lights()).toEqual(['10.0.0.5/1: 0', '10.0.0.5/0: 200', '10.0.0.5/0: 0', '10.0.0.6/0: 200']);
  });

  it('counts universes from one for sACN alone', async () => {
    settings.unis = 2;
    for (const type of ['sacn', 'artnet'] as const) {
      await output.connect(type);
      sent = [];
      output.output(true);
      expect(sent.map(({ universe }) => universe)).toEqual(type === 'sacn' ? [1, 2] : [0, 1]);
    }
  });

  it.each(['192,168,0,50', '192.168.0.500', '192.168.0.050', 'lampen.local'])(
    'is not connected while "%s" stands in the place of an address',
    async (host) => {
      const error = '„Art-Net“ hat keine gültige Adresse';
      expect(await output.connect('artnet', { host })).toBe(false);
      expect(output.status).toMatchObject({ connected: false, error });
      for (const right of ['192.168.0.255', '']) {
        settings.iface.host = right;
        output.checkAddress();
        expect(output.status).toMatchObject({ connected: true, error: '' });
        settings.iface.host = host;
        output.checkAddress();
        expect(output.status).toMatchObject({ connected: false, error });
      }
    },
  );

  it('needs the desktop program', async () => {
    delete (window as Partial<Window>).DesktopBridge;
    expect(await output.connect('sacn')).toBe(false);
    expect(output.status).toMatchObject({ connected: false, error: 'Geht nur in der Windows-App' });
    expect(settings.iface.type).toBe('sacn');
  });
});

describe('adapters at serial ports', () => {
  const plugPorts = (...ports: FakePort[]) => plugIn('serial', { getPorts: async () => ports });

  test('Enttec gets whole messages, none while it is busy, and a dark one before it closes', async () => {
    const port = new FakePort();
    plugPorts(port);
    await output.connect('enttec');
    let free = () => {};
    port.hold = new Promise((resolve) => {
      free = resolve;
    });
    output.output(true);
    output.output(true);
    const end = output.disconnect();
    await wait(50);
    expect(port.written).toEqual([]);
    free();
    await end;
    const [lit, dark] = port.written;
    expect(port.written).toHaveLength(2);
    expect([...(lit?.subarray(0, 6) ?? [])]).toEqual([0x7e, 6, 1, 2, 0, 200]);
    expect([lit?.length, lit?.at(-1)]).toEqual([518, 0xe7]);
    expect(Math.max(...(dark?.subarray(5, 517) ?? [1]))).toBe(0);
    expect(port.calls).toEqual(['open', 'close']);
  });

  test('one that no longer takes anything is closed all the same', async () => {
    const port = new FakePort();
    plugPorts(port);
    await output.connect('enttec');
    port.hold = new Promise(() => {});
    output.output(true);
    const end = output.disconnect();
    await wait(1200);
    await end;
    expect(port.calls).toEqual(['open', 'close']);
  });

  test('Open DMX gets the channels in use after a break, and darkness in the end', async () => {
    const port = new FakePort();
    plugPorts(port);
    settings.fixtures = [{ addr: 97, ch: Array.from({ length: 4 }, () => ({ t: 'dim' })) } as Fixture];
    await output.connect('opendmx');
    await wait(100);
    const { length } = port.written;
    expect(length).toBeGreaterThan(2);
    expect([...(port.written[0] ?? [])]).toEqual([0, ...frames.subarray(0, 100)]);
    // A lamp that is no longer there isn't left lit.
    settings.fixtures = [];
    const end = output.disconnect();
    await wait(200);
    await end;
    expect([...(port.written.at(-1) ?? [])]).toEqual(Array(101).fill(0));
    expect(port.calls.filter((call) => call === 'break')).toHaveLength(port.written.length);
    expect(port.calls.at(-1)).toBe('close');
  });

  it('comes back by itself when it was pulled out', async () => {
    const port = new FakePort();
    plugPorts(port);
    await output.connect('enttec');
    port.isGone = true;
    output.output(true);
    await wait(1);
    expect(output.status).toMatchObject({ connected: false, error: 'Verbindung zum USB-Adapter verloren' });
    const tick = async (milliseconds: number) => {
      await wait(milliseconds);
      output.reconnect();
      await wait(1);
    };
    await tick(7000);
    expect(output.status.error).toBe('Der Anschluss ist belegt – anderes DMX-Programm schließen');
    port.isGone = false;
    await tick(5000);
    expect(output.status.connected).toBe(false);
    await tick(1500);
    expect(output.status).toMatchObject({ connected: true, error: '' });
  });

  it('leaves nothing open when the user disconnects while it connects', async () => {
    const port = new FakePort();
    plugPorts(port);
    let free = () => {};
    port.hold = new Promise((resolve) => {
      free = resolve;
    });
    const connecting = output.connect('enttec');
    await wait(10);
    expect(await output.connect('none')).toBe(false);
    await output.disconnect();
    const next = output.connect('none');
    free();
    port.hold = null;
    expect(await connecting).toBe(false);
    expect(await next).toBe(true);
    expect(port.calls).toEqual(['open', 'close']);
    expect(output.status).toMatchObject({ connected: true, type: 'none' });
  });

  it('gives up a port that hangs while it opens, and closes it when it opens after all', async () => {
    const port = new FakePort();
    plugPorts(port);
    let free = () => {};
    port.hold = new Promise((resolve) => {
      free = resolve;
    });
    const connecting = output.connect('enttec');
    await wait(1100);
    expect(await connecting).toBe(false);
    expect(output.status.error).toBe('Der Anschluss antwortet nicht – Adapter neu anstecken');
    expect(await output.connect('none')).toBe(true);
    free();
    await wait(1);
    expect(port.calls).toEqual(['open', 'close']);
  });

  it('takes only ports that it knows', async () => {
    const [one, other] = [new FakePort(), new FakePort({ usbVendorId: 1, usbProductId: 1 })];
    settings.iface.portInfo = { usbVendorId: 2, usbProductId: 2 };
    plugPorts(one, other);
    expect(await output.connect('enttec')).toBe(false);
    expect(output.status.error).toBe('USB-Adapter nicht gefunden – bitte neu verbinden');
    plugPorts(one);
    expect(await output.connect('enttec')).toBe(true);
  });

  describe('are chosen', () => {
    const entry = (id: string, vendorId: string) => ({ id, vendorId, name: '', label: '', productId: '' });
    const request = (
      ports: SerialPortEntry[],
      choose: (ports: readonly SerialPortEntry[]) => Promise<string>,
    ) => {
      const bridge = window.DesktopBridge as { lichtSerialChoose(id: string): void };
      const requestPort = () =>
        new Promise<FakePort>((resolve, reject) => {
          bridge.lichtSerialChoose = (id) => {
            told.push(`port ${id}`);
            if (id) resolve(new FakePort());
            else reject(new DOMException('No port selected by the user.', 'NotFoundError'));
          };
        });
      plugIn('serial', { requestPort });
      const connecting = output.connect('enttec', null, choose);
      setTimeout(() => ports.length > 0 && offerPorts(ports), 5);
      return connecting;
    };

    it('without a question when only one looks like an adapter', async () => {
      const choose = vi.fn();
      const connecting = request([entry('a', '1'), entry('b', '1027')], choose);
      await wait(10);
      expect(await connecting).toBe(true);
      expect([choose.mock.calls.length, told]).toEqual([0, ['port b']]);
    });

    it('by the user otherwise, who sees the likely ones first', async () => {
      const choose = vi.fn(async () => 'c');
      const connecting = request([entry('a', '1'), entry('b', '1027'), entry('c', '0403')], choose);
      await wait(10);
      expect(await connecting).toBe(true);
      expect(choose).toHaveBeenCalledWith([
        expect.objectContaining({ id: 'b', rec: true }),
        expect.objectContaining({ id: 'c', rec: true }),
        expect.objectContaining({ id: 'a', rec: false }),
      ]);
    });

    it('not at all when no list comes', async () => {
      const connecting = request([], async () => '');
      await wait(4100);
      expect(await connecting).toBe(false);
      expect(output.status.error).toBe('Kein USB-Adapter ausgewählt');
    });
  });
});

/** A USB device that takes frames only in some ways, and can hang or vanish. */
function plugUsb(
  vendorId: number,
  productId: number,
  takes: (bytes: Uint8Array) => boolean | 'hang' = () => true,
) {
  const transfers: Uint8Array[] = [];
  const calls: string[] = [];
  const transfer = async (bytes: Uint8Array) => {
    const answer = takes(bytes);
    if (answer === 'hang') return new Promise(() => {});
    if (!answer) throw new DOMException('The transfer was cancelled.', 'AbortError');
    transfers.push(bytes);
    return { status: 'ok', bytesWritten: bytes.length };
  };
  const endpoints = [{ endpointNumber: 2, direction: 'out', type: 'bulk', packetSize: 64 }];
  const interfaces = [{ interfaceNumber: 0, alternate: { interfaceClass: 255, endpoints } }];
  const device = {
    vendorId,
    productId,
    configuration: { interfaces },
    open: async () => void calls.push('open'),
    close: async () => void calls.push('close'),
    controlTransferOut: (_setup: object, bytes: Uint8Array) => transfer(bytes),
    controlTransferIn: async () => ({ status: 'stall' }),
    transferOut: (_endpoint: number, bytes: Uint8Array) => transfer(bytes),
    clearHalt: async () => {},
    claimInterface: async () => {},
    releaseInterface: async () => {},
  };
  plugIn('usb', { getDevices: async () => [device] });
  return { device, transfers, calls };
}

describe('USB devices', () => {
  test('uDMX gets its frames in one piece, and darkness in the end', async () => {
    const { transfers, calls } = plugUsb(0x16c0, 0x05dc);
    await output.connect('udmx');
    output.output(true);
    await wait(1);
    const end = output.disconnect();
    await wait(1);
    await end;
    expect(transfers).toEqual([frames.slice(0, 512), new Uint8Array(512)]);
    expect(calls).toEqual(['open', 'close']);
  });

  test.each([
    ['udmx', 0x16c0, 0x05dc, 'open'],
    ['siudi', 0x6244, 1, 'open'],
    ['siudi', 0x6244, 1, 'claimInterface'],
  ] as const)(
    '%s (%i:%i) is given up when it hangs in "%s", and closed when it goes on after all',
    async (type, vendorId, productId, step) => {
      const { device, calls } = plugUsb(vendorId, productId);
      let free = () => {};
      const hold = new Promise<void>((resolve) => {
        free = resolve;
      });
      const go = device[step].bind(device) as () => Promise<undefined>;
      device[step] = () => hold.then(go);
      const connecting = output.connect(type);
      await wait(1300);
      expect(await connecting).toBe(false);
      expect(output.status.error).toBe('Der Anschluss antwortet nicht – Adapter neu anstecken');
      expect(await output.connect('none')).toBe(true);
      free();
      await wait(1);
      expect(calls.at(-1)).toBe('close');
    },
  );

  test('SIUDI shows in a search how it takes frames, and is driven so from then on', async () => {
    const { transfers } = plugUsb(0x6244, 1, (bytes) => (bytes.length === 513 ? true : 'hang'));
    const first = output.connect('siudi');
    await wait(2000);
    expect(await first).toBe(true);
    expect(output.status.error).toContain('nimmt die Daten so nicht an');
    // Trying again the same way would only hang again.
    const again = output.connect('siudi');
    await wait(1);
    expect(await again).toBe(false);
    expect(output.status.error).toContain('nimmt die Daten so nicht an');

    const onProgress = vi.fn();
    const search = output.siudiProbe(onProgress);
    await wait(10_000);
    expect(await search).toMatchObject({
      out: ['2/raw: hängt', '2/sc: ok 4/4', '2/c64: hängt'],
      found: { ep: 2, fmt: 'sc' },
    });
    expect(onProgress).toHaveBeenCalledWith('Teste Endpunkt 2 (sc) …');
    expect(settings.iface).toMatchObject({ siudiEp: 2, siudiFmt: 'sc' });
    expect(output.status).toMatchObject({ connected: true, error: '' });
    const { length } = transfers;
    await wait(100);
    expect(transfers.length).toBeGreaterThan(length + 2);
    const end = output.disconnect();
    await wait(500);
    await end;
    expect(Math.max(...(transfers.at(-1) ?? [1]))).toBe(0);
    expect(output.usbDiag()).toMatchObject({ vid: '0x6244', probe: { found: { fmt: 'sc' } } });
  });

  test('SIUDI may fail a few times in a row, but not for long', async () => {
    let failures = 5;
    plugUsb(0x6244, 1, () => failures-- <= 0);
    const connecting = output.connect('siudi');
    await wait(1000);
    await connecting;
    expect(output.status.connected).toBe(true);
    failures = 6;
    await wait(1000);
    expect(output.status).toMatchObject({ connected: false, error: 'Verbindung zum USB-Adapter verloren' });
  });
});
