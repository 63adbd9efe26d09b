/** Reads each version as its numbers: 1 when `a` is newer, -1 when `b` is, else 0. */
export function compareVersions(a: string, b: string): number {
  const left = a.match(/\d+/g) ?? [];
  const right = b.match(/\d+/g) ?? [];
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = Number(left[index] ?? 0) - Number(right[index] ?? 0);
    if (difference) return Math.sign(difference);
  }
  return 0;
}
