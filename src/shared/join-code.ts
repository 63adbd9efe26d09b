/** A link like kavoron://join/AB12CD names a jam by its code. */
export function extractJoinCode(address: string): string | null {
  return /kavoron:\/\/join\/([a-z0-9]+)/i.exec(address)?.[1]?.toUpperCase() ?? null;
}
