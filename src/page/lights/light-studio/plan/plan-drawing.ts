/** The room on the floor plan, and the fixtures in it with the light that they give. */
import { t, withDecimalMark } from '../../../core/text';
import type { Fixture } from '../../../facades/lights';
import { rig } from '../../light-show/show-rig';
import { kindIcon } from '../fixtures/fixture-facts';
import { studio } from '../light-studio-state';

const LONGEST_NAME = 22;
const NAME_HEIGHT = 13;
/** A fixture's, in points. */
export const DISC = 13;

export interface PlanPen {
  pen: CanvasRenderingContext2D;
  /** Turn metres into points. */
  X(x: number): number;
  Y(y: number): number;
  fontFamily: string;
}

const metres = (size: number) => `${withDecimalMark(size.toFixed(1))} m`;

export function drawRoom({ pen, X, Y, fontFamily }: PlanPen): void {
  const { w, d } = rig.settings.room;
  const [left, right, back, front] = [X(-w / 2), X(w / 2), Y(-d / 2), Y(d / 2)];
  pen.fillStyle = 'rgb(255 255 255 / 0.025)';
  pen.fillRect(left, back, right - left, front - back);
  pen.strokeStyle = 'rgb(255 255 255 / 0.06)';
  pen.lineWidth = 1;
  pen.beginPath();
  for (let x = Math.floor(-w / 2) + 1; x < w / 2; x++) {
    pen.moveTo(X(x), back);
    pen.lineTo(X(x), front);
  }
  for (let y = Math.floor(-d / 2) + 1; y < d / 2; y++) {
    pen.moveTo(left, Y(y));
    pen.lineTo(right, Y(y));
  }
  pen.stroke();
  pen.strokeStyle = 'rgb(255 255 255 / 0.28)';
  pen.lineWidth = 2;
  pen.strokeRect(left, back, right - left, front - back);

  pen.font = `12px ${fontFamily}`;
  pen.fillStyle = 'rgb(255 255 255 / 0.55)';
  pen.fillText(t('Hinten (DJ / Bühne)'), X(0), back - 12);
  pen.fillText(t('Vorne (Publikum)'), X(0), front + 22);
  pen.fillText(`${metres(w)} × ${metres(d)}`, X(0), front + 40);
}

export function drawFixture({ pen, X, Y, fontFamily }: PlanPen, fixture: Fixture): void {
  const [x, y] = [X(fixture.pos.x), Y(fixture.pos.y)];
  const { dim = 0, r = 0, g = 0, b = 0 } = rig.heads.get(fixture.id)?.[0] ?? {};
  const level = Math.max(dim, 0);
  const disc = (radius: number, color: string) => {
    pen.beginPath();
    pen.arc(x, y, radius, 0, 2 * Math.PI);
    pen.fillStyle = color;
    pen.fill();
  };
  disc(2 * DISC, `rgb(${r * 255} ${g * 255} ${b * 255} / ${0.35 * level})`);
  disc(DISC, '#14171e');
  const isSelected = fixture.id === studio.selId;
  pen.lineWidth = isSelected ? 3 : 1.5;
  pen.strokeStyle = isSelected
    ? '#ffffff'
    : `rgb(${60 + 195 * r * level} ${70 + 185 * g * level} ${90 + 165 * b * level})`;
  pen.stroke();
  pen.globalAlpha = fixture.off ? 0.35 : 1;
  pen.fillStyle = '#ffffff';
  pen.font = `14px ${fontFamily}`;
  pen.fillText(kindIcon(fixture.k), x, y + 5);
  pen.globalAlpha = 1;
}

/** Fixtures that were added together differ by the number at the end of their names. */
function shortened(name: string): string {
  if (name.length <= LONGEST_NAME) return name;
  const number = /\s\d+$/.exec(name)?.[0] ?? '';
  return `${name.slice(0, LONGEST_NAME - 1 - number.length).trimEnd()}…${number}`;
}

/** Where fixtures stand close together, some names wait until the pointer is there: on top of each other nobody reads them. */
export function drawNames({ pen, X, Y, fontFamily }: PlanPen, pointed: Fixture | undefined): void {
  const { fixtures } = rig.settings;
  const isFirst = (fixture: Fixture) => fixture === pointed || fixture.id === studio.selId;
  const drawn: { x: number; y: number; half: number }[] = [];
  pen.font = `10.5px ${fontFamily}`;
  pen.lineJoin = 'round';
  pen.lineWidth = 3;
  pen.strokeStyle = 'rgb(5 6 9 / 0.7)';
  for (const fixture of fixtures.toSorted((a, b) => Number(isFirst(b)) - Number(isFirst(a)))) {
    const { name, pos } = fixture;
    const text = shortened(name);
    const [x, y, half] = [X(pos.x), Y(pos.y) + 28, pen.measureText(text).width / 2];
    const isCovered = drawn.some(
      (other) => Math.abs(other.x - x) < other.half + half && Math.abs(other.y - y) < NAME_HEIGHT,
    );
    const covers = fixtures.some(
      (other) =>
        Math.abs(X(other.pos.x) - x) < DISC + half &&
        Math.abs(Y(other.pos.y) + NAME_HEIGHT / 3 - y) < DISC + NAME_HEIGHT / 3,
    );
    if (isCovered || (covers && !isFirst(fixture))) continue;
    drawn.push({ x, y, half });
    pen.fillStyle = isFirst(fixture) ? '#ffffff' : 'rgb(255 255 255 / 0.66)';
    pen.strokeText(text, x, y);
    pen.fillText(text, x, y);
  }
}
