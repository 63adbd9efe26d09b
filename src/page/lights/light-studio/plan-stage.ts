/** The room from above, where fixtures are moved and beams are aimed. */
import { t } from '../../core/text';
import type { Fixture } from '../../facades/lights';
import { clamp, roundTo } from '../fixtures/rounding';
import { hitPoint } from './beam-aim';
import { drawPane, part, type Stage } from './light-studio-window';
import { type PlanPoint, roomPoint, topGeom } from './plan-geometry';
import { aimZone, drawZoneHint, drawZones, forgetZones, zoneAt, zonePointer, zoneWheel } from './plan-zones';
import { lights, studio } from './studio-state';
import { ICON } from './studio-tables';
import { zoneEditFx, zoneSet } from './zone-geometry';
import { lightZone, restZoneSoon } from './zone-light';

/** How near to a fixture a press must be to take it, in metres. */
const REACH = 0.45;
/** How far the pointer must move before a fixture follows, in points, so that choosing one doesn't shift it. */
const SLACK = 3;
/** Where fixtures stand, in metres, and how far an arrow key moves them. */
const STEP = 0.1;
const LONGEST_NAME = 22;

let topDrag: { fixture: Fixture; from: PlanPoint; hasMoved: boolean } | undefined;

function fitCanvas(canvas: HTMLCanvasElement, ratio: number): void {
  const width = Math.round(canvas.clientWidth * ratio);
  const height = Math.round(canvas.clientHeight * ratio);
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}

function drawTop(): void {
  const canvas = part<HTMLCanvasElement>('#liTop');
  const pen = canvas.getContext('2d');
  if (!pen) return;
  const ratio = devicePixelRatio;
  fitCanvas(canvas, ratio);
  pen.setTransform(ratio, 0, 0, ratio, 0, 0);
  pen.clearRect(0, 0, canvas.clientWidth, canvas.clientHeight);
  pen.textAlign = 'center';
  const { sc, ox, oy } = topGeom(canvas);
  const X = (x: number) => ox + x * sc;
  const Y = (y: number) => oy + y * sc;
  const { fontFamily } = getComputedStyle(canvas);

  const edited = zoneEditFx();
  drawRoom(pen, X, Y, fontFamily);
  if (edited) drawZoneHint(pen);
  for (const fixture of lights().cfg.fixtures) {
    drawFixture(pen, fixture, X(fixture.pos.x), Y(fixture.pos.y), fontFamily);
  }
  if (edited) drawZones(pen, X, Y, edited);
  else forgetZones();
}

type ToPoints = (metres: number) => number;

function drawRoom(pen: CanvasRenderingContext2D, X: ToPoints, Y: ToPoints, fontFamily: string): void {
  const { w, d } = lights().cfg.room;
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
  pen.fillText(`${w.toFixed(1)} m × ${d.toFixed(1)} m`, X(0), front + 40);
}

function drawFixture(
  pen: CanvasRenderingContext2D,
  fixture: Fixture,
  x: number,
  y: number,
  fontFamily: string,
): void {
  const { dim = 0, r = 0, g = 0, b = 0 } = lights().heads.get(fixture.id)?.[0] ?? {};
  const level = Math.max(dim, 0);
  const disc = (radius: number, color: string) => {
    pen.beginPath();
    pen.arc(x, y, radius, 0, 2 * Math.PI);
    pen.fillStyle = color;
    pen.fill();
  };
  disc(26, `rgb(${r * 255} ${g * 255} ${b * 255} / ${0.35 * level})`);
  disc(13, '#14171e');
  const isSelected = fixture.id === studio.selId;
  pen.lineWidth = isSelected ? 3 : 1.5;
  pen.strokeStyle = isSelected
    ? '#ffffff'
    : `rgb(${60 + 195 * r * level} ${70 + 185 * g * level} ${90 + 165 * b * level})`;
  pen.stroke();

  pen.globalAlpha = fixture.off ? 0.35 : 1;
  pen.fillStyle = '#ffffff';
  pen.font = `14px ${fontFamily}`;
  pen.fillText(ICON[fixture.k] ?? ICON.other, x, y + 5);
  pen.globalAlpha = 1;
  const { name } = fixture;
  pen.font = `10.5px ${fontFamily}`;
  pen.fillStyle = isSelected ? '#ffffff' : 'rgb(255 255 255 / 0.62)';
  pen.fillText(name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME - 1)}…` : name, x, y + 28);
}

/** The fixture under a place; of several the nearest. */
function fixtureAt({ x, y }: PlanPoint): Fixture | undefined {
  let nearest: Fixture | undefined;
  let least = REACH;
  for (const fixture of lights().cfg.fixtures) {
    const distance = Math.hypot(fixture.pos.x - x, fixture.pos.y - y);
    if (distance >= least) continue;
    nearest = fixture;
    least = distance;
  }
  return nearest;
}

/** To a tenth of a metre, and never out of the room. */
function place({ pos }: Fixture, { x, y }: PlanPoint): void {
  const { w, d } = lights().cfg.room;
  pos.x = clamp(roundTo(1 / STEP, x), -w / 2, w / 2);
  pos.y = clamp(roundTo(1 / STEP, y), -d / 2, d / 2);
}

function select(fixture: Fixture | undefined): void {
  studio.selId = fixture?.id ?? null;
  if (studio.tab === 'room' || studio.tab === 'fx') drawPane();
}

function press(canvas: HTMLCanvasElement, event: PointerEvent): void {
  if (event.button !== 0 || zonePointer(canvas, event, 'down')) return;
  const fixture = fixtureAt(roomPoint(canvas, event));
  topDrag = fixture && { fixture, from: { x: event.clientX, y: event.clientY }, hasMoved: false };
  if (fixture) canvas.setPointerCapture(event.pointerId);
  select(fixture);
}

function move(canvas: HTMLCanvasElement, event: PointerEvent): void {
  if (zonePointer(canvas, event, 'move')) {
    drawTop();
  } else if (topDrag) {
    const { fixture, from } = topDrag;
    topDrag.hasMoved ||= Math.hypot(event.clientX - from.x, event.clientY - from.y) > SLACK;
    if (topDrag.hasMoved) place(fixture, roomPoint(canvas, event));
    drawTop();
  } else {
    const isOverSomething = zoneAt(canvas, event) ?? fixtureAt(roomPoint(canvas, event));
    canvas.style.cursor = isOverSomething ? 'grab' : '';
  }
}

function release(canvas: HTMLCanvasElement, event: PointerEvent): void {
  if (zonePointer(canvas, event, 'up') || !topDrag) return;
  topDrag = undefined;
  lights().save();
}

const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
};

/** Enter chooses the next fixture or zone, the arrow keys move it. */
function pressKey(event: KeyboardEvent): void {
  const { key, shiftKey, ctrlKey, altKey, metaKey } = event;
  const arrow = ARROWS[key];
  if (ctrlKey || altKey || metaKey || !(arrow || key === 'Enter')) return;
  event.preventDefault();
  event.stopPropagation();
  const edited = zoneEditFx();
  const { fixtures } = lights().cfg;
  const selected = fixtures.findIndex(({ id }) => id === studio.selId);
  const step = shiftKey ? -1 : 1;
  if (edited) {
    const count = lights().initZones(edited).length;
    if (arrow) moveZone(edited, arrow);
    else studio.zSel = (studio.zSel + step + count) % count;
    lightZone(edited);
    restZoneSoon(edited, true);
  } else if (arrow && fixtures[selected]) {
    const { pos } = fixtures[selected];
    place(fixtures[selected], { x: pos.x + arrow[0], y: pos.y + arrow[1] });
    lights().save();
  } else select(fixtures.at((selected + step) % fixtures.length));
  drawTop();
}

function moveZone(fixture: Fixture, [aside, ahead]: readonly [number, number]): void {
  zoneSet(fixture, studio.zSel, ({ z, p }) => {
    const [x, y] = hitPoint(fixture, p, z.t);
    aimZone(fixture, studio.zSel, { x: x + aside, y: y + ahead });
  });
  lights().save();
}

function initTop(canvas: HTMLCanvasElement): void {
  canvas.tabIndex = 0;
  canvas.setAttribute('role', 'application');
  canvas.setAttribute('aria-label', t('Grundriss'));
  canvas.addEventListener('pointerdown', (event) => press(canvas, event));
  canvas.addEventListener('pointermove', (event) => move(canvas, event));
  for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) {
    canvas.addEventListener(type, (event) => release(canvas, event));
  }
  canvas.addEventListener('wheel', zoneWheel, { passive: false });
  canvas.addEventListener('keydown', pressKey);
}

export const planStage: Stage = { connect: initTop, draw: drawTop };
