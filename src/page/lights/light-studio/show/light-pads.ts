/** The effects that are fired by hand: some stay until they are pressed again, others last while they are held. */
import { t } from '../../../core/text';
import { setPressed } from '../../../ui/controls/pressed';
import type { Action } from '../../../ui/markup/actions';
import { html, type Markup } from '../../../ui/markup/markup';
import { rig } from '../../light-show/show-rig';
import { isHold, untilLetGo } from '../held-button';
import { HOLDS, PADS } from '../light-studio-tables';
import { drawPane, root } from '../light-studio-window';
import { allowStrobe } from './show-options';

type Hold = (typeof HOLDS)[number]['id'];

const face = (key: string | number, symbol: string, label: string): Markup =>
  html`<kbd>${key}</kbd><i>${symbol}</i><span>${t(label)}</span>`;

export const padGrid = (isShowOn: boolean): Markup => html`<div class="li-pads">
  ${PADS.map(({ id, symbol, label }, place) => html`<button type="button" class="li-pad" data-click="pad ${id}" ${!isShowOn && html`disabled`}>${face(place + 1, symbol, label)}</button>`)}
  <button type="button" class="li-pad" id="liBlack" data-click="blackout">${face('B', '⬛', 'Blackout')}</button>
  ${HOLDS.map(({ id, key, symbol, label }) => html`<button type="button" class="li-pad" data-pointerdown="hold ${id}" data-keydown="hold ${id}">${face(key.toUpperCase(), symbol, label)}</button>`)}
</div>`;

export function padState(): void {
  const { manual } = rig;
  const states = [
    ...PADS.map(({ id }) => [`pad ${id}`, manual.fx === id] as const),
    ...HOLDS.map(({ id }) => [`hold ${id}`, manual[id]] as const),
    ['blackout', manual.blackout] as const,
  ];
  for (const [action, isOn] of states) {
    const pad = root.querySelector(`.li-pad:is([data-click="${action}"], [data-pointerdown="${action}"])`);
    if (pad) setPressed(pad, isOn);
  }
}

export function togglePad(id: string | undefined): void {
  const { manual } = rig;
  manual.fx = !id || manual.fx === id ? null : id;
  padState();
}

export function toggleBlackout(): void {
  const { manual } = rig;
  manual.blackout = !manual.blackout;
  padState();
}

let hasAskedForStrobe = false;

/** Before lamps strobe for the first time, the user is asked; where that isn't allowed, they shine instead. */
async function askForStrobe(): Promise<void> {
  hasAskedForStrobe = true;
  if (await allowStrobe()) drawPane();
}

export function hold(id: Hold, isHeld: boolean): void {
  if (id === 'strobe' && isHeld && !rig.settings.strobe && !hasAskedForStrobe) return void askForStrobe();
  rig.manual[id] = isHeld;
  padState();
}

export function releaseHolds(): void {
  for (const { id } of HOLDS) if (rig.manual[id]) hold(id, false);
}

export const padActions: Readonly<Record<string, Action>> = {
  pad: ({ argument }) => togglePad(argument),
  blackout: toggleBlackout,
  hold(call) {
    const id = call.argument as Hold;
    if (!isHold(call) || rig.manual[id]) return;
    hold(id, true);
    untilLetGo(call.element, () => hold(id, false));
  },
};
