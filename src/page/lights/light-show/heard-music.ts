/** What the lights hear: the player, the silent copy of what another device plays, or another sound altogether. */
import type { TrackName } from '../../../shared/records';
import { shadowInfo } from '../../account/connect/silent-copy';
import { state } from '../../core/page';
import { analysisOf } from '../../dj/analysis/analysis';
import { readBeat } from '../../dj/beat/beat';
import { isRunning, servedSource } from '../../player/playback/sources';
import { levelsOfSound } from '../light-core/hearing/sound-levels';
import { type Heard, isTrack, OUTSIDE, type SoundLevels } from '../light-core/hearing-state';
import { loadArtPalette } from './cover-palette';
import { ext } from './outside-sound';
import { rig } from './show-rig';
import { askForMap } from './wanted-maps';

let spectrum = new Uint8Array(0);
let waveform = new Uint8Array(0);

function measure(analyser: AnalyserNode): SoundLevels {
  const { frequencyBinCount, fftSize, context } = analyser;
  if (spectrum.length !== frequencyBinCount) spectrum = new Uint8Array(frequencyBinCount);
  if (waveform.length !== fftSize) waveform = new Uint8Array(fftSize);
  analyser.getByteFrequencyData(spectrum);
  analyser.getByteTimeDomainData(waveform);
  return levelsOfSound(spectrum, waveform, context.sampleRate);
}

function hearOutside(analyser: AnalyserNode): Heard {
  const levels = measure(analyser);
  ext.level = levels.loud;
  const unknown = { remote: '', position: 0, beatId: null, analysis: null };
  return { ...unknown, track: OUTSIDE, playing: true, levels, onTrack: takeUp };
}

function takeUp(track: TrackName): void {
  if (rig.settings.artColors) void loadArtPalette(track);
}

interface Music {
  el: Pick<HTMLAudioElement, 'paused' | 'ended' | 'currentTime'>;
  track: TrackName;
  device?: string;
}

/** What plays: the silent copy of another device's music, a radio station, a jam, or the user's own song. */
function currentMusic(): Music {
  const copy = shadowInfo();
  if (copy) return copy;
  const { audioEl, radioAudioEl, currentTrackName } = state;
  // Nobody knows the songs of a station, and those of a jam lie in others' libraries.
  if (radioAudioEl && !radioAudioEl.paused) return { el: radioAudioEl, track: '' };
  const jam = isRunning('jam') && servedSource()?.now?.();
  if (jam) {
    return { el: { paused: !jam.playing, ended: false, currentTime: jam.position_ms / 1000 }, track: '' };
  }
  return { el: audioEl, track: currentTrackName ?? '' };
}

export function hear(): Heard {
  if (rig.settings.audioSrc !== 'kavoron' && ext.analyser) return hearOutside(ext.analyser);
  const { el, track, device = '' } = currentMusic();
  const { paused, ended, currentTime } = el;
  const playing = !paused && !ended && currentTime > 0;
  const beat = readBeat();
  if (isTrack(track) && rig.settings.songMap !== false) askForMap(track);
  return {
    track,
    remote: device,
    playing,
    position: currentTime,
    levels: playing && state.pcAnalyser ? measure(state.pcAnalyser) : null,
    beatId: beat.ok ? beat.beatId : null,
    analysis: analysisOf(track),
    onTrack: takeUp,
  };
}
