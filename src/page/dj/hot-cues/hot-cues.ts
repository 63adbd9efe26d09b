/** A DJ's tools for the song that plays and the queue: cues to jump to, a loop, and a set that rises to a peak. */
import { currentSong } from '../../player/playback/what-plays';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { resizeLoop, runningLoop, startLoop, stopLoop } from './beat-loop';
import { cuedTrack, cuesOf, deleteCue, playFromCue, setCue } from './cue-list';
import { startCueMarks } from './cue-marks';
import { energyOf, orderByPartyCurve } from './party-curve';

const BARS = 4;
const CUE_KEY = /^Digit([1-4])$/;

function jump(cue: number): boolean {
  const found = playFromCue(cue);
  if (found) stopLoop();
  return found;
}

/** What a key does, by its place on the keyboard. */
function actionOf({ code, shiftKey }: KeyboardEvent): (() => void) | undefined {
  const digit = CUE_KEY.exec(code)?.[1];
  if (digit) {
    const cue = Number(digit) - 1;
    return () => (shiftKey ? setCue(cue, currentSong().position) : jump(cue));
  }
  const loop = runningLoop();
  if (code === 'KeyL' && !shiftKey) return loop ? stopLoop : () => startLoop(BARS);
  if (code === 'BracketLeft' && loop) return () => resizeLoop(0.5);
  if (code === 'BracketRight' && loop) return () => resizeLoop(2);
  return undefined;
}

const isForText = (target: EventTarget | null) =>
  target instanceof Element && target.closest('input, textarea, select, [contenteditable]') !== null;

function onKey(event: KeyboardEvent): void {
  if (event.ctrlKey || event.altKey || event.metaKey || isForText(event.target)) return;
  // The light studio has these keys for itself.
  if (cuedTrack() === null || document.querySelector('#liOv.on')) return;
  const action = actionOf(event);
  if (!action) return;
  event.preventDefault();
  if (!event.repeat) action();
}

function addPartyButton(): void {
  const button = create(
    html`<button type="button" class="btn quiet small push" id="partyCurveBtn"
      title="Warteschlange nach Energie ordnen: ruhig anfangen, steigern, Höhepunkt, dann etwas runter">⚡ Party-Kurve</button>`,
  );
  button.addEventListener('click', () => void orderByPartyCurve());
  byId('queuePanel').querySelector('.panel-head > [data-click="close"]')?.before(button);
}

export function startHotCues(): void {
  // What lies above the page keeps its keys from here.
  document.addEventListener('keydown', onKey);
  startCueMarks(jump);
  addPartyButton();
  window.KavoronHotCues = {
    cues: cuesOf,
    setCue,
    delCue: deleteCue,
    jump,
    startLoop,
    stopLoop,
    get loop() {
      return runningLoop();
    },
    partyCurve: orderByPartyCurve,
    energyOf,
  };
}
