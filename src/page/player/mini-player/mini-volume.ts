/** The mini-player's volume: a button that opens a slider for the main window's sound. */

import { clamp } from '../../../shared/clamp';
import { haptic } from '../../core/haptic';
import { t } from '../../core/text';
import { makeSlider } from '../../ui/controls/slider';
import { byId } from '../../ui/markup/elements';
import { render } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { closeByPressOutside } from '../../ui/overlays/press-outside';
import { iconOfVolume } from '../bars/volume';

let miniVolumeLevel = 100;
/** Stays on for a moment after the release, so that a late report doesn't move the slider back. */
let miniVolumeDragging = false;
const SETTLE_TIME = 200;
const KEY_STEP = 5;

function draw(level: number): void {
  miniVolumeLevel = clamp(Math.round(level), 0, 100);
  byId('mpVolumeSliderFill').style.width = `${miniVolumeLevel}%`;
  byId('mpVolumeSlider').ariaValueNow = String(miniVolumeLevel);
  render(byId('mpVolumeIcon'), iconOfVolume(miniVolumeLevel));
}

export function showReportedVolume(level: number): void {
  if (!miniVolumeDragging && level !== miniVolumeLevel) draw(level);
}

function change(level: number): void {
  draw(level);
  window.DesktopBridge?.sendMiniControl({ type: 'setVolume', level: miniVolumeLevel });
}

let closePopover: (() => void) | undefined;

export function toggleMiniVolumePopover(): void {
  if (closePopover) {
    closePopover();
    return;
  }
  const popover = byId('mpVolumePopover');
  popover.classList.add('show');
  const ended = new AbortController();
  const close = () => {
    ended.abort();
    popover.classList.remove('show');
    leaveLayer();
    closePopover = undefined;
  };
  const leaveLayer = openLayer(close, { level: 'menu' });
  closePopover = close;
  closeByPressOutside(popover, close, ended.signal);
}

export function setupMiniVolumeDrag(): void {
  makeSlider(byId('mpVolumeSlider'), t('Lautstärke'), {
    press(share) {
      miniVolumeDragging = true;
      draw(share * 100);
    },
    move: (share) => change(share * 100),
    release(share) {
      change(share * 100);
      haptic(8);
      setTimeout(() => {
        miniVolumeDragging = byId('mpVolumeSlider').classList.contains('dragging');
      }, SETTLE_TIME);
    },
    cancel() {
      miniVolumeDragging = false;
    },
    step: (direction) => change(miniVolumeLevel + direction * KEY_STEP),
  });
  draw(miniVolumeLevel);
}
