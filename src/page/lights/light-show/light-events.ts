/** What others can hear of the light show. */
import type { LightEvents, LightShow } from '../../facades/lights';

const callbacks = new Map<keyof LightEvents, ((...data: unknown[]) => void)[]>();

export const on: LightShow['on'] = (event, callback) => {
  callbacks.set(event, [...(callbacks.get(event) ?? []), callback as (...data: unknown[]) => void]);
};

export function emit<Name extends keyof LightEvents>(event: Name, ...data: LightEvents[Name]): void {
  for (const callback of callbacks.get(event) ?? []) {
    try {
      callback(...data);
    } catch (failure) {
      console.warn('Lichtshow:', failure);
    }
  }
}
