/** The buttons on the right of the top bar, which shows where the window is wide. */
import './top-bar.css';
import { create, html } from '../../ui/markup/markup';
import { putInPlace } from '../../ui/markup/places';

/** Holds the buttons; the player, which draws the bar, takes it in. */
export const topBarActions = create(html`<div class="dtb-actions"></div>`);

interface TopBarButton {
  button: HTMLElement;
  /** What a menu calls the button while the bar has no room for it. */
  label: string;
  place: number;
}

/** From left to right. */
export const topBarButtons: TopBarButton[] = [];

/** Where the bar is narrow, the button makes room for the song: those of priority 0 first, those of 2 last. */
export function makeRoomBy(button: HTMLElement, priority: number): void {
  button.classList.add('dtb-overflow');
  button.dataset['priority'] = String(priority);
}

/** Adds a button. From left to right they stand by their places; one without a priority never makes room. */
export function addTopBarButton(
  button: HTMLElement,
  { place, priority }: { place: number; priority?: number },
): void {
  putInPlace(topBarActions, button, place);
  if (priority !== undefined) makeRoomBy(button, priority);
  topBarButtons.push({ button, label: button.title, place });
  topBarButtons.sort((one, other) => one.place - other.place);
}
