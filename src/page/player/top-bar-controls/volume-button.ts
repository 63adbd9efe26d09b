/** The top bar's volume: a button that shows how loud it is, takes the mouse wheel, and unfolds the slider. */

import { state } from '../../core/page';
import { unfoldFrom } from '../../frame/top-bar/bar-popover';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { iconButton } from '../../ui/controls/icon-button';
import { createWheelSteps } from '../../ui/controls/wheel-steps';
import { byId } from '../../ui/markup/elements';
import { volumeIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { changeVolume, iconOfVolume, onVolumeShown, setupVolumeDrag, syncVolumeSlider } from '../bars/volume';

const STEP = 5;

const completesStep = createWheelSteps();

function turnVolume(event: WheelEvent): void {
  event.preventDefault();
  if (!completesStep(event)) return;
  changeVolume(state.currentVolumeLevel + (event.deltaY < 0 ? STEP : -STEP));
}

export function startVolumeButton(): void {
  const button = iconButton('dtbVolBtn', 'Lautstärke (Mausrad zum Ändern)', volumeIcon);
  const popover = create(
    html`<div id="dtbVolPop">
      <div class="dtb-volume-row"><div class="seek level" id="dtbVolume" autofocus><div class="seek-fill" id="dtbVolumeFill"></div></div></div>
      <div class="vol-pct"></div>
    </div>`,
  );
  const percentage = popover.lastElementChild as HTMLElement;
  addTopBarButton(button, { place: 0 });
  unfoldFrom(button, popover, () => void syncVolumeSlider());
  setupVolumeDrag(byId('dtbVolume'));
  button.addEventListener('wheel', turnVolume);

  const show = (level: number) => {
    redraw(button, iconOfVolume(level));
    redrawText(percentage, `${Math.round(level)} %`);
  };
  show(state.currentVolumeLevel);
  onVolumeShown(show);
}
