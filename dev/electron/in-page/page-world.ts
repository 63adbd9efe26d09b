// What the stand-in adds to a page's own world: the preload's values, and addresses of the program's own schemes
// in media elements and requests. Runs as text, before any script of the page.
import type { Bridge } from './bridge';
import type { AskSystem } from './devices';

export interface PageSettings {
  /**
   * The two names are the event types of the bridge. This world listens on `toPage` and sends on
   * `toPreload`; the preload's world has to use the same pair the other way round.
   */
  toPreload: string;
  toPage: string;
  /** Each own scheme with the address that answers for it, as `['kavoron-media:', 'http://127.0.0.1:…/']`. */
  schemes: [scheme: string, address: string][];
}

/**
 * Has to run before preloadWorld: the bridge's events are delivered at once and not kept, so an
 * offer made before this side listens would be lost.
 */
export function pageWorld(
  settings: PageSettings,
  makeBridge: (toMe: string, toThem: string) => Bridge,
  offerDevices: (ask: AskSystem) => void,
): void {
  const bridge = makeBridge(settings.toPage, settings.toPreload);

  // Works from the inside out through arrays and plain objects. Functions and promises are left as
  // they are.
  const freeze = (value: unknown): unknown => {
    if (Array.isArray(value) || Object.prototype.toString.call(value) === '[object Object]') {
      for (const item of Object.values(value as object)) freeze(item);
      Object.freeze(value);
    }
    return value;
  };
  bridge.onOffer = (name, value) => {
    // The name `toPage` is reserved for the function that asks the main process. It is used here
    // and not shown to the page as a global.
    if (name === settings.toPage) {
      const ask = value as AskSystem;
      offerDevices(ask);
      if (window === window.top) window.close = () => void ask('close');
      return;
    }
    // Without `writable` and `configurable` the page can neither replace nor delete the value.
    Object.defineProperty(globalThis, name, { value: freeze(value), enumerable: true });
  };

  window.prompt = () => {
    throw new Error('prompt() is and will not be supported.');
  };

  // Unlike a browser's window, the program's isn't brought forward by its page.
  if (window === window.top) window.focus = () => {};

  if (settings.schemes.length === 0) return;

  /** `kavoron-media://track/a b` is answered at `http://127.0.0.1:…/track/a%20b`. */
  const there = (address: string): string => {
    for (const [scheme, base] of settings.schemes) {
      // The scheme already ends in a colon, so 2 more characters cover the slashes: for
      // 'kavoron-media:' 16 are cut off, and `track/a` is joined to the base, which ends in a
      // slash.
      if (address.startsWith(`${scheme}//`)) return base + address.slice(scheme.length + 2);
    }
    return address;
  };
  // The reverse of `there`, so the page reads the addresses it wrote and doesn't meet the local
  // server's.
  const back = (address: string): string => {
    for (const [scheme, base] of settings.schemes) {
      if (address.startsWith(base)) return `${scheme}//${address.slice(base.length)}`;
    }
    return address;
  };

  const mapProperty = (prototype: object, name: string): void => {
    const native = Object.getOwnPropertyDescriptor(prototype, name);
    // Not every class has both properties: a source element has no `currentSrc`. Where
    // `currentSrc` exists it has no setter, and then none is added below.
    if (!native?.get) return;
    const { get, set } = native;
    Object.defineProperty(prototype, name, {
      ...native,
      get(this: Element) {
        return back(get.call(this));
      },
      ...(set && {
        set(this: Element, value: unknown) {
          set.call(this, there(String(value)));
        },
      }),
    });
  };
  // Taken before the replacements below, which call them. Those sit on the three element classes,
  // so other elements keep the native methods.
  const { getAttribute, setAttribute } = Element.prototype;
  for (const element of [HTMLMediaElement, HTMLSourceElement, HTMLImageElement]) {
    mapProperty(element.prototype, 'src');
    mapProperty(element.prototype, 'currentSrc');
    element.prototype.setAttribute = function (name, value) {
      setAttribute.call(this, name, name.toLowerCase() === 'src' ? there(String(value)) : value);
    };
    element.prototype.getAttribute = function (name) {
      const value = getAttribute.call(this, name);
      return value && name.toLowerCase() === 'src' ? back(value) : value;
    };
  }

  globalThis.Audio = new Proxy(Audio, {
    // Passing `self` on keeps subclasses of Audio working. Without arguments the list stays empty,
    // since String(undefined) would otherwise become the address 'undefined'.
    construct: (native, args: unknown[], self) =>
      Reflect.construct(native, args.length ? [there(String(args[0]))] : [], self),
  });
  // A Request object passes unchanged, as its address was already mapped when it was constructed.
  const toRequest = (input: unknown): unknown =>
    typeof input === 'string' || input instanceof URL ? there(String(input)) : input;
  globalThis.Request = new Proxy(Request, {
    construct: (native, [input, ...rest]: unknown[], self) =>
      Reflect.construct(native, [toRequest(input), ...rest], self),
  });
  globalThis.fetch = new Proxy(fetch, {
    apply: (native, self, [input, ...rest]: unknown[]) =>
      Reflect.apply(native, self, [toRequest(input), ...rest]),
  });
  XMLHttpRequest.prototype.open = new Proxy(XMLHttpRequest.prototype.open, {
    // `rest` keeps the number of arguments. An explicit undefined in third place would count as
    // false and make the request synchronous.
    apply: (native, self, [method, address, ...rest]: unknown[]) =>
      Reflect.apply(native, self, [method, toRequest(address), ...rest]),
  });
}
