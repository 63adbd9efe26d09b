// The page's ways to devices and to captured screens, which the main process grants: serial ports and USB devices
// that a test has plugged in, and a picture with a tone for a capture. Runs as text, before any script of the page.

/** Asks the main process; its refusals come back as the names and messages of `DOMException`s. */
export type AskSystem = (
  what: string,
  ...args: unknown[]
) => Promise<{ value?: unknown; error?: [string, string] }>;

/**
 * Puts objects of its own in place of `navigator.serial`, `navigator.usb` and `getDisplayMedia`.
 * Their state here is only what the page can see, such as `opened` or the streams of a port; the
 * work itself goes through `ask` to the main process, with the device's id as the key.
 */
export function offerDevices(askSystem: AskSystem): void {
  type Filters = { filters?: object[] } | undefined;
  interface Port {
    id: string;
    info: { usbVendorId?: number; usbProductId?: number };
  }
  interface Device {
    id: string;
    description: object;
  }

  const ask = async (what: string, ...args: unknown[]): Promise<unknown> => {
    const { value, error } = await askSystem(what, ...args);
    // The pair holds the name first and the message second, while DOMException takes the message
    // first.
    if (error) throw new DOMException(error[1], error[0]);
    return value;
  };
  const requireGesture = (): void => {
    if (navigator.userActivation.isActive) return;
    throw new DOMException('Must be handling a user gesture to show a permission request.', 'SecurityError');
  };
  /** One object a device, as pages compare them. */
  const remember = <Description extends { id: string }, Made>(make: (description: Description) => Made) => {
    // Keyed by id and never emptied, so a device that is listed and later chosen is the same
    // object both times. The first description of an id stays in force; later ones are ignored.
    const made = new Map<string, Made>();
    return (description: unknown): Made => {
      const known = made.get((description as Description).id) ?? make(description as Description);
      made.set((description as Description).id, known);
      return known;
    };
  };

  const toPort = remember(({ id, info }: Port) => {
    const port = Object.assign(new EventTarget(), {
      connected: true,
      readable: null as ReadableStream | null,
      writable: null as WritableStream | null,
      // A copy, so that a page changing the result doesn't change what the next call returns.
      getInfo: () => ({ ...info }),
      async open(options: object) {
        // `writable` doubles as the mark of an open port. It is set only after the main process
        // has agreed, so a refused open leaves the port closed and it can be tried again.
        if (port.writable) throw new DOMException('The port is already open.', 'InvalidStateError');
        await ask('use-device', id, 'open', [options]);
        port.readable = new ReadableStream();
        port.writable = new WritableStream({
          // The stream waits for this promise before it hands over the next chunk, so writes reach
          // the device in order. A refusal puts the stream into its error state.
          write: async (bytes) => void (await ask('use-device', id, 'write', [bytes])),
        });
      },
      setSignals: (signals: object) => ask('use-device', id, 'setSignals', [signals]),
      async close() {
        // A writer that still holds its lock makes close() reject before the device is told. The
        // page has to call releaseLock() first.
        if (port.writable?.locked) throw new TypeError('Cannot close a locked stream');
        // The port of a lost device closes as well.
        await ask('use-device', id, 'close', []).catch(() => {});
        port.readable = null;
        port.writable = null;
      },
      forget: () => ask('forget-device', id),
    });
    return port;
  });

  const toUsb = remember(({ id, description }: Device) => {
    // Gathers the arguments into one list: use('transferIn', 1, 64) asks for 'use-device', the id,
    // 'transferIn' and [1, 64].
    const use = (method: string, ...args: unknown[]) => ask('use-device', id, method, args);
    const device = {
      ...description,
      opened: false,
      async open() {
        await use('open');
        device.opened = true;
      },
      async close() {
        await use('close');
        device.opened = false;
      },
      forget: () => ask('forget-device', id),
    };
    const methods = [
      'selectConfiguration',
      'claimInterface',
      'releaseInterface',
      'selectAlternateInterface',
      'reset',
    ];
    const transfers = ['controlTransferIn', 'controlTransferOut', 'transferIn', 'transferOut', 'clearHalt'];
    // These methods differ only in their names, and the main process's answer is returned
    // unchanged. open and close stand apart because they also keep `opened` up to date.
    for (const method of [...methods, ...transfers]) {
      Object.assign(device, { [method]: (...args: unknown[]) => use(method, ...args) });
    }
    return device;
  });

  const deviceKind = <Made>(type: 'serial' | 'usb', make: (description: unknown) => Made) => ({
    list: async (): Promise<Made[]> => ((await ask('list-devices', type)) as unknown[]).map(make),
    request: async (options: Filters): Promise<Made> => {
      // Checked before the main process is asked, so a call without a gesture never reaches the
      // choice of a device. As the function is async, the page gets a rejected promise.
      requireGesture();
      return make(await ask('choose-device', type, options?.filters ?? []));
    },
  });
  const serial = deviceKind('serial', toPort);
  const usb = deviceKind('usb', toUsb);
  const replace = (name: string, members: object): void => {
    // `navigator` inherits these names as getters without setters, so a plain assignment would not
    // replace them; a property on the object itself hides them.
    Object.defineProperty(navigator, name, {
      value: Object.assign(new EventTarget(), members),
      configurable: true,
    });
  };
  replace('serial', { getPorts: serial.list, requestPort: serial.request });
  replace('usb', { getDevices: usb.list, requestDevice: usb.request });

  // Pages from plain http addresses have none.
  if (!navigator.mediaDevices) return;
  navigator.mediaDevices.getDisplayMedia = async ({ video = true, audio = false } = {}) => {
    const source = (await ask('capture', Boolean(video), Boolean(audio))) as {
      id: number;
      name: string;
      hasSound: boolean;
    };
    const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
    const pen = canvas.getContext('2d');
    const paint = (): void => {
      pen?.clearRect(0, 0, canvas.width, canvas.height);
      // The time makes each picture differ from the last, which keeps new frames coming: a canvas
      // stream only delivers a frame after something was drawn.
      pen?.fillText(`${source.name} ${new Date().toISOString()}`, 20, 40);
    };
    paint();
    const stream = canvas.captureStream(30);
    const painting = setInterval(paint, 100);
    if (source.hasSound) {
      const context = new AudioContext();
      const tone = new OscillatorNode(context, { frequency: 440 });
      // The tone goes into a stream instead of the speakers, so a capture with sound stays silent
      // for whoever runs it.
      const output = context.createMediaStreamDestination();
      tone.connect(output);
      tone.start();
      for (const track of output.stream.getAudioTracks()) stream.addTrack(track);
    }
    const tracks = stream.getTracks();
    const live = () => tracks.filter(({ readyState }) => readyState === 'live');
    for (const track of tracks) {
      const stop = track.stop.bind(track);
      // Picture and sound end separately, so painting goes on until the last live track is
      // stopped. Only then is the main process told.
      track.stop = () => {
        stop();
        if (live().length > 0) return;
        clearInterval(painting);
        void ask('capture-stopped', source.id);
      };
    }
    // Answered when the capture is ended from outside. live() gives a finished list before the
    // loop starts, so stopping the first track doesn't drop the second from it; if the page has
    // stopped all tracks already, the list is empty and no event is sent.
    void ask('capture-end', source.id).then(() => {
      for (const track of live()) {
        track.stop();
        // Browsers tell only of ends that the page didn't bring about itself.
        track.dispatchEvent(new Event('ended'));
      }
    });
    return stream;
  };
}
