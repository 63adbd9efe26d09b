// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { S3 } from '../light-studio-state';
import { roomStage } from './room-stage';

it('moves the camera by a tenth for each notch of the wheel, and little for the small turns of a touchpad', () => {
  vi.stubGlobal(
    'Worker',
    class extends EventTarget {
      postMessage() {}
    },
  );
  const canvas = document.createElement('canvas');
  roomStage.connect(Object.assign(canvas, { transferControlToOffscreen: () => ({}) }) as never);
  const turn = (deltaY: number, times: number) => {
    S3.r = 10;
    for (let time = 0; time < times; time++) canvas.dispatchEvent(new WheelEvent('wheel', { deltaY }));
    return S3.r;
  };
  expect(turn(100, 2)).toBeCloseTo(12.1);
  expect(turn(-100, 2)).toBeCloseTo(8.1);
  expect(turn(3, 40)).toBeLessThan(14);
});
