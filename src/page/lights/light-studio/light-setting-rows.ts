/** Rows with one setting each, as the panes of the light studio have them. */
import { clamp } from '../../../shared/clamp';
import { t } from '../../core/text';
import type { Action } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { save } from '../light-show/show-rig';

const nameOf = (label: string, sub?: string): Markup =>
  html`<span>${t(label)}${sub && html`<small class="hint">${t(sub)}</small>`}</span>`;

/** Its read-out has the slider's id with an "O" behind it. */
export const slider = (
  id: string,
  label: string,
  value: number,
  min: number,
  max: number,
  sub?: string,
  step = 1,
  shown: (value: number) => string = String,
): Markup => html`<label class="li-row">
  ${nameOf(label, sub)}
  <input type="range" class="range" id="${id}" data-input="${id}" min="${min}" max="${max}" step="${step}" value="${value}" />
  <output class="time" id="${id}O">${shown(value)}</output>
</label>`;

export const check = (
  id: string,
  label: string,
  on: boolean,
  sub?: string,
): Markup => html`<label class="li-row">
  ${nameOf(label, sub)}
  <input type="checkbox" class="check" id="${id}" data-change="${id}" ${on && html`checked`} />
</label>`;

/** A choice of `[value, label]`; the labels are shown as they come, so translate what needs it. */
export const choice = <Value extends string | number>(
  id: string,
  label: string,
  choices: readonly (readonly [value: Value, label: string])[],
  chosen: Value,
  sub?: string,
): Markup => html`<label class="li-row">
  ${nameOf(label, sub)}
  <select class="field" id="${id}" data-change="${id}">${choices.map(
    ([value, name]) => html`<option value="${value}" ${value === chosen && html`selected`}>${name}</option>`,
  )}</select>
</label>`;

/** What the control of a row does with its value, before the settings are saved; the index is the action's. */
export const slides =
  (set: (value: number, index: number) => void, shown: (value: number) => string = String): Action =>
  ({ element, index }) => {
    const { id, valueAsNumber } = element as HTMLInputElement;
    const output = element.parentElement?.querySelector(`#${id}O`);
    if (output) output.textContent = shown(valueAsNumber);
    set(valueAsNumber, index);
    save();
  };

export const ticks =
  (set: (isOn: boolean, index: number) => void): Action =>
  ({ element, index }) => {
    set((element as HTMLInputElement).checked, index);
    save();
  };

export const picks =
  (set: (value: string, index: number) => void): Action =>
  ({ element, index }) => {
    set((element as HTMLSelectElement).value, index);
    save();
  };

/** For a number field, which then shows what was taken: a number within its limits, `usual` or the lowest for none. */
export const measures =
  (
    set: (value: number, index: number) => void,
    usual?: number,
    round = (value: number): number => value,
  ): Action =>
  ({ element, index }) => {
    const field = element as HTMLInputElement;
    const least = Number(field.min);
    const value = clamp(round(field.valueAsNumber) || (usual ?? least), least, Number(field.max));
    field.value = String(value);
    set(value, index);
    save();
  };

/** The same for whole numbers. */
export const counts = (set: (value: number, index: number) => void): Action =>
  measures(set, undefined, Math.trunc);
