/**
 * Plays what the steered device plays once more in silence, so that lights and visualizers here move with it: for an Echo
 * always, for other devices while lights follow the player.
 */
import { trackAddress } from '../../core/addresses';
import { state } from '../../core/page';
import type { Connect } from '../../facades/account';
import { ensureAudioGraph } from '../../player/sound/audio-chain';
import { holdWhilePlaying } from '../../player/sound/chain-rest';
import { connect, onConnectChange } from './connect-state';
import { remotePosition } from './remote-state';

const PACE = 1000;
/** Seconds by which the copy may be off. */
const TOLERANCE = 0.8;
const TOLERANCE_FOR_LIGHTS = 0.25;

let copy: HTMLAudioElement | undefined;
let isWired = false;
let track = '';
/** Another user's song may have the same name. */
let address = '';
/** For which delay the copy is in its place: a change of it may be smaller than what the copy may be off. */
let lastDelay: number | undefined;
let timer: ReturnType<typeof setInterval> | undefined;

/** By how many seconds lights want to be behind the device, whose sound comes later; undefined without lights. */
function lightDelay(): number | undefined {
  const show = window.KavoronLicht?.cfg;
  const isOn = show?.on || window.KavoronRgb?.cfg.on;
  return isOn && (show?.audioSrc ?? 'kavoron') === 'kavoron' ? (show?.remoteDelay ?? 0) / 1000 : undefined;
}

/** Where the copy should be, in seconds. */
const wantedTime = () => Math.max(0, remotePosition() / 1000 - (lightDelay() ?? 0));

/** Into the analyser alone: neither the equalizer nor the speakers get it. */
function wire(element: HTMLAudioElement): boolean {
  if (isWired) return true;
  ensureAudioGraph();
  const { audioCtx, pcAnalyser } = state;
  if (!audioCtx || !pcAnalyser) return false;
  const source = audioCtx.createMediaElementSource(element);
  const silence = new GainNode(audioCtx, { gain: 0 });
  source.connect(pcAnalyser);
  source.connect(silence).connect(audioCtx.destination);
  holdWhilePlaying(element);
  isWired = true;
  return true;
}

function createCopy(): HTMLAudioElement {
  const element = new Audio();
  element.crossOrigin = 'anonymous';
  element.preload = 'auto';
  element.addEventListener('loadedmetadata', () => {
    element.currentTime = wantedTime();
  });
  return element;
}

function syncShadow(): void {
  const { controlling, remote } = connect;
  const delay = lightDelay();
  const isWanted = remote?.track_name && (controlling?.echo || delay !== undefined);
  if (!isWanted) {
    copy?.pause();
    return;
  }
  copy ??= createCopy();
  if (!wire(copy)) return;
  const target = wantedTime();
  const isOff =
    Math.abs(copy.currentTime - target) > (delay === undefined ? TOLERANCE : TOLERANCE_FOR_LIGHTS);
  const wanted = trackAddress(remote.track_name);
  if (address !== wanted) {
    track = remote.track_name;
    address = wanted;
    copy.src = address;
  } else if (copy.readyState > 0 && (isOff || delay !== lastDelay)) copy.currentTime = target;
  lastDelay = delay;
  if (remote.playing && copy.paused) copy.play().catch(() => {});
  else if (!remote.playing) copy.pause();
}

export const shadowInfo: Connect['shadowInfo'] = () =>
  connect.controlling && connect.remote && copy && !copy.paused && track
    ? { el: copy, track, device: connect.controlling.name }
    : null;

/** There is nothing to keep up with while no device is steered. */
export function startSilentCopy(): void {
  onConnectChange(() => {
    if (connect.controlling) timer ??= setInterval(syncShadow, PACE);
    else if (timer) {
      clearInterval(timer);
      timer = undefined;
      syncShadow();
    }
  });
}
