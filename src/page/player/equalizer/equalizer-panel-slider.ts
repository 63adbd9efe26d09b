/** One upright slider of the equalizer panel: by pointer, wheel and keyboard, in steps of half a decibel. */
import { clamp } from '../../../shared/clamp';
import { createWheelSteps } from '../../ui/controls/wheel-steps';

export interface LevelSlider {
  /** Decibels up and down. */
  range: number;
  level(): number;
  set(level: number): void;
  /** Says that the slider doesn't answer now. */
  refuses(): boolean;
}

const STEP = 0.5;

export function toStep(level: number, range: number): number {
  return clamp(Math.round(level / STEP) * STEP, -range, range);
}

export function makeLevelSlider(track: HTMLElement, slider: LevelSlider): void {
  const completesStep = createWheelSteps();
  let dragging = false;
  const drag = (on: boolean) => {
    dragging = on;
    track.classList.toggle('dragging', on);
  };
  const change = (level: number) => {
    if (!slider.refuses()) slider.set(toStep(level, slider.range));
  };
  function follow({ clientY }: PointerEvent): void {
    const { top, height } = track.getBoundingClientRect();
    const share = clamp(1 - (clientY - top) / height);
    change((2 * share - 1) * slider.range);
  }

  track.addEventListener('pointerdown', (event) => {
    if (event.button > 0 || slider.refuses()) return;
    drag(true);
    try {
      track.setPointerCapture(event.pointerId);
    } catch {
      // The drag goes on as long as the pointer stays on the track.
    }
    follow(event);
  });
  track.addEventListener('pointermove', (event) => {
    if (dragging) follow(event);
  });
  for (const end of ['pointerup', 'pointercancel']) track.addEventListener(end, () => drag(false));
  track.addEventListener('dblclick', () => change(0));
  track.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      if (completesStep(event)) change(slider.level() + (event.deltaY < 0 ? STEP : -STEP));
    },
    { passive: false },
  );
  track.addEventListener('keydown', (event) => {
    const level = {
      ArrowUp: slider.level() + STEP,
      ArrowDown: slider.level() - STEP,
      Delete: 0,
      '0': 0,
    }[event.key];
    if (level === undefined || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    change(level);
  });
}
