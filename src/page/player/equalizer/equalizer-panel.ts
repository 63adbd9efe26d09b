/** The equalizer's controls: a panel of the page, or all that the equalizer's own window shows. */
import './equalizer-panel.css';
import { haptic } from '../../core/haptic';
import { isAndroid } from '../../core/host';
import { page, wrap } from '../../core/page';
import { t, tf, withDecimalMark } from '../../core/text';
import { IS_EQ_WINDOW } from '../../core/windows';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { reportAchievement } from '../../server/badge-reports';
import { iconButton } from '../../ui/controls/icon-button';
import { setPressed } from '../../ui/controls/pressed';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, equalizerIcon, plusIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { showPanel } from '../../ui/overlays/panels';
import { EQ_FREQS } from '../sound/audio-chain';
import { level as numberOf } from '../sound/equalizer-state';
import { drawCurve } from './equalizer-panel-curve';
import {
  deletePreset,
  type Levels,
  matchingPreset,
  panelPresets,
  savePreset,
} from './equalizer-panel-presets';
import { makeLevelSlider } from './equalizer-panel-slider';
import { askEqualizer, sendToEqualizer } from './equalizer-relay';

const PREAMP = { label: 'Vor', range: 12 };
const SLIDERS = [
  PREAMP,
  ...EQ_FREQS.map((frequency) => ({
    label: frequency < 1000 ? String(frequency) : `${frequency / 1000}k`,
    range: 15,
  })),
];

/** On the page; the equalizer's window doesn't count. */
let isOpen = false;
let enabled = true;
let levels: Levels = SLIDERS.map(() => 0);
let tracks: readonly HTMLElement[] = [];

const textOf = (level: number) => (level > 0 ? '+' : '') + withDecimalMark(String(level));

function show(): void {
  const panel = byId('eqPanel');
  panel.classList.toggle('eqx-off', !enabled);
  byId('eqSwitch', HTMLInputElement).checked = enabled;
  tracks.forEach((track, index) => {
    const level = levels[index] ?? 0;
    const range = SLIDERS[index]?.range ?? 1;
    track.style.setProperty('--level', String(level / range));
    track.ariaValueNow = String(level);
    track.ariaValueText = `${textOf(level)} dB`;
    track.ariaDisabled = String(!enabled);
    const value = track.previousElementSibling;
    if (!value) return;
    value.textContent = textOf(level);
    value.classList.toggle('set', level !== 0);
  });

  const preset = enabled ? matchingPreset(levels) : undefined;
  byId('eqSub').textContent = enabled ? (preset?.name ?? t('Eigene Einstellung')) : t('Aus');
  const presets = panelPresets();
  for (const [index, chip] of byId('eqChips').querySelectorAll('.chip[aria-pressed]').entries()) {
    // What a chip says may be translated.
    setPressed(chip, preset !== undefined && presets[index]?.name === preset.name);
  }
  animateCurve();
}

/** What the curve shows on its way to the levels. */
let drawn = levels;
let isDrawing = false;

function drawFrame(): void {
  const canvas = byId('eqCurve', HTMLCanvasElement);
  const calm = matchMedia('(prefers-reduced-motion: reduce)').matches;
  drawn = levels.map((level, index) => {
    const left = level - (drawn[index] ?? level);
    return calm || Math.abs(left) < 0.1 ? level : level - left * 0.7;
  });
  const { left } = canvas.getBoundingClientRect();
  const middleOf = (track: HTMLElement | undefined) => {
    const box = track?.getBoundingClientRect();
    return box ? box.left + box.width / 2 - left : 0;
  };
  drawCurve(canvas, drawn, { enabled, from: middleOf(tracks[1]), to: middleOf(tracks.at(-1)) });
  isDrawing = drawn.some((level, index) => level !== levels[index]);
  if (isDrawing) requestAnimationFrame(drawFrame);
}

function animateCurve(): void {
  // A closed panel's curve would only hold up the start.
  if (!isOpen && !IS_EQ_WINDOW) return;
  if (!isDrawing) requestAnimationFrame(drawFrame);
  isDrawing = true;
}

function drawChips(): void {
  render(
    byId('eqChips'),
    html`${panelPresets().map(
      ({ name, isOwn }, index) => html`
        <span class="eqx-preset ${isOwn && 'no-i18n'}">
          <button type="button" class="chip" aria-pressed="false" data-click="apply ${index}">${name}</button>${
            isOwn &&
            html`<button type="button" class="icon-btn small" data-click="delete ${index}" title="Löschen">${closeIcon}</button>`
          }
        </span>`,
    )}<button type="button" class="chip" data-click="name">${plusIcon}Speichern</button>`,
  );
}

function setLevel(index: number, level: number): void {
  levels = levels.with(index, level);
  show();
  sendToEqualizer(index === 0 ? { type: 'preamp', level } : { type: 'band', band: index - 1, level });
}

function setEnabled(on: boolean): void {
  enabled = on;
  show();
  sendToEqualizer({ type: 'enabled', enabled });
}

function applyPreset(index: number): void {
  const preset = panelPresets()[index];
  if (!preset) return;
  if (!enabled) setEnabled(true);
  levels = preset.levels;
  show();
  const [preamp = 0, ...bands] = levels;
  sendToEqualizer({ type: 'values', preamp, bands });
  reportAchievement('eq');
}

function removePreset(index: number): void {
  const preset = panelPresets()[index];
  if (preset) deletePreset(preset.name);
  drawChips();
  show();
}

function showSaveRow(open: boolean): void {
  byId('eqSaveRow').hidden = !open;
  if (!open) return;
  const field = byId('eqPresetName', HTMLInputElement);
  field.value = '';
  field.focus();
}

function saveUnderName(): void {
  const name = byId('eqPresetName', HTMLInputElement).value.trim();
  if (!name) return;
  const saved = savePreset(name, levels);
  showSaveRow(false);
  drawChips();
  show();
  page.showToast(
    saved ? tf('Preset „{0}“ gespeichert', name) : t('Das Preset konnte nicht gespeichert werden'),
  );
}

async function loadEqualizer(): Promise<void> {
  const info = await askEqualizer().catch(() => undefined);
  if (info?.ok) {
    levels = [numberOf(info.preampLevel), ...EQ_FREQS.map((_, band) => numberOf(info.bands[band]?.level))];
    enabled = info.enabled !== false;
  }
  drawChips();
  show();
}

function showPagePanel(open: boolean): void {
  isOpen = open;
  showPanel(byId('eqPanel'), open, toggleEqPanel);
}

/** Opens the equalizer's window in the desktop program, and opens or closes the panel elsewhere. */
export function toggleEqPanel(): void {
  haptic();
  if (window.DesktopBridge) {
    window.DesktopBridge.openEqualizerWindow();
    return;
  }
  showPagePanel(!isOpen);
  if (isOpen) void loadEqualizer();
}

const TIP = 'Ziehen, Mausrad oder ↑/↓ · Doppelklick = 0 dB';

export function startEqualizerPanel(): void {
  const panel = byId('eqPanel');
  panel.setAttribute('aria-labelledby', 'eqTitle');
  render(
    panel,
    html`
      <div class="panel-head">
        <div><h2 id="eqTitle">Equalizer</h2><p class="hint" id="eqSub">–</p></div>
        <input type="checkbox" role="switch" class="switch push" id="eqSwitch" data-change="switch" title="Equalizer ein/aus" aria-label="Equalizer ein/aus" checked />
        <button type="button" class="btn secondary small" data-click="done">Fertig</button>
      </div>
      <div class="panel-body">
        <p class="hint">Wirkt auf alles, was du hörst – Bibliothek, gestreamte Titel und Radio.</p>
        <canvas id="eqCurve"></canvas>
        <div class="eqx-mixer">
          ${SLIDERS.map(
            ({ label, range }) => html`
              <div class="eqx-slider">
                <output aria-live="off">0</output>
                <div class="eqx-track" tabindex="0" role="slider" aria-orientation="vertical" aria-label="${label}" aria-valuemin="${-range}" aria-valuemax="${range}" title="${TIP}"></div>
                <span>${label}</span>
              </div>`,
          )}
        </div>
        <h3 class="label">PRESETS</h3>
        <div id="eqChips"></div>
        <div id="eqSaveRow" data-keydown="key" hidden>
          <input class="field" id="eqPresetName" maxlength="30" placeholder="Name, z. B. Mein Sound" autocomplete="off" />
          <button type="button" class="btn secondary" data-click="cancel">Abbrechen</button>
          <button type="button" class="btn" data-click="save">Speichern</button>
        </div>
      </div>`,
  );
  // The Android app's equalizer has bands alone.
  if (isAndroid) panel.classList.add('eqx-bands-only');

  tracks = [...panel.querySelectorAll<HTMLElement>('.eqx-track')];
  tracks.forEach((track, index) => {
    makeLevelSlider(track, {
      range: SLIDERS[index]?.range ?? 0,
      level: () => levels[index] ?? 0,
      set: (level) => setLevel(index, level),
      refuses: () => !enabled,
    });
  });
  handleActions(panel, {
    switch: () => setEnabled(byId('eqSwitch', HTMLInputElement).checked),
    done: () => (IS_EQ_WINDOW ? window.DesktopBridge?.closeEqualizerWindow() : toggleEqPanel()),
    apply: ({ index }) => applyPreset(index),
    delete: ({ index }) => removePreset(index),
    name: () => showSaveRow(true),
    cancel: () => showSaveRow(false),
    save: saveUnderName,
    key({ event }) {
      if (!(event instanceof KeyboardEvent && event.target instanceof HTMLInputElement)) return;
      if (event.key === 'Enter') saveUnderName();
      else if (event.key === 'Escape') showSaveRow(false);
      else return;
      event.preventDefault();
    },
  });
  new ResizeObserver(animateCurve).observe(byId('eqCurve'));
  drawChips();
  show();
  if (IS_EQ_WINDOW) void loadEqualizer();

  addTopBarButton(iconButton('dtbEqBtn', 'Equalizer', equalizerIcon, toggleEqPanel), {
    place: 50,
    priority: 1,
  });
  const beneath = wrap(page, 'closePlayerViews', () => {
    beneath();
    showPagePanel(false);
  });
}
