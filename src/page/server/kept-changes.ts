/** The user's changes that the server has yet to answer, as they lie on the device: closing the program loses none. */
import { readJson, writeJson, writeText } from '../core/storage';

export interface KeptChange {
  id: string;
  kind: string;
  data: unknown;
}

const keyOf = (userId: number) => `kavoron_changes_v1_${userId}`;

const isKept = (value: unknown): value is KeptChange =>
  value instanceof Object && 'id' in value && 'kind' in value && 'data' in value;

/** The oldest first. */
export function keptChanges(userId: number): KeptChange[] {
  const kept = readJson(keyOf(userId));
  return Array.isArray(kept) ? kept.filter(isKept) : [];
}

function write(userId: number, kept: readonly KeptChange[]): void {
  if (kept.length > 0) writeJson(keyOf(userId), kept);
  else writeText(keyOf(userId), null);
}

/** Read afresh each time, since other windows keep theirs here too. */
const othersThan = (userId: number, id: string) => keptChanges(userId).filter((kept) => kept.id !== id);

/** Keeps a change, in place of what it was before. */
export function keepChange(userId: number, { id, kind, data }: KeptChange): void {
  write(userId, [...othersThan(userId, id), { id, kind, data }]);
}

export function dropChange(userId: number, { id }: KeptChange): void {
  write(userId, othersThan(userId, id));
}
