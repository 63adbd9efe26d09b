/**
 * The room in 3D, as the lamps will light it. A worker draws it: the page only says what there is to see, and turns the
 * camera.
 */
import { clamp } from '../../../../shared/clamp';
import { page } from '../../../core/page';
import { t } from '../../../core/text';
import { createWheelSteps } from '../../../ui/controls/wheel-steps';
import { headCount } from '../../fixtures/heads';
import { rig } from '../../light-show/show-rig';
import { measure, qual } from '../light-studio-loop';
import { S3, studio } from '../light-studio-state';
import { drawView, editFixture, type Stage } from '../light-studio-window';
import { roomSpan } from '../stage-controls';
import type { RoomFixture, RoomFrame, RoomMessage, RoomReport } from './room-messages';

/** How far the camera may be from the vertical, and from the room's middle in metres. */
const STEEPEST = 0.15;
const FLATTEST = 1.5;
const NEAREST = 2;
const FARTHEST = 60;
/** A press that moves the pointer by fewer pixels is a click. */
const CLICK = 5;
/** Radians a second. */
const TURNING = 0.21;

let worker: Worker | undefined;
let canvas: HTMLCanvasElement;
/** One picture at a time: a slow machine would never catch up with a queue. */
let isDrawing = false;
/** That of the room for which the camera's distance was chosen. */
let span = 0;

const tell = (message: RoomMessage, ...transferred: Transferable[]) =>
  worker?.postMessage(message, transferred);

function giveUp(reason: string): void {
  console.warn('Licht-Studio', reason);
  worker?.terminate();
  worker = undefined;
  showPlan();
  page.showToast(t('Dieser Computer kann den Raum nicht in 3D zeigen.'));
}

/** Where nothing can be drawn in 3D, there is the floor plan. */
function showPlan(): void {
  studio.view = 'top';
  drawView();
}

function startWorker(): void {
  worker = new Worker(new URL('./room-worker.ts', import.meta.url), { type: 'module' });
  worker.addEventListener('message', ({ data }: MessageEvent<RoomReport>) => {
    if (data.t === 'failed') giveUp(data.reason);
    else if (data.t === 'picked') editFixture(data.id);
    else {
      isDrawing = false;
      canvas.classList.add('drawn');
      measure(data.took);
    }
  });
  worker.addEventListener('error', ({ message }) => giveUp(message));
  const drawn = canvas.transferControlToOffscreen();
  tell({ t: 'canvas', canvas: drawn }, drawn);
}

/** Whether the scene was built for another room or other fixtures. */
function isOutdated(): boolean {
  const { room, fixtures } = rig.settings;
  const built = fixtures.map((fixture) => `${fixture.id}${fixture.k}${headCount(fixture)}${fixture.mount}`);
  const sig = [room.w, room.d, room.h, ...built].join('|');
  if (sig === S3.sig) return false;
  S3.sig = sig;
  return true;
}

function newSize(): RoomFrame['size'] {
  const { clientWidth: width, clientHeight: height } = canvas;
  const { res } = qual();
  const ratio = Math.min(2, devicePixelRatio) >= 1.5 ? res : Math.min(1, res + 0.2);
  const size = [width, height, ratio].join();
  if (size === S3.size) return null;
  S3.size = size;
  return { width, height, ratio };
}

function currentFixtures(): RoomFixture[] {
  return rig.settings.fixtures.map((fixture) => {
    const { id, k, pos, mount, rot = 0, pr, tr, off = false, bright = 1 } = fixture;
    return {
      id,
      k,
      pos,
      mount,
      rot,
      pr,
      tr,
      off,
      bright,
      count: headCount(fixture),
      heads: rig.heads.get(id) ?? [],
    };
  });
}

/** A room that has grown or shrunk is seen from as far away as before, for its size. */
function keepDistance(room: RoomFrame['room']): void {
  const now = roomSpan(room);
  S3.r = span > 0 ? (S3.r * now) / span : 1.75 * now;
  span = now;
}

function drawRoom(time: number): void {
  if (!worker) showPlan();
  if (!worker || isDrawing) return;
  const { settings, manual, music } = rig;
  const { res, fps } = qual();
  const { room, crowd = true, master } = settings;
  keepDistance(room);
  if (S3.auto && !S3.drag) S3.th += TURNING / fps;
  isDrawing = true;
  tell({
    t: 'frame',
    time,
    build: isOutdated(),
    size: newSize(),
    camera: { th: S3.th, ph: S3.ph, r: S3.r },
    room,
    fixtures: currentFixtures(),
    selected: studio.selId,
    crowd,
    master,
    // A lamp that is set up or looked for shines all the same.
    blackout: manual.blackout && !manual.identify && !manual.zone && !manual.cal,
    haze: res >= 1,
    music: { playing: music.playing, level: music.level, phase: music.phase },
  });
}

/** Dragging turns the camera, the wheel moves it, and a click opens a fixture. */
function init3dInput(): void {
  canvas.addEventListener('pointerdown', ({ clientX: x, clientY: y, pointerId, button }) => {
    if (button > 0) return;
    S3.drag = { x, y };
    S3.moved = 0;
    canvas.setPointerCapture(pointerId);
  });
  canvas.addEventListener('pointermove', ({ clientX: x, clientY: y }) => {
    if (!S3.drag) return;
    const [dx, dy] = [x - S3.drag.x, y - S3.drag.y];
    S3.moved += Math.abs(dx) + Math.abs(dy);
    S3.th -= 0.006 * dx;
    S3.ph = clamp(S3.ph - 0.005 * dy, STEEPEST, FLATTEST);
    S3.drag = { x, y };
  });
  canvas.addEventListener('pointerup', ({ offsetX, offsetY }) => {
    const isClick = S3.drag && S3.moved < CLICK;
    S3.drag = null;
    if (!isClick) return;
    const { clientWidth, clientHeight } = canvas;
    tell({ t: 'pick', x: (2 * offsetX) / clientWidth - 1, y: 1 - (2 * offsetY) / clientHeight });
  });
  canvas.addEventListener('pointercancel', () => {
    S3.drag = null;
  });
  const completesStep = createWheelSteps();
  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      if (!completesStep(event)) return;
      S3.r = clamp(S3.r * (event.deltaY > 0 ? 1.1 : 0.9), NEAREST, FARTHEST);
    },
    { passive: false },
  );
}

export const roomStage: Stage = {
  connect(element) {
    canvas = element;
    init3dInput();
    startWorker();
  },
  draw: drawRoom,
};
