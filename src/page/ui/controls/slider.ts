/** A bar that the pointer drags and the arrow keys move: the seek bars and the volume. Shares go from 0 to 1. */
import { clamp } from '../../../shared/clamp';
export interface SliderActions {
  /** Says that this press begins no drag. */
  refuses?(): boolean;
  press(share: number): void;
  move(share: number): void;
  release(share: number): void;
  cancel?(): void;
  /** An arrow key asks for a little more or less. */
  step(direction: 1 | -1): void;
}

const STEPS: Readonly<Record<string, 1 | -1>> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

export function makeSlider(bar: HTMLElement, label: string, actions: SliderActions): void {
  let dragging = false;
  const drag = (on: boolean) => {
    dragging = on;
    bar.classList.toggle('dragging', on);
  };
  const shareAt = ({ clientX }: PointerEvent) => {
    const { left, width } = bar.getBoundingClientRect();
    return width ? clamp((clientX - left) / width) : 0;
  };

  bar.tabIndex = 0;
  bar.role = 'slider';
  bar.ariaLabel = label;
  bar.ariaValueMin = '0';
  bar.ariaValueMax = '100';
  bar.ariaValueNow ??= '0';

  bar.addEventListener('pointerdown', (event) => {
    if (event.button > 0 || actions.refuses?.()) return;
    drag(true);
    actions.press(shareAt(event));
    try {
      bar.setPointerCapture(event.pointerId);
    } catch {
      // The drag goes on as long as the pointer stays on the bar.
    }
  });
  bar.addEventListener('pointermove', (event) => {
    if (dragging) actions.move(shareAt(event));
  });
  bar.addEventListener('pointerup', (event) => {
    if (!dragging) return;
    drag(false);
    actions.release(shareAt(event));
  });
  bar.addEventListener('pointercancel', () => {
    if (!dragging) return;
    drag(false);
    actions.cancel?.();
  });
  bar.addEventListener('keydown', (event) => {
    const direction = STEPS[event.key];
    if (!direction || event.altKey || event.ctrlKey || event.metaKey || actions.refuses?.()) return;
    event.preventDefault();
    actions.step(direction);
  });
}
