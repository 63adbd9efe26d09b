/** The light studio's window: the stage, the panes beside it, and the dialogs above both. */
import './light-studio.css';
import { assign } from '../../../shared/assign';
import { t } from '../../core/text';
import type { LightSettings } from '../../facades/lights';
import { setPressed } from '../../ui/controls/pressed';
import { type Action, handleActions } from '../../ui/markup/actions';
import { closeIcon } from '../../ui/markup/icons';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { openLayer } from '../../ui/overlays/layers';
import { output } from '../light-show/lamp-output';
import { rig, save } from '../light-show/show-rig';
import { stepsGuide } from './light-setup-steps';
import { resetQuality } from './light-studio-loop';
import { type LightStudioTab, type LightStudioView, S3, studio } from './light-studio-state';
import { IFACES } from './light-studio-tables';
import {
  isCrowdShown,
  lookFrom,
  qualityChoice,
  stageControls,
  stageHint,
  toggleCrowd,
} from './stage-controls';

/** Fills a new, empty pane, and connects it. */
export type Pane = (pane: HTMLElement, settings: LightSettings) => void;

/** One of the two pictures of the room, drawn while it shows. */
export interface Stage {
  /** Once, when the window is built. */
  connect(canvas: HTMLCanvasElement): void;
  /** `time` is the frame's, in milliseconds. */
  draw(time: number): void;
}

interface LightStudioContents {
  panes: Readonly<Record<LightStudioTab, Pane>>;
  stages: Readonly<Record<LightStudioView, Stage>>;
  /** Opens the way to the first fixture. */
  addFixtures(): void;
  close(): void;
}

const TABS: readonly (readonly [tab: LightStudioTab, label: string])[] = [
  ['show', 'Show'],
  ['fx', 'Geräte'],
  ['room', 'Raum'],
  ['conn', 'Verbindung'],
];

/** In the document once it was opened. */
export const root = create(html`<div id="liOv" aria-labelledby="liTitle">
  <header class="li-top">
    <button type="button" class="icon-btn" id="liClose" data-click="close" title="Schließen">${closeIcon}</button>
    <h2 id="liTitle">💡 Licht-Studio</h2>
    <span class="badge cut" id="liStat" role="status"></span>
  </header>
  <div id="liStage">
    <canvas id="li3d"></canvas>
    <nav id="liSteps" aria-label="Erste Schritte"></nav>
    <canvas id="liTop"></canvas>
    ${stageControls}
    <div class="li-now"><div id="liNow"></div><div id="liPname" hidden></div></div>
    <div class="li-below"><p id="liHint"></p>${qualityChoice}</div>
  </div>
  <aside>
    <nav class="tabs" id="liTabs">${TABS.map(([tab, label]) => html`<button type="button" class="chip" data-click="tab ${tab}">${label}</button>`)}</nav>
    <div id="liPane"></div>
  </aside>
  <div id="liModal"></div>
</div>`);

export const part = <Found extends HTMLElement>(selector: string): Found =>
  root.querySelector(selector) as Found;

let contents: LightStudioContents;
let endDialog = () => {};

/** Marks the button of a group whose action has this argument. */
function mark(action: string, chosen: string): void {
  for (const button of root.querySelectorAll<HTMLElement>(`[data-click^="${action} "]`)) {
    setPressed(button, button.dataset['click'] === `${action} ${chosen}`);
  }
}

/** After the tab, the view or the fixture in the editor has changed. */
export function draw(): void {
  mark('tab', studio.tab);
  drawStatus();
  drawView();
  drawPane();
  drawSteps();
}

const ACTIONS = ['data-click', 'data-change', 'data-input'];

/** Finds a control again by its action, after the pane was built anew. */
function controlLike(element: Element): string | undefined {
  const name = ACTIONS.find((action) => element.hasAttribute(action));
  return name && `[${name}="${CSS.escape(element.getAttribute(name) ?? '')}"]`;
}

/** How far each pane was scrolled when it was left. */
const places = new Map<string, number>();
let shown = '';

/** Builds the side pane anew, when its layout changes. The keyboard stays where it was. */
export function drawPane(): void {
  const host = part('#liPane');
  const { activeElement } = document;
  const control = activeElement && host.contains(activeElement) && controlLike(activeElement);
  places.set(shown, host.scrollTop);
  const pane = create(html`<div class="stack"></div>`);
  host.replaceChildren(pane);
  contents.panes[studio.tab](pane, rig.settings);
  redrawText(part('#liHint'), stageHint());
  if (control) pane.querySelector<HTMLElement>(control)?.focus({ preventScroll: true });
  shown = `${studio.tab} ${studio.editing}`;
  host.scrollTop = places.get(shown) ?? 0;
}

export function drawStatus(): void {
  const { status } = output;
  const pill = part('#liStat');
  pill.classList.toggle('ok', status.connected);
  pill.classList.toggle('bad', !status.connected);
  const [, name = ''] = IFACES.find(([type]) => type === rig.settings.iface.type) ?? IFACES[0] ?? [];
  redrawText(pill, status.connected ? `● ${t(name)}` : `○ ${status.error || t('Nicht verbunden')}`);
}

export function drawView(): void {
  const { view } = studio;
  mark('view', view);
  part('#li3d').hidden = part('#liCam').hidden = part('#liQ3').hidden = view !== '3d';
  part('#liTop').hidden = view !== 'top';
  setPressed(part('[data-click="turn"]'), S3.auto);
  setPressed(part('[data-click="crowd"]'), isCrowdShown());
  part<HTMLSelectElement>('#liQual').value = rig.settings.quality;
  redrawText(part('#liHint'), stageHint());
}

export function drawSteps(): void {
  const guide = stepsGuide(rig.settings, output.status);
  part('#liSteps').hidden = !guide;
  if (guide) redraw(part('#liSteps'), guide);
}

/** Nothing that is tried by hand goes on: a test or a traced zone would keep lamps from the show. */
export function endTrials(): void {
  assign(rig.manual, { test: null, zone: null });
  assign(studio, { testing: false, zSweep: false });
}

export function showTab(tab: LightStudioTab, view: LightStudioView = studio.view): void {
  endTrials();
  assign(studio, { tab, view, editing: null });
  draw();
}

export function editFixture(id: string): void {
  endTrials();
  assign(studio, { tab: 'fx', editing: id, selId: id });
  draw();
}

/** Shows a dialog, whose element it answers. `end` is called once, however the dialog closes. */
export function openModal(content: Markup, end?: () => void): HTMLElement {
  closeModal();
  const host = part('#liModal');
  render(host, content);
  host.classList.add('on');
  const leaveLayer = openLayer(closeModal, { level: 'overlay', element: host });
  endDialog = () => {
    leaveLayer();
    end?.();
  };
  return host;
}

/** Ends a calibration's pose as well. */
export function closeModal(): void {
  const host = part('#liModal');
  host.classList.remove('on');
  host.replaceChildren();
  rig.manual.cal = null;
  const end = endDialog;
  endDialog = () => {};
  end();
}

const actions: Readonly<Record<string, Action>> = {
  close: () => contents.close(),
  tab({ argument }) {
    const tab = argument as LightStudioTab;
    showTab(tab, tab === 'room' ? 'top' : tab === 'show' ? '3d' : undefined);
  },
  step({ argument }) {
    showTab(argument as LightStudioTab);
    if (argument === 'fx' && rig.settings.fixtures.length === 0) contents.addFixtures();
  },
  view({ argument }) {
    studio.view = argument as LightStudioView;
    drawView();
  },
  camera: ({ argument }) => lookFrom(argument),
  turn() {
    S3.auto = !S3.auto;
    drawView();
  },
  crowd() {
    toggleCrowd();
    drawView();
  },
  quality({ element }) {
    rig.settings.quality = (element as HTMLSelectElement).value as LightSettings['quality'];
    resetQuality();
    save();
  },
};

export function buildWindow(given: LightStudioContents): void {
  contents = given;
  document.body.append(root);
  handleActions(root, actions);
  contents.stages['3d'].connect(part('#li3d'));
  contents.stages.top.connect(part('#liTop'));
}
