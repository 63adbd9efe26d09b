/** The radio stations that the user listened to last, as the device remembers them. */
import { readJson, writeJson, writeText } from '../../core/storage';

const KEY = 'kavoron_recent_radio';
const LENGTH = 12;

export interface RecentStation {
  name: string;
  /** The stream's address; only a live station has one. */
  url?: string;
  isCommunity: boolean;
  /** Who published a community station. */
  ownerId: number | null;
  /** The station's logo. */
  artUrl: string | null;
}

/** The newest first. */
export function recentStations(): RecentStation[] {
  const stored = readJson(KEY);
  return Array.isArray(stored) ? stored.filter((station) => typeof station?.name === 'string') : [];
}

export function recordRecentRadio(station: RecentStation): void {
  if (!station.name) return;
  const keyOf = ({ isCommunity, name, ownerId }: RecentStation) =>
    JSON.stringify([isCommunity, name, ownerId]);
  const others = recentStations().filter((other) => keyOf(other) !== keyOf(station));
  writeJson(KEY, [station, ...others].slice(0, LENGTH));
}

export function forgetStations(): void {
  writeText(KEY, null);
}
