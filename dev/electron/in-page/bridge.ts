// One end of the bridge between a page's own scripts and the preload, which live in worlds of their own: values
// are copied, functions and promises work from the other side. Runs as text in both worlds.

export interface Bridge {
  /** Makes a value available to the other world under a name. */
  offer(name: string, value: unknown): void;
  /** Is called with what the other world offers. */
  onOffer: (name: string, value: unknown) => void;
}

export function makeBridge(toMe: string, toThem: string): Bridge {
  type Message =
    | { do: 'offer'; name: string; value: unknown }
    | { do: 'call'; id: number; args: unknown }
    | { do: 'answer'; value?: unknown; error?: unknown }
    | { do: 'settle'; id: number; value?: unknown; error?: unknown };
  type Callable = (...args: unknown[]) => unknown;
  type Settle = (message: { value?: unknown; error?: unknown }) => void;

  /** No value of the program has a field of this name. */
  const proxied = `proxied ${toMe < toThem ? toMe : toThem}`;
  const functions: Callable[] = [];
  const idOf = new Map<Callable, number>();
  const promises = new Map<number, Settle>();
  let lastPromise = 0;
  let answer: Message | undefined;

  const tell = (message: Message): void => {
    dispatchEvent(new CustomEvent(toThem, { detail: message }));
  };

  function pack(value: unknown): unknown {
    if (typeof value === 'function') {
      const known = idOf.get(value as Callable);
      if (known !== undefined) return { [proxied]: 'function', id: known };
      const id = functions.push(value as Callable) - 1;
      idOf.set(value as Callable, id);
      return { [proxied]: 'function', id };
    }
    if (value instanceof Promise) {
      // Each side counts its own promises, so the other side finds them again by that number alone.
      const id = ++lastPromise;
      value.then(
        (result) => tell({ do: 'settle', id, value: pack(result) }),
        (error) => tell({ do: 'settle', id, error }),
      );
      return { [proxied]: 'promise', id };
    }
    if (Array.isArray(value)) return value.map(pack);
    if (!isRecord(value)) return value;
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, pack(item)]));
  }

  function unpack(value: unknown): unknown {
    if (Array.isArray(value)) return value.map(unpack);
    if (!isRecord(value)) return value;
    const id = Number(value['id']);
    if (value[proxied] === 'function') return (...args: unknown[]) => call(id, args);
    if (value[proxied] === 'promise') {
      return new Promise((resolve, reject) => {
        promises.set(id, (settled) =>
          'error' in settled ? reject(settled.error) : resolve(unpack(settled.value)),
        );
      });
    }
    return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, unpack(item)]));
  }

  function isRecord(value: unknown): value is Record<string, unknown> {
    return Object.prototype.toString.call(value) === '[object Object]';
  }

  function call(id: number, args: unknown[]): unknown {
    answer = undefined;
    tell({ do: 'call', id, args: pack(args) });
    const got = answer as Message | undefined;
    if (got?.do !== 'answer') throw new Error('An object could not be cloned.');
    if ('error' in got) throw got.error;
    return unpack(got.value);
  }

  function answerCall(id: number, args: unknown): Message {
    try {
      return { do: 'answer', value: pack(functions[id]?.(...(unpack(args) as unknown[]))) };
    } catch (error) {
      return { do: 'answer', error };
    }
  }

  const bridge: Bridge = {
    offer: (name, value) => tell({ do: 'offer', name, value: pack(value) }),
    onOffer: () => {},
  };
  addEventListener(toMe, (event) => {
    const message = (event as CustomEvent<Message | null>).detail;
    if (message?.do === 'answer') answer = message;
    else if (message?.do === 'call') tell(answerCall(message.id, message.args));
    else if (message?.do === 'offer') bridge.onOffer(message.name, unpack(message.value));
    else if (message?.do === 'settle') {
      promises.get(message.id)?.(message);
      promises.delete(message.id);
    }
  });
  return bridge;
}
