/** Settings in the page's local storage, which may be full, unreadable or hold what an older version wrote. */

export function readText(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Says whether the value could be stored; null removes it. */
export function writeText(key: string, value: string | null): boolean {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  }
}

/** What was stored as JSON; undefined when there is nothing or it can't be read. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readText(key) ?? 'null') ?? undefined;
  } catch {
    return undefined;
  }
}

export function writeJson(key: string, value: unknown): boolean {
  return writeText(key, JSON.stringify(value));
}

/** A feature's settings: one JSON object under its key, merged over the defaults, so that new ones have a value. */
export function readSettings<Settings extends object>(key: string, defaults: Settings): Settings {
  const found = readJson(key);
  return { ...defaults, ...(typeof found === 'object' && !Array.isArray(found) ? found : undefined) };
}
