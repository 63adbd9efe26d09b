/** Buttons that do something while they are held. */
import type { ActionCall } from '../../ui/markup/actions';
import { isPressed } from '../../ui/markup/press';

const RELEASES = ['pointerup', 'pointercancel', 'keyup', 'blur'] as const;

/** Whether a "pointerdown" or "keydown" on such a button begins to hold it. */
export const isHold = ({ event }: ActionCall): boolean =>
  event instanceof KeyboardEvent
    ? !event.repeat && (event.key === ' ' || event.key === 'Enter')
    : event instanceof PointerEvent && event.button === 0;

/**
 * For what lasts while a button is held: calls back once the pointer or the key lets go, wherever that happens, the pointer
 * leaves the button, or the window loses the focus.
 */
export function untilLetGo(button: HTMLElement | undefined, end: () => void): void {
  const released = new AbortController();
  const { signal } = released;
  const release = ({ type }: Event) => {
    // Other keys may be played meanwhile.
    if (type === 'keyup' && button && isPressed(button)) return;
    released.abort();
    end();
  };
  for (const type of RELEASES) window.addEventListener(type, release, { signal });
  button?.addEventListener('pointerleave', release, { signal });
}
