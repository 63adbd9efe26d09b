/** Lowers the volume of what sounds, and gives it back. */
import { state } from '../../core/page';
import type { SleepTimerState } from '../../facades/account';
import { currentRun, sharedAudioEl } from '../../people/shared-lists/shared-player';
import { syncVolumeSlider } from '../../player/bars/volume';
import { engine } from '../../player/karaoke/karaoke-engine';
import { setOwnVolume } from '../../player/playback/playback';
import { type ServedSource, servedSource } from '../../player/playback/sources';

/** Shared lists play at full volume, and nowhere can that be changed. */
const sharedList: ServedSource = {
  setVolume(level) {
    sharedAudioEl.volume = level / 100;
  },
};

/** A song that is sung has the volume that the player had when it began. */
const studio: ServedSource = {
  setVolume(level) {
    if (engine.sound) engine.sound.output.gain.value = level / 100;
  },
};

/** The source whose own volume is lowered; undefined while it is the player's. */
let faded: ServedSource | undefined;

function volumeOf(source: ServedSource | undefined): number {
  if (source === sharedList) return sharedAudioEl.volume;
  if (source === studio) return engine.sound?.output.gain.value ?? 1;
  return source ? state.currentVolumeLevel / 100 : state.audioEl.volume;
}

/** To a share of what it was when the fade began. */
export function lowerVolume(timer: SleepTimerState, share: number): void {
  const served = engine.sound ? studio : currentRun() ? sharedList : servedSource();
  const source = served?.setVolume && served;
  // Something else sounds than a moment ago.
  if (source !== faded) restoreVolume(timer);
  faded = source;
  timer.fading = true;
  timer.baseVol ??= volumeOf(source);
  const volume = timer.baseVol * share;
  if (source) source.setVolume?.(volume * 100);
  else state.audioEl.volume = volume;
}

export function restoreVolume(timer: SleepTimerState): void {
  const { baseVol } = timer;
  timer.baseVol = null;
  timer.fading = false;
  if (baseVol === null) return;
  if (faded) faded.setVolume?.(baseVol * 100);
  // The user may have moved the slider meanwhile, from where the fade had taken it.
  else setOwnVolume(baseVol);
  void syncVolumeSlider();
}
