// Makes every use of something that the stand-in lacks known by name, at the place of the use.
import { EventEmitter } from 'node:events';

/** Looked up on any object by promises, inspectors and test tools. */
const askedByTools = new Set(['then', 'toJSON', 'inspect', 'asymmetricMatch', 'nodeType', 'domain']);

export function complete<T extends object>(name: string, target: T): T {
  return new Proxy(target, {
    get(object, key, receiver) {
      if (typeof key === 'string' && !(key in object) && !askedByTools.has(key)) {
        throw lacks(`${name}.${key}`);
      }
      if (object instanceof CompleteEmitter && object.isGoneFor(key)) {
        throw new TypeError('Object has been destroyed');
      }
      return Reflect.get(object, key, receiver);
    },
  });
}

export function lacks(what: string): Error {
  return new Error(`The stand-in for Electron has no ${what}`);
}

/** The base of Electron's objects that emit events. */
export class CompleteEmitter extends EventEmitter {
  /** Without a list of its events, an emitter may emit any, as `ipcMain` does. */
  constructor(name: string, events?: string[]) {
    super();
    this.setMaxListeners(0);
    if (events) {
      this.on('newListener', (event: string) => {
        if (!events.includes(event))
          console.warn(`The stand-in for Electron never emits '${event}' on ${name}`);
      });
    }
    // biome-ignore lint/correctness/noConstructorReturn: subclasses then are the watched object themselves.
    return complete(name, this);
  }

  /** Whether this has ended and the member worked only before. */
  isGoneFor(_member: string | symbol): boolean {
    return false;
  }
}

/** Electron's events are objects whose default action a listener can prevent. */
export class PreventableEvent {
  defaultPrevented = false;
  preventDefault = (): void => {
    this.defaultPrevented = true;
  };
}
