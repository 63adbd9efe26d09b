/** The room from above, where fixtures are moved and beams are aimed. */
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../core/text';
import type { Fixture } from '../../../facades/lights';
import { roundTo } from '../../fixtures/rounding';
import { initZones } from '../../fixtures/zones';
import { rig, save } from '../../light-show/show-rig';
import { zoneEditFx, zoneSet } from '../fixtures/zone-geometry';
import { lightZone, restZoneSoon } from '../fixtures/zone-light';
import { studio } from '../light-studio-state';
import { drawPane, part, type Stage } from '../light-studio-window';
import { hitPoint } from './beam-aim';
import { DISC, drawFixture, drawNames, drawRoom, type PlanPen } from './plan-drawing';
import { type PlanPoint, roomPoint, topGeom } from './plan-geometry';
import { aimZone, drawZones, forgetZones, zoneAt, zonePointer, zoneWheel } from './plan-zones';

/** How near to a fixture a press must be to take it, in metres. */
const REACH = 0.45;
/** How far the pointer must move before a fixture follows, in points, so that choosing one doesn't shift it. */
const SLACK = 3;
/** Where fixtures stand, in metres, and how far an arrow key moves them. */
const STEP = 0.1;

/** What the pointer is over. */
let pointed: Fixture | undefined;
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
  const plan: PlanPen = {
    pen,
    fontFamily: getComputedStyle(canvas).fontFamily,
    X: (x) => ox + x * sc,
    Y: (y) => oy + y * sc,
  };
  const edited = zoneEditFx();
  drawRoom(plan);
  for (const fixture of rig.settings.fixtures) drawFixture(plan, fixture);
  drawNames(plan, pointed);
  if (edited) drawZones(plan, edited);
  else forgetZones();
}

/** The fixture under the pointer; of several the nearest. */
function fixtureAt(canvas: HTMLCanvasElement, event: MouseEvent): Fixture | undefined {
  const { x, y } = roomPoint(canvas, event);
  let nearest: Fixture | undefined;
  // In a large room the disc is larger than that.
  let least = Math.max(REACH, DISC / topGeom(canvas).sc);
  for (const fixture of rig.settings.fixtures) {
    const distance = Math.hypot(fixture.pos.x - x, fixture.pos.y - y);
    if (distance >= least) continue;
    nearest = fixture;
    least = distance;
  }
  return nearest;
}

/** To a tenth of a metre, and never out of the room. */
function place({ pos }: Fixture, { x, y }: PlanPoint): void {
  const { w, d } = rig.settings.room;
  pos.x = clamp(roundTo(1 / STEP, x), -w / 2, w / 2);
  pos.y = clamp(roundTo(1 / STEP, y), -d / 2, d / 2);
}

function select(fixture: Fixture | undefined): void {
  studio.selId = fixture?.id ?? null;
  if (studio.tab === 'room' || studio.tab === 'fx') drawPane();
}

function press(canvas: HTMLCanvasElement, event: PointerEvent): void {
  if (event.button !== 0) return;
  if (canvas.style.cursor) canvas.style.cursor = 'grabbing';
  if (zonePointer(canvas, event, 'down')) return;
  const fixture = fixtureAt(canvas, event);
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
    pointed = fixtureAt(canvas, event);
    canvas.style.cursor = zoneAt(canvas, event) || pointed ? 'grab' : '';
  }
}

function release(canvas: HTMLCanvasElement, event: PointerEvent): void {
  if (canvas.style.cursor) canvas.style.cursor = 'grab';
  if (zonePointer(canvas, event, 'up') || !topDrag) return;
  topDrag = undefined;
  save();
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
  const { fixtures } = rig.settings;
  const selected = fixtures.findIndex(({ id }) => id === studio.selId);
  const step = shiftKey ? -1 : 1;
  if (edited) {
    if (arrow) moveZone(edited, arrow);
    else chooseZone(edited, step);
    lightZone(edited);
    restZoneSoon(edited);
  } else if (arrow && fixtures[selected]) {
    const { pos } = fixtures[selected];
    place(fixtures[selected], { x: pos.x + arrow[0], y: pos.y + arrow[1] });
    save();
  } else {
    select(fixtures.at((selected + step) % fixtures.length));
  }
  drawTop();
}

function chooseZone(fixture: Fixture, step: number): void {
  const count = initZones(rig.settings, fixture).length;
  studio.zSel = (studio.zSel + step + count) % count;
  drawPane();
}

function moveZone(fixture: Fixture, [aside, ahead]: readonly [number, number]): void {
  zoneSet(fixture, studio.zSel, ({ z, p }) => {
    const [x, y] = hitPoint(fixture, p, z.t);
    aimZone(fixture, studio.zSel, { x: x + aside, y: y + ahead });
  });
  save();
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
  canvas.addEventListener('pointerleave', () => {
    pointed = undefined;
  });
  canvas.addEventListener('wheel', zoneWheel, { passive: false });
  canvas.addEventListener('keydown', pressKey);
}

export const planStage: Stage = { connect: initTop, draw: drawTop };
