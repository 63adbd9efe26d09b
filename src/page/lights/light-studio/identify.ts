/** Lights one fixture up while something is held, so that the user sees which of the real ones it is. */
import type { Fixture } from '../../facades/lights';
import type { Action } from '../../ui/markup/actions';
import { isHold, untilLetGo } from './held-button';
import { lights } from './studio-state';

/** Until the pointer or the key lets go; it ends as well when the pointer leaves `button`. */
export function identifyWhileHeld({ id }: Fixture, button?: HTMLElement): void {
  const { manual } = lights();
  if (manual.identify === id) return;
  manual.identify = id;
  untilLetGo(button, () => {
    manual.identify = null;
  });
}

/** For a button with "identify" as its action of "pointerdown" and "keydown". */
export const identifies =
  (find: (index: number) => Fixture | undefined): Action =>
  (call) => {
    const fixture = find(call.index);
    if (fixture && isHold(call)) identifyWhileHeld(fixture, call.element);
  };
