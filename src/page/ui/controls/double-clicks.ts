/**
 * A double click is meant for what its first click has hit. By the second one something else may lie there: the next row
 * of a list, a panel, a dialog. Then it does nothing, and neither does it on a row or a tile that has answered already, nor
 * on a button with `data-once`, such as one that begins music.
 */
const CONTROLS = 'button, a, input, select, textarea, label, [data-click]';
const ENTRIES = '.row, .tile';
const ANSWERS_ONCE = `${ENTRIES}, [data-once]`;

function controlAt(target: EventTarget | null): HTMLElement | null {
  const control = target instanceof Element ? target.closest<HTMLElement>(CONTROLS) : null;
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control;
}

/** Whether a control stands for one that was drawn anew; in a list another entry may have come in its place. */
function replaces(control: HTMLElement | null, former: HTMLElement | null): boolean {
  if (!control || !former || former.isConnected || control.closest(ENTRIES)) return false;
  return control.id === former.id && control.dataset['click'] === former.dataset['click'];
}

export function startDoubleClicks(): void {
  let first: HTMLElement | null = null;
  window.addEventListener(
    'mousedown',
    (event) => {
      if (event.detail === 0 || event.detail % 2 === 1) return;
      const control = controlAt(event.target);
      if (control === first || replaces(control, first)) return;
      // What the first click has opened keeps the keyboard.
      event.preventDefault();
      // Some buttons begin to play when they are pressed.
      event.stopImmediatePropagation();
    },
    true,
  );
  window.addEventListener(
    'click',
    (event) => {
      // The keyboard's clicks and those of scripts count none.
      if (event.detail === 0) return;
      const control = controlAt(event.target);
      // Of many quick clicks every other one begins a double click.
      if (event.detail % 2 === 1) {
        first = control;
        return;
      }
      const isSame = control === first || replaces(control, first);
      if (isSame && !control?.matches(ANSWERS_ONCE)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
}
