/** Work that waits until every module has started, so that it finds all operations with all their layers. */

let waiting: (() => void)[] | null = [];

export function whenStarted(work: () => void): void {
  if (waiting) waiting.push(work);
  else work();
}

export function allStarted(): void {
  const works = waiting ?? [];
  waiting = null;
  for (const work of works) work();
}
