/** The light studio's window: the stage, the panes beside it, and the dialogs above both. */
import type { LightSettings } from '../../facades/lights';
import { handleActions } from '../../ui/markup/actions';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { lights, type StudioTab, type StudioView, studio } from './studio-state';

/** Fills a new, empty pane, and connects it. */
export type Pane = (pane: HTMLElement, settings: LightSettings) => void;

/** One of the two pictures of the room, drawn while it shows. */
export interface Stage {
  /** Once, when the window is built. */
  connect(canvas: HTMLCanvasElement): void;
  /** `time` is the frame's, in milliseconds. */
  draw(time: number): void;
}

export interface StudioContents {
  panes: Readonly<Record<StudioTab, Pane>>;
  stages: Readonly<Record<StudioView, Stage>>;
}

const TABS: readonly (readonly [tab: StudioTab, label: string])[] = [
  ['show', 'Show'],
  ['fx', 'Geräte'],
  ['room', 'Raum'],
  ['conn', 'Verbindung'],
];

/** In the document once it was opened. */
export const root = create(html`<div id="liOv">
  <header class="li-top"><h2>💡 Licht-Studio</h2><button type="button" class="btn" id="liClose" data-click="close" aria-label="Schließen">✕</button></header>
  <div id="liStage"><canvas id="li3d"></canvas><canvas id="liTop" hidden></canvas></div>
  <aside>
    <nav id="liTabs">${TABS.map(([tab, label]) => html`<button type="button" class="chip" data-click="tab ${tab}">${label}</button>`)}</nav>
    <div id="liPane"></div>
  </aside>
  <div id="liModal"></div>
</div>`);

export const part = <Found extends HTMLElement>(selector: string): Found =>
  root.querySelector(selector) as Found;

let contents: StudioContents;
let endDialog: (() => void) | undefined;

/** After the tab, the view or the fixture in the editor has changed. */
export function draw(): void {
  drawPane();
}

/** Builds the side pane anew, when its layout changes. */
export function drawPane(): void {
  const pane = create(html`<div class="stack"></div>`);
  part('#liPane').replaceChildren(pane);
  contents.panes[studio.tab](pane, lights().cfg);
}

/** Shows a dialog, whose element it answers. `end` is called once, however the dialog closes. */
export function openModal(content: Markup, end?: () => void): HTMLElement {
  closeModal();
  const host = part('#liModal');
  render(host, content);
  host.classList.add('on');
  endDialog = end;
  return host;
}

/** Ends a calibration's pose as well. */
export function closeModal(): void {
  const host = part('#liModal');
  host.classList.remove('on');
  host.replaceChildren();
  lights().manual.cal = null;
  const end = endDialog;
  endDialog = undefined;
  end?.();
}

export function closeStudio(): void {
  root.classList.remove('on');
  document.body.classList.remove('li-open');
}

export function buildWindow(given: StudioContents): void {
  contents = given;
  document.body.append(root);
  handleActions(root, {
    close: closeStudio,
    tab: ({ argument }) => {
      studio.tab = argument as StudioTab;
      studio.editing = null;
      draw();
    },
  });
  contents.stages['3d'].connect(part('#li3d'));
  contents.stages.top.connect(part('#liTop'));
}
