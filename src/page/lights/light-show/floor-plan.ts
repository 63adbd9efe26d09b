/** The room from above, with the fixtures where they stand. */
import { t } from '../../core/text';
import type { FixtureKind, LightSettings } from '../../facades/lights';
import { backWall } from '../fixtures/beams';

const MARGIN = 34;
const RADIUS = 15;
/** Half the length of the mark for a wall that is spared. */
const WALL = 34;

const COLORS = {
  ceil: { fill: '#2b3550', line: '#7aa8ff' },
  floor: { fill: '#3a2f22', line: '#ffb35c' },
};
const SPARED = '#ff4d4d';

const ICONS: Readonly<Record<FixtureKind, string>> = {
  mh: '🔦',
  par: '💡',
  bar: '▬',
  laser: '✴️',
  strobe: '⚡',
  blinder: '☀️',
  fog: '🌫️',
  dimmer: '🔆',
  effect: '🪩',
  other: '◻',
};

export function drawFloorPlan(canvas: HTMLCanvasElement, settings: LightSettings): void {
  const pen = canvas.getContext('2d');
  if (!pen) return;
  const { width, height } = canvas;
  const { w, d } = settings.room;
  const scale = Math.min((width - 2 * MARGIN) / w, (height - 2 * MARGIN) / d);
  const [middle, center] = [width / 2, height / 2];
  const [left, top] = [middle - (w * scale) / 2, center - (d * scale) / 2];

  function write(text: string, x: number, y: number, color: string, size: number): void {
    if (!pen) return;
    pen.font = `${size}px ${getComputedStyle(canvas).fontFamily}`;
    pen.fillStyle = color;
    pen.fillText(text, x, y);
  }

  function line(from: readonly [number, number], to: readonly [number, number]): void {
    pen?.beginPath();
    pen?.moveTo(...from);
    pen?.lineTo(...to);
    pen?.stroke();
  }

  pen.clearRect(0, 0, width, height);
  const { color } = getComputedStyle(canvas);
  pen.strokeStyle = color;
  pen.fillStyle = color;
  pen.lineWidth = 2;
  pen.globalAlpha = 0.05;
  pen.fillRect(left, top, w * scale, d * scale);
  pen.globalAlpha = 0.45;
  pen.strokeRect(left, top, w * scale, d * scale);
  pen.globalAlpha = 1;
  pen.textAlign = 'center';
  write(t('Hinten (DJ / Bühne)'), middle, top - 10, color, 13);
  write(t('Vorne (Publikum)'), middle, top + d * scale + 22, color, 13);

  for (const fixture of settings.fixtures) {
    const { pos, mount, rot = 0, k } = fixture;
    const [x, y] = [middle + pos.x * scale, center + pos.y * scale];
    const wall = k === 'mh' && settings.avoidWalls ? backWall(settings, fixture) : null;
    if (wall) {
      pen.strokeStyle = SPARED;
      pen.lineWidth = 4;
      const edge = { 'x-': left, 'x+': left + w * scale, 'z-': top, 'z+': top + d * scale }[wall];
      if (wall.startsWith('x')) line([edge, y - WALL], [edge, y + WALL]);
      else line([x - WALL, edge], [x + WALL, edge]);
    }
    const colors = COLORS[mount] ?? COLORS.floor;
    pen.lineWidth = 2;
    pen.strokeStyle = colors.line;
    pen.fillStyle = colors.fill;
    pen.beginPath();
    pen.arc(x, y, RADIUS, 0, 2 * Math.PI);
    pen.fill();
    pen.stroke();
    const angle = (rot * Math.PI) / 180;
    const [aside, ahead] = [-Math.sin(angle), Math.cos(angle)];
    line([x + aside * 17, y + ahead * 17], [x + aside * 27, y + ahead * 27]);
    write(ICONS[k], x, y + 5, '#ffffff', 14);
  }

  pen.textAlign = 'left';
  write(`● ${t('Decke')}`, 10, height - 10, COLORS.ceil.line, 11);
  write(`● ${t('Boden / Tisch / Stativ')}`, 80, height - 10, COLORS.floor.line, 11);
}
