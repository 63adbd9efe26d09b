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

/** Makes one stop of the Tab key of a group's buttons, so that the way past them is short; arrow keys go from one to the next. */
export function joinStops(group: HTMLElement): void {
  const stops = [...group.querySelectorAll<HTMLElement>('button')];
  const stopAt = (current: unknown) => {
    for (const stop of stops) stop.tabIndex = stop === current ? 0 : -1;
  };
  group.role = 'toolbar';
  stopAt(stops[0]);
  group.addEventListener('focusin', ({ target }) => stopAt(target));
  group.addEventListener('keydown', (event) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!step || !(event.target instanceof HTMLElement)) return;
    event.preventDefault();
    stops[stops.indexOf(event.target) + step]?.focus();
  });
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
