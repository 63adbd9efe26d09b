/** What a row of songs is to those who have the page read out: a group named by its text, which is the button. */
export function nameRow(row: HTMLElement): void {
  const text = row.querySelector<HTMLElement>(':scope > .row-text');
  if (!text) return;
  row.role = 'group';
  row.ariaLabelledByElements = [text];
  text.role = 'button';
}

/** Says of a row whether its song is the one that plays, wherever in it somebody reads. */
export function markCurrent(row: HTMLElement, isCurrent: boolean): void {
  for (const part of [row, ...row.querySelectorAll(':scope > .row-text')])
    part.ariaCurrent = String(isCurrent);
}
