import { expect, it, vi } from 'vitest';
import { drawRing } from './ring';

it('shines on all sides of the cover but the one where the song’s name stands', () => {
  const ends: [x: number, y: number][] = [];
  const context = {
    beginPath: vi.fn(),
    stroke: vi.fn(),
    fillRect: vi.fn(),
    createRadialGradient: () => ({ addColorStop: vi.fn() }),
    moveTo: (x: number, y: number) => ends.push([x, y]),
    lineTo: (x: number, y: number) => ends.push([x, y]),
  } as unknown as CanvasRenderingContext2D;
  drawRing({
    context,
    width: 1000,
    height: 800,
    time: 0,
    frames: 1,
    isBeat: true,
    bands: Array.from({ length: 96 }, () => 1),
    bass: 1,
    energy: 1,
    intensity: 1.5,
    push: 1,
    beatGlow: 1,
    cover: { x: 500, y: 400, radius: 200 },
    paint: () => '',
  });
  const [across, down] = [ends.map(([x]) => x), ends.map(([, y]) => y)];
  expect(Math.max(...down)).toBeLessThanOrEqual(600);
  expect(Math.min(...down)).toBeLessThan(100);
  expect([Math.min(...across) < 200, Math.max(...across) > 800]).toEqual([true, true]);
});
