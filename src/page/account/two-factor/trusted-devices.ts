/** The tokens by which the server knows this device as trusted, one for each account that has signed in here. */
import { readSettings, writeJson } from '../../core/storage';

const KEY = 'kavoron_trusted_devices';

const readAll = () => readSettings<Record<string, unknown>>(KEY, {});

/** Empty where the account doesn't trust this device. */
export function devFor(email: string): string {
  const token = readAll()[email.toLowerCase()];
  return typeof token === 'string' ? token : '';
}

/** Without a token the device is forgotten. */
export function setDev(email: string, token?: string): void {
  const { [email.toLowerCase()]: _, ...others } = readAll();
  writeJson(KEY, token ? { ...others, [email.toLowerCase()]: token } : others);
}
