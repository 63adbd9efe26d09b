/** The fullscreen player's row of what can be done with the song: the lyrics' button first, then those of other features. */
import { byId } from '../../ui/markup/elements';
import { putInPlace } from '../../ui/markup/places';

/** Adds a button; from left to right they stand by their places. */
export function addFullscreenButton(button: HTMLElement, place: number): void {
  button.classList.add('np-btn');
  putInPlace(byId('fsMore'), button, place);
}
