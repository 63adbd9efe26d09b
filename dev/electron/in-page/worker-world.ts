// What a worker finds before its own script runs: requests to the program's own schemes reach their answers.
import type { PageSettings } from './page-world';

export function workerWorld(schemes: PageSettings['schemes']): void {
  globalThis.fetch = new Proxy(fetch, {
    apply(native, self, [input, ...rest]: unknown[]) {
      const [scheme = '', base] = schemes.find(([own]) => String(input).startsWith(`${own}//`)) ?? [];
      return Reflect.apply(native, self, [
        base ? base + String(input).slice(scheme.length + 2) : input,
        ...rest,
      ]);
    },
  });
}
