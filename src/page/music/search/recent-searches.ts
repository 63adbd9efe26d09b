/** The last searches, the newest first. */

import { readJson, writeJson, writeText } from '../../core/storage';
import { isLink } from './search-state';

const KEY = 'kavoron_search_recent_v1';
const MOST = 8;

export function recentSearches(): string[] {
  const stored = readJson(KEY);
  // Whatever else is stored counts as no searches, and entries that aren't strings are dropped.
  return Array.isArray(stored) ? stored.filter((text) => typeof text === 'string') : [];
}

export function addRecent(text: string): void {
  const added = text.trim();
  if (!added || isLink(added)) return;
  // Searching "queen" after "Queen" moves the entry to the front in its new spelling, without a
  // duplicate.
  const others = recentSearches().filter((other) => other.toLowerCase() !== added.toLowerCase());
  writeJson(KEY, [added, ...others].slice(0, MOST));
}

export function forgetRecent(): void {
  writeText(KEY, null);
}
