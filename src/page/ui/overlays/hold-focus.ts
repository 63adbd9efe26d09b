/** Keeps the keyboard in an open dialog, and gives it back where it was. */

const FOCUSABLE = 'button, input, select, textarea, a[href]';

/** Returns what to call when the dialog has closed. */
export function holdFocus(dialog: HTMLElement): () => void {
  const before = document.activeElement;

  function onTab(event: KeyboardEvent): void {
    if (event.key !== 'Tab') return;
    const stops = [...dialog.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((stop) => !stop.hidden);
    if (event.shiftKey) stops.reverse();
    const focused = document.activeElement;
    const isWithin = dialog.contains(focused) && focused !== dialog;
    if (isWithin && focused !== stops.at(-1)) return;
    event.preventDefault();
    stops[0]?.focus();
  }

  document.addEventListener('keydown', onTab, true);
  dialog.tabIndex = -1;
  dialog.focus();
  return () => {
    document.removeEventListener('keydown', onTab, true);
    if (before instanceof HTMLElement) before.focus();
  };
}
