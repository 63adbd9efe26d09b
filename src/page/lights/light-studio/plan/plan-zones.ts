/** The zones of a moving head on the floor plan: the areas that its beams may sweep, moved and sized by the pointer. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture } from '../../../facades/lights';
import { createWheelSteps } from '../../../ui/controls/wheel-steps';
import { panRange, tiltRange } from '../../fixtures/beams';
import { initZones } from '../../fixtures/zones';
import { rig, save } from '../../light-show/show-rig';
import { showZoneValues } from '../fixtures/zone-editor';
import { panInfo, zoneEditFx, zoneGeo, zoneSet } from '../fixtures/zone-geometry';
import { lightZone, restZone, restZoneSoon } from '../fixtures/zone-light';
import { studio } from '../light-studio-state';
import { ZCOL } from '../light-studio-tables';
import { drawPane } from '../light-studio-window';
import { aimAt, hitPoint } from './beam-aim';
import type { PlanPen } from './plan-drawing';
import { canvasPoint, type PlanPoint, roomPoint } from './plan-geometry';

interface ZoneHit extends PlanPoint {
  /** The middle, or the handle for the height or the width. */
  kind: 'c' | 'h' | 'w';
  i: number;
}

/** How near the pointer must be, in points, and by how much handles go before middles. */
const REACH = 16;
const HANDLE_LEAD = 3;
/** Between the lines of heads that only tilt, which would lie on top of each other. */
const LINE_GAP = 9;
const OUTLINE = 40;
/** The radius of the selected zone's number. */
const NUMBER = 11;
const DARK = '#0b0d12';

/** What the last frame showed, in the order in which it was drawn. */
let zoneHits: ZoneHit[] = [];
let zDrag: ZoneHit | undefined;

export function forgetZones(): void {
  zoneHits = [];
}

export function drawZones({ pen, X, Y, fontFamily }: PlanPen, fixture: Fixture): void {
  zoneHits = [];
  const zones = initZones(rig.settings, fixture);
  const pans = panInfo(fixture);

  function drawZone(i: number): void {
    const { z, p, w, canPan } = zoneGeo(fixture, zones, i, pans);
    const color = ZCOL[i % ZCOL.length] ?? '';
    const isSelected = i === studio.zSel;
    const isArea = canPan && w > 0.5;
    const onPlan = (aside: number, ahead: number): PlanPoint => {
      const pan = p + (aside * w) / panRange(fixture);
      const [x, y] = hitPoint(fixture, pan, z.t + (ahead * z.h) / tiltRange(fixture));
      return { x: X(x), y: Y(y) };
    };
    const shift = { x: 0, y: 0 };
    if (!isArea && zones.length > 1) {
      const [from, to] = [onPlan(0, -1), onPlan(0, 1)];
      const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
      const step = ((i - (zones.length - 1) / 2) * LINE_GAP) / length;
      shift.x = -(to.y - from.y) * step;
      shift.y = (to.x - from.x) * step;
    }
    const at = (aside: number, ahead: number): PlanPoint => {
      const { x, y } = onPlan(aside, ahead);
      return { x: x + shift.x, y: y + shift.y };
    };

    pen.strokeStyle = color;
    pen.beginPath();
    if (isArea) {
      for (let step = 0; step <= OUTLINE; step++) {
        const angle = (step / OUTLINE) * 2 * Math.PI;
        const { x, y } = at(Math.cos(angle), Math.sin(angle));
        pen.lineTo(x, y);
      }
      pen.closePath();
      pen.fillStyle = `${color}${isSelected ? '44' : '12'}`;
      pen.fill();
      pen.lineWidth = isSelected ? 2.5 : 1;
      pen.strokeStyle = isSelected ? color : `${color}88`;
      pen.stroke();
    } else {
      // Where a beam rises above the level, it comes back from the wall.
      for (let step = 0; step <= OUTLINE; step++) {
        const { x, y } = at(0, (2 * step) / OUTLINE - 1);
        pen.lineTo(x, y);
      }
      pen.lineCap = 'round';
      pen.lineJoin = 'round';
      pen.lineWidth = isSelected ? 16 : 11;
      pen.strokeStyle = `${color}${isSelected ? '88' : '44'}`;
      pen.stroke();
      pen.lineWidth = isSelected ? 2.5 : 1.5;
      pen.strokeStyle = color;
      pen.stroke();
      pen.lineCap = 'butt';
    }

    const middle = at(0, 0);
    pen.lineWidth = 1;
    pen.strokeStyle = `${color}99`;
    pen.setLineDash([4, 5]);
    pen.beginPath();
    pen.moveTo(X(fixture.pos.x), Y(fixture.pos.y));
    pen.lineTo(middle.x, middle.y);
    pen.stroke();
    pen.setLineDash([]);
    pen.beginPath();
    pen.arc(middle.x, middle.y, isSelected ? NUMBER : 9, 0, 2 * Math.PI);
    pen.fillStyle = color;
    pen.fill();
    pen.lineWidth = 2;
    pen.strokeStyle = DARK;
    pen.stroke();
    pen.fillStyle = DARK;
    pen.font = `bold 11px ${fontFamily}`;
    pen.fillText(String(i + 1), middle.x, middle.y + 4);
    zoneHits.push({ kind: 'c', i, ...middle });
    if (!isSelected) return;
    const handles: ZoneHit[] = [{ kind: 'h', i, ...at(0, 1) }];
    if (canPan) handles.push({ kind: 'w', i, ...at(1, 0) });
    // Where a head looks straight down, turning it moves nothing, and the handle would lie on the number.
    zoneHits.push(...handles.filter(({ x, y }) => Math.hypot(x - middle.x, y - middle.y) > NUMBER));
  }

  // The selected one lies on top, where the pointer finds it first.
  for (const i of zones.keys()) if (i !== studio.zSel) drawZone(i);
  if (studio.zSel < zones.length) drawZone(studio.zSel);
  for (const { kind, i, x, y } of zoneHits)
    if (kind !== 'c') drawHandle(pen, x, y, ZCOL[i % ZCOL.length] ?? '');
}

function drawHandle(pen: CanvasRenderingContext2D, x: number, y: number, color: string): void {
  pen.fillStyle = '#ffffff';
  pen.strokeStyle = color;
  pen.lineWidth = 2;
  pen.beginPath();
  pen.roundRect(x - 6, y - 6, 12, 12, 2);
  pen.fill();
  pen.stroke();
}

/** What of the zones lies under the pointer. */
export function zoneAt(canvas: HTMLCanvasElement, event: MouseEvent): ZoneHit | undefined {
  const { x, y } = canvasPoint(canvas, event);
  let nearest: ZoneHit | undefined;
  let least = REACH;
  for (const hit of zoneHits) {
    const distance = Math.hypot(hit.x - x, hit.y - y) - (hit.kind === 'c' ? 0 : HANDLE_LEAD);
    if (distance > least) continue;
    nearest = hit;
    least = distance;
  }
  return nearest;
}

/** A zone's limits by hand, in whole degrees. */
const height = (degrees: number): number => Math.round(clamp(degrees, 2, 90));
const width = (degrees: number): number => Math.round(clamp(degrees, 2, 180));
const fine = (value: number): number => Number(value.toFixed(4));

/** Has the beam meet a place, in metres. */
export function aimZone(fixture: Fixture, index: number, { x, y }: PlanPoint): void {
  zoneSet(fixture, index, ({ z, p, canPan }, setPan) => {
    const aim = aimAt(fixture, x, y, p, !canPan);
    z.t = fine(aim.t);
    if (canPan) setPan({ p: fine(aim.p) });
  });
  showZoneValues(fixture);
}

function sizeZone(fixture: Fixture, { kind, i }: ZoneHit, { x, y }: PlanPoint): void {
  zoneSet(fixture, i, ({ z, p }, setPan) => {
    const aim = aimAt(fixture, x, y, p, kind === 'h');
    if (kind === 'h') z.h = height(Math.abs(aim.t - z.t) * tiltRange(fixture));
    else setPan({ w: width(Math.abs(aim.p - p) * panRange(fixture)) });
  });
  showZoneValues(fixture);
}

/** Whether the event belonged to the zones. */
export function zonePointer(
  canvas: HTMLCanvasElement,
  event: PointerEvent,
  phase: 'down' | 'move' | 'up',
): boolean {
  const fixture = zoneEditFx();
  if (phase === 'down') zDrag = fixture && zoneAt(canvas, event);
  if (!fixture || !zDrag) return false;
  if (phase === 'down') {
    canvas.setPointerCapture(event.pointerId);
    const isOther = studio.zSel !== zDrag.i;
    studio.zSel = zDrag.i;
    lightZone(fixture, { sweep: zDrag.kind !== 'c' });
    if (isOther) drawPane();
  } else if (phase === 'move') {
    const point = roomPoint(canvas, event);
    if (zDrag.kind === 'c') aimZone(fixture, zDrag.i, point);
    else sizeZone(fixture, zDrag, point);
  } else {
    zDrag = undefined;
    save();
    restZone(fixture);
  }
  return true;
}

const completesStep = createWheelSteps();

/** Scales the selected zone. */
export function zoneWheel(event: WheelEvent): void {
  const fixture = zoneEditFx();
  if (!fixture) return;
  event.preventDefault();
  if (!completesStep(event)) return;
  const isLarger = event.deltaY < 0;
  /** By at least a degree, or a small zone would never change. */
  const scale = (degrees: number) =>
    isLarger ? Math.max(degrees + 1, degrees * 1.08) : Math.min(degrees - 1, degrees / 1.08);
  zoneSet(fixture, studio.zSel, ({ z, w, canPan }, setPan) => {
    z.h = height(scale(z.h));
    if (canPan) setPan({ w: width(scale(w)) });
  });
  showZoneValues(fixture);
  lightZone(fixture, { sweep: true });
  save();
  restZoneSoon(fixture);
}
