/** Plays the light by the keyboard: while the studio is open, its keys come before the player's own. */
import { isPageBlocked } from '../../ui/overlays/layers';
import { rig } from '../light-show/show-rig';
import { HOLDS, PADS } from './light-studio-tables';
import { root } from './light-studio-window';
import { hold, releaseHolds, toggleBlackout, togglePad } from './show/light-pads';
import { nextProgram } from './show/program-chips';

const WRITES = 'input:not([type="checkbox"], [type="range"]), select, textarea';

const holdOf = ({ key }: KeyboardEvent) => HOLDS.find((each) => each.key === key.toLowerCase());

/** What a key does, if it is one of the studio's; keeping it pressed repeats nothing. */
function actionOf(event: KeyboardEvent): (() => void) | undefined {
  const held = holdOf(event);
  if (held) return () => hold(held.id, true);
  if (event.repeat) return undefined;
  const pad = PADS[Number(event.key) - 1];
  if (pad) return rig.settings.show ? () => togglePad(pad.id) : undefined;
  return { b: toggleBlackout, p: nextProgram }[event.key.toLowerCase()];
}

function press(event: KeyboardEvent): void {
  const { target, altKey, ctrlKey, metaKey } = event;
  if (!root.classList.contains('on') || isPageBlocked() || altKey || ctrlKey || metaKey) return;
  if (target instanceof Element && root.contains(target) && target.matches(WRITES)) return;
  const act = actionOf(event);
  if (!act) return;
  act();
  event.preventDefault();
  event.stopImmediatePropagation();
}

function release(event: KeyboardEvent): void {
  const held = holdOf(event);
  if (held && rig.manual[held.id]) hold(held.id, false);
}

export function connectKeys(): void {
  window.addEventListener('keydown', press, true);
  // The key may be let go after the studio has closed, or in another window.
  window.addEventListener('keyup', release, true);
  window.addEventListener('blur', releaseHolds);
}
