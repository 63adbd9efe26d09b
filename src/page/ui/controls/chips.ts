/**
 * Chips of which exactly one is on: those that share a `data-group`, wherever they stand. The one that was clicked
 * gets the event "change", as a radio button does; `data-value` says what it stands for.
 */
import { setPressed } from './pressed';

function choose(chips: Iterable<Element>, isChosen: (chip: HTMLElement) => boolean): void {
  for (const chip of chips) {
    if (chip instanceof HTMLElement) setPressed(chip, isChosen(chip));
  }
}

/** Switches the chip with this value on, and the picker's others off. */
export function chooseChip(picker: HTMLElement, value: string): void {
  choose(picker.querySelectorAll('.chip'), (chip) => chip.dataset['value'] === value);
}

export function startChips(): void {
  document.addEventListener('click', ({ target }) => {
    const clicked = target instanceof Element && target.closest<HTMLElement>('.chip[data-group]');
    if (!clicked) return;
    const group = CSS.escape(clicked.dataset['group'] ?? '');
    choose(document.querySelectorAll(`.chip[data-group="${group}"]`), (chip) => chip === clicked);
    clicked.dispatchEvent(new Event('change', { bubbles: true }));
  });
}
