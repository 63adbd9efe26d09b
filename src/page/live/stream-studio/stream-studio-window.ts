/** The stream studio's window: tabs of controls on the left, and the overlay itself as it looks with them. */
import './stream-studio-window.css';
import { assign } from '../../../shared/assign';
import { CODE_START, designCode } from '../../../shared/overlay-design';
import { PRESETS } from '../../../shared/overlay-presets';
import { page } from '../../core/page';
import { readSettings, writeJson } from '../../core/storage';
import { t, tf } from '../../core/text';
import { copyText } from '../../ui/controls/copy-text';
import { setPressed } from '../../ui/controls/pressed';
import { type Action, handleActions, isSecondClick } from '../../ui/markup/actions';
import { closeIcon, searchIcon, slidersIcon } from '../../ui/markup/icons';
import { create, html, render } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';
import { formatValue } from './overlay-controls';
import {
  currentDesign,
  deleteOwnDesign,
  loadCode,
  loadOwnDesign,
  loadPreset,
  type Path,
  resetDesign,
  saveOwnDesign,
  setValue,
} from './overlay-desk';
import { shownAddress, TABS, type Tab } from './stream-studio-tabs';

const VIEW_KEY = 'kavoron_overlay_ui_v1';
/** The picture for which the overlay is laid out. */
const PICTURE = { width: 1920, height: 1080 };
const ZOOM = 2.2;
/** In milliseconds, after which a preview that hasn't come is missed. */
const PATIENCE = 4000;

const BACKGROUNDS = [
  ['checker', '▦', 'Transparent'],
  ['game', '🎮', 'Spielszene'],
  ['dark', '●', 'Dunkel'],
  ['light', '○', 'Hell'],
] as const;

/** The address that the page may show in a frame. */
const ownAddress = () => `http://127.0.0.1:${window.KavoronConfig?.overlayPort}`;

const markup = () => html`<div class="modal main-only" id="kavStudio" aria-label="Stream-Studio">
  <div class="ss-window">
    <header class="ss-head">
      <span class="ss-logo">${slidersIcon}</span>
      <div class="row-text"><h2>Stream-Studio</h2><p class="hint cut">OBS-Overlay gestalten – Änderungen sind sofort live</p></div>
      <span class="badge" id="ssStatus" role="status">…</span>
      <button type="button" class="icon-btn" id="ssClose" data-click="close" title="Schließen (Esc)">${closeIcon}</button>
    </header>
    <nav id="ssNav">${Object.entries(TABS).map(
      ([key, { name, icon }]) =>
        html`<button type="button" data-click="tab ${key}" aria-label="${name}">${icon}<span>${name}</span></button>`,
    )}</nav>
    <div id="ssPanel"></div>
    <div class="ss-view">
      <div id="ssWrap">
        <div id="ssStage">
          <iframe id="ssFrame" title="Overlay-Vorschau" tabindex="-1"></iframe>
          <p id="ssLost" hidden>Die Vorschau ist nicht erreichbar. Vielleicht benutzt ein anderes Programm den Port ${window.KavoronConfig?.overlayPort}.</p>
        </div>
      </div>
      <div class="ss-bar">
        <div class="tabs" id="ssBgs">${BACKGROUNDS.map(
          ([key, sign, name]) =>
            html`<button type="button" class="chip" data-click="background ${key}" aria-label="${name}" title="${name}">${sign}</button>`,
        )}</div>
        <button type="button" class="chip" id="ssZoom" data-click="zoom" title="Auf das Overlay zoomen">${searchIcon}Zoom</button>
        <p class="hint">Vorschau 1920×1080 · läuft nichts, spielt ein Demo-Song</p>
        <button type="button" class="btn small secondary" id="ssTest" data-click="test">Songwechsel testen</button>
      </div>
    </div>
  </div>
</div>`;

interface View {
  tab: Tab;
  bg: string;
  zoom?: boolean;
}
const DEFAULT_VIEW: View = { tab: 'presets', bg: 'checker' };

/** There is none before the studio was opened for the first time. */
let studio: ReturnType<typeof createStreamStudio> | undefined;
let leaveOverlay: (() => void) | undefined;
let clients = 0;

const isTab = (tab: unknown): tab is Tab => typeof tab === 'string' && Object.hasOwn(TABS, tab);

const copy = (text: string) => copyText(text, t('In die Zwischenablage kopiert'));

/** From the clipboard, or else from the user; null when there is none. */
async function askForCode(): Promise<string | null> {
  const copied = await navigator.clipboard.readText().catch(() => '');
  if (copied.startsWith(CODE_START)) return copied;
  return page.showPromptText(
    t('Design-Code hier einfügen (beginnt mit KAVORON-OVERLAY:)'),
    '',
    t('Design-Code einfügen'),
  );
}

function createStreamStudio() {
  const element = create(markup());
  const part = <E extends HTMLElement>(id: string) => element.querySelector(`#${id}`) as E;
  const panel = part('ssPanel');
  const stage = part('ssStage');
  const wrap = part('ssWrap');
  const frame = part<HTMLIFrameElement>('ssFrame');
  const view = readSettings(VIEW_KEY, DEFAULT_VIEW);
  let missing: ReturnType<typeof setTimeout> | undefined;

  /** The whole picture, or with zoom the corner in which the overlay lies. */
  function fitStage(): void {
    const space = { width: wrap.clientWidth - 36, height: wrap.clientHeight - 36 };
    if (space.width <= 0 || space.height <= 0) return;
    const scale = Math.min(space.width / PICTURE.width, space.height / PICTURE.height);
    const width = Math.round(PICTURE.width * scale);
    const height = Math.round(PICTURE.height * scale);
    const size = scale * (view.zoom ? ZOOM : 1);
    const anchor = String(currentDesign().anchor || 'bl');
    const shift = (rest: number, isStart: boolean, isEnd: boolean) => (isStart ? 0 : isEnd ? rest : rest / 2);
    const x = shift(width - PICTURE.width * size, anchor.endsWith('l'), anchor.endsWith('r'));
    const y = shift(height - PICTURE.height * size, anchor.startsWith('t'), anchor.startsWith('b'));
    assign(stage.style, { width: `${width}px`, height: `${height}px` });
    frame.style.transform = `translate(${x}px, ${y}px) scale(${size})`;
  }

  /** The controls depend on the values; the keyboard stays at the one that was pressed. */
  function drawPanel(): void {
    const focused = document.activeElement;
    const key = focused instanceof HTMLElement && panel.contains(focused) && focused.dataset['key'];
    render(panel, TABS[view.tab].draw());
    if (key)
      panel.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`)?.focus({ preventScroll: true });
    fitStage();
  }

  function showTab(tab: Tab): void {
    view.tab = tab;
    for (const button of part('ssNav').children) {
      setPressed(button, button.getAttribute('data-click') === `tab ${tab}`);
    }
    drawPanel();
    panel.scrollTop = 0;
  }

  function drawView(): void {
    const shown = BACKGROUNDS.some(([key]) => key === view.bg) ? view.bg : DEFAULT_VIEW.bg;
    stage.dataset['background'] = shown;
    for (const button of part('ssBgs').children) {
      setPressed(button, button.getAttribute('data-click') === `background ${shown}`);
    }
    setPressed(part('ssZoom'), Boolean(view.zoom));
    fitStage();
  }

  async function importCode(): Promise<void> {
    const code = await askForCode();
    if (!code) return;
    try {
      loadCode(code);
    } catch {
      page.showToast(t('Das ist kein gültiger Design-Code'));
      return;
    }
    drawPanel();
    page.showToast(t('Design übernommen'));
  }

  const tellPreview = (message: object) => frame.contentWindow?.postMessage(message, ownAddress());

  /** A control that is being used stays as it is. The preview follows its every move; the overlays do when it rests. */
  const change =
    (read: (input: HTMLInputElement) => unknown): Action =>
    ({ element }) => {
      if (!(element instanceof HTMLInputElement)) return;
      const value = read(element);
      const shown = element.parentElement?.querySelector('.ss-value');
      const { path, format } = element.dataset;
      if (shown) shown.textContent = format ? formatValue(format, Number(value)) : String(value);
      setValue(path as Path, value);
      tellPreview({ t: 'cfg', cfg: currentDesign() });
    };

  handleActions(element, {
    close: closeStreamStudio,
    tab: ({ argument }) => isTab(argument) && showTab(argument),
    choose({ element }) {
      setValue(element.dataset['path'] as Path, element.dataset['value']);
      drawPanel();
    },
    slide: change((input) => input.valueAsNumber),
    color: change((input) => input.value),
    write: change((input) => input.value),
    switch: change((input) => input.checked),
    preset({ argument }) {
      loadPreset(argument);
      drawPanel();
      const name = PRESETS.find(({ id }) => id === argument)?.name ?? '';
      page.showToast(tf('Vorlage „{0}“ geladen', t(name)));
    },
    'save-own'({ event }) {
      event.preventDefault();
      const name = saveOwnDesign(part<HTMLInputElement>('ssSaveName').value);
      drawPanel();
      page.showToast(tf('Design „{0}“ gespeichert', name));
    },
    'load-own'({ index }) {
      const name = loadOwnDesign(index);
      if (name === undefined) return;
      drawPanel();
      page.showToast(tf('„{0}“ geladen', name));
    },
    'delete-own'(call) {
      if (isSecondClick(call)) return;
      deleteOwnDesign(call.index);
      drawPanel();
    },
    export: () => void copy(designCode(currentDesign())),
    import: () => void importCode(),
    reset() {
      resetDesign();
      drawPanel();
      page.showToast(t('Auf Standard zurückgesetzt'));
    },
    copy: ({ argument }) => void copy(shownAddress() + argument),
    background({ argument }) {
      view.bg = argument;
      drawView();
    },
    zoom() {
      view.zoom = !view.zoom;
      drawView();
    },
    test: () => tellPreview({ t: 'test-change' }),
  });
  new ResizeObserver(fitStage).observe(wrap);

  return {
    element,
    status: part('ssStatus'),
    lost: part('ssLost'),
    show(tab: unknown): void {
      frame.src = `${ownAddress()}/overlay?preview=1&t=${Date.now()}`;
      part('ssLost').hidden = true;
      clearTimeout(missing);
      missing = setTimeout(() => (part('ssLost').hidden = clients > 0), PATIENCE);
      drawView();
      showTab(isTab(tab) ? tab : isTab(view.tab) ? view.tab : DEFAULT_VIEW.tab);
    },
    hide(): void {
      clearTimeout(missing);
      frame.src = 'about:blank';
      writeJson(VIEW_KEY, view);
    },
  };
}

export function openStreamStudio(tab?: string): void {
  studio ??= createStreamStudio();
  leaveOverlay ??= openOverlay(studio.element, closeStreamStudio);
  studio.show(tab);
  showClients(clients);
}

export function closeStreamStudio(): void {
  if (!leaveOverlay) return;
  leaveOverlay();
  leaveOverlay = undefined;
  studio?.hide();
}

/** The studio's own preview is one of those that are connected. */
export function showClients(count: number): void {
  clients = count;
  if (!studio) return;
  if (count > 0) studio.lost.hidden = true;
  const others = Math.max(0, leaveOverlay ? count - 1 : count);
  const text =
    others === 0
      ? t('Kein OBS-Overlay verbunden')
      : others === 1
        ? t('Overlay verbunden')
        : tf('{0} Overlays verbunden', others);
  studio.status.classList.toggle('good', others > 0);
  render(studio.status, html`<i class="dot${others > 0 && ' on'}"></i>${text}`);
}
