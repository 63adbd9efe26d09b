/** An Echo knows ten steps of loudness: they take the slider's place while one is steered. */
import './echo-volume.css';
import { clamp } from '../../../../shared/clamp';
import { state } from '../../../core/page';
import { t, tf } from '../../../core/text';
import { setVolumeFill } from '../../../player/bars/volume';
import { createWheelSteps } from '../../../ui/controls/wheel-steps';
import { handleActions } from '../../../ui/markup/actions';
import { byId } from '../../../ui/markup/elements';
import { speakerIcon, volumeOffIcon } from '../../../ui/markup/icons';
import { create, html, type Markup } from '../../../ui/markup/markup';
import { redraw } from '../../../ui/markup/redraw';
import { connect, onConnectChange, tellConnectChange } from '../connect-state';
import { optimistic } from '../remote-state';
import { sendEchoVolume } from './echo-actions';

const STEPS = Array.from({ length: 10 }, (_, index) => index + 1);
const DELAY = 250;

export const echoLevel = () => Math.round((connect.remote?.volume ?? 0.5) * 10);

export const echoStepsHtml = (
  level: number,
): Markup => html`<div class="echo-steps" role="group" aria-label="${t('Lautstärke')}">
  <button type="button" class="icon-btn small" data-click="level 0" title="${t('Stumm')}">${volumeOffIcon}</button>
  ${STEPS.map(
    (step) =>
      html`<button type="button" class="echo-step ${step <= level && 'on'}" data-click="level ${step}" title="${tf('Lautstärke {0}', step)}"></button>`,
  )}
  <output class="time">${level}</output>
</div>`;

export function setEchoLevel(step: number): void {
  const echo = connect.controlling?.echo;
  if (!echo) return;
  const level = clamp(step, 0, 10);
  optimistic({ volume: level / 10 });
  state.currentVolumeLevel = level * 10;
  setVolumeFill(level * 10);
  sendEchoVolume(echo, level, DELAY);
  tellConnectChange();
}

/** The top bar's volume button unfolds the steps, and the mouse wheel goes from one to the next. */
export function startEchoVolume(): void {
  const button = byId('dtbVolBtn');
  const popover = byId('dtbVolPop');
  const box = create(html`<div id="dtbEchoVol"></div>`);
  popover.append(box);
  handleActions(box, { level: ({ index }) => setEchoLevel(index) });
  const completesStep = createWheelSteps();
  button.addEventListener(
    'wheel',
    (event) => {
      if (!connect.controlling?.echo) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (completesStep(event)) setEchoLevel(echoLevel() + (event.deltaY < 0 ? 1 : -1));
    },
    { capture: true, passive: false },
  );
  onConnectChange(() => {
    const { controlling } = connect;
    popover.classList.toggle('echo-mode', Boolean(controlling?.echo));
    button.classList.toggle('echo-mode', Boolean(controlling?.echo));
    if (!controlling?.echo) return;
    redraw(
      box,
      html`<p class="line no-i18n">${speakerIcon}<b class="cut">${controlling.name}</b></p>${echoStepsHtml(echoLevel())}`,
    );
  });
}
