/** The volume sliders of the player bars. */

import { clamp } from '../../../shared/clamp';
import { haptic } from '../../core/haptic';
import { API, provide, state } from '../../core/page';
import { t } from '../../core/text';
import { makeSlider } from '../../ui/controls/slider';
import { volumeIcon, volumeLowIcon, volumeOffIcon } from '../../ui/markup/icons';
import { servedSource } from '../playback/sources';

declare module '../../core/page' {
  interface PageState {
    /** 0 to 100, as the sliders show it. */
    currentVolumeLevel: number;
  }
}
provide(state, { currentVolumeLevel: 100 });

const SETTLE_TIME = 400;
const KEY_STEP = 5;
const FILLS = ['fsVolumeFill', 'dtbVolumeFill'];
const listeners: ((level: number) => void)[] = [];
/** Stays on for a moment after the release, so that a late answer doesn't move the slider back. */
let isDragging = false;

/** Calls back with the level that the sliders show, whoever set it. */
export function onVolumeShown(listener: (level: number) => void): void {
  listeners.push(listener);
}

export const iconOfVolume = (level: number) =>
  level <= 0 ? volumeOffIcon : level < 50 ? volumeLowIcon : volumeIcon;

export function setVolumeFill(percent: number): void {
  const shown = clamp(percent, 0, 100);
  for (const id of FILLS) {
    const fill = document.getElementById(id);
    if (!fill) continue;
    fill.style.width = `${shown}%`;
    if (fill.parentElement) fill.parentElement.ariaValueNow = String(Math.round(shown));
  }
  for (const listener of listeners) listener(shown);
}

export async function syncVolumeSlider(): Promise<void> {
  // What has a volume of its own was last set by the sliders.
  if (isDragging || servedSource()?.setVolume) return;
  const { ok, level } = await API.getVolume().catch(() => ({ ok: false, level: undefined }));
  if (!ok || level === undefined || isDragging) return;
  state.currentVolumeLevel = level;
  setVolumeFill(level);
}

/** Sets the volume of what sounds. */
export function changeVolume(level: number): void {
  setVolumeFill(level);
  state.currentVolumeLevel = Math.round(clamp(level, 0, 100));
  const source = servedSource();
  if (source?.setVolume) source.setVolume(state.currentVolumeLevel);
  else void API.setVolume(state.currentVolumeLevel);
}

export function setupVolumeDrag(slider: HTMLElement): void {
  makeSlider(slider, t('Lautstärke'), {
    press(share) {
      isDragging = true;
      setVolumeFill(share * 100);
    },
    move: (share) => changeVolume(share * 100),
    release(share) {
      changeVolume(share * 100);
      haptic(8);
      setTimeout(() => {
        isDragging = slider.classList.contains('dragging');
      }, SETTLE_TIME);
    },
    cancel() {
      isDragging = false;
    },
    step: (direction) => changeVolume(state.currentVolumeLevel + direction * KEY_STEP),
  });
}
