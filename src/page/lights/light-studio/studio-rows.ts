/** Rows with one setting each, as the panes of the light studio have them. */
import { t } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';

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
): Markup => html`<label class="li-row">
  ${nameOf(label, sub)}
  <input type="range" class="range" id="${id}" data-input="${id}" min="${min}" max="${max}" value="${value}" />
  <output class="time" id="${id}O">${value}</output>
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
