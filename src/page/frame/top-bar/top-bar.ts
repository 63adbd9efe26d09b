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
  /** The lowest make room first. */
  priority: number;
}

/** From left to right. */
export const topBarButtons: TopBarButton[] = [];

/** Adds a button. From left to right they stand by their places; one without a priority never makes room for others. */
export function addTopBarButton(
  button: HTMLElement,
  { place, priority = Number.POSITIVE_INFINITY }: { place: number; priority?: number },
): void {
  putInPlace(topBarActions, button, place);
  topBarButtons.push({ button, label: button.title, place, priority });
  topBarButtons.sort((one, other) => one.place - other.place);
}
