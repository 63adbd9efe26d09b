/**
 * The parts of which the design studio's tabs are made. Their markup names a field and never holds its value, so that
 * what changes moves on the spot: `showValues` tells them what is in force.
 */
import { setPressed } from '../../ui/controls/pressed';
import { html, type Markup } from '../../ui/markup/markup';

/** A part of a tab under its heading. */
export const part = (title: string, content: Markup): Markup =>
  html`<section class="ds-sec">${title && html`<h3 class="sp-sub">${title}</h3>`}${content}</section>`;

/** The same with its controls in one card. */
export const section = (title: string, ...rows: readonly (Markup | false)[]): Markup =>
  part(title, html`<div class="ds-card">${rows.filter((row) => row !== false)}</div>`);

export const note = (text: string): Markup => html`<p class="ds-note muted small">${text}</p>`;

/** Something to choose from; each button's "data-v" is its value. */
export const choice = (field: string, buttons: Markup, extraClass = ''): Markup =>
  html`<div class="${extraClass}" data-choice="${field}" data-click="choose ${field}">${buttons}</div>`;

export const chips = (
  field: string,
  rows: readonly (readonly [value: string, name: string])[],
  extraClass = 'line wrap',
): Markup =>
  choice(
    field,
    html`${rows.map(([value, name]) => html`<button type="button" class="chip" data-v="${value}">${name}</button>`)}`,
    extraClass,
  );

const caption = (title: string, subtitle?: string) =>
  html`<span class="ds-caption"><b>${title}</b>${subtitle && html`<small>${subtitle}</small>`}</span>`;

export const switchRow = (field: string, title: string, subtitle?: string): Markup =>
  html`<label class="ds-row">${caption(title, subtitle)}<input type="checkbox" role="switch" class="switch" data-field="${field}" data-change="switch ${field}" /></label>`;

export interface SliderField {
  title: string;
  min: number;
  max: number;
  step: number;
  show(value: number): string;
}

export const sliderRow = (field: string, { title, min, max, step }: SliderField): Markup =>
  html`<label class="ds-row ds-slider">${caption(title)}<span class="ds-value" id="dsv_${field}"></span>
    <input type="range" class="range" min="${min}" max="${max}" step="${step}" data-field="${field}" data-input="slide ${field}" data-change="settle" /></label>`;

/** A colour to pick or to type, with some that go well; the ids are those of the picker and of the field. */
export const colorRows = (
  field: string,
  [pickerId, hexId]: readonly [string, string],
  title: string,
  subtitle: string,
  swatches: readonly (readonly [color: string, name: string])[],
): Markup =>
  html`<div class="ds-row">
      <input type="color" class="ds-color" id="${pickerId}" aria-label="${title}" data-field="${field}" data-input="drag ${field}" data-change="settle" />
      ${caption(title, subtitle)}
      <input class="field ds-hex no-i18n" id="${hexId}" maxlength="7" spellcheck="false" autocomplete="off" aria-label="Hex" data-field="${field}" data-change="type ${field}" />
    </div>
    ${choice(
      field,
      html`${swatches.map(([color, name]) => html`<button type="button" class="ds-swatch" data-v="${color}" title="${name}" style="background:${color}"></button>`)}`,
      'ds-swatches',
    )}`;

/** Shows in every control of a region what is in force; `read` gives the value of a field. */
export function showValues(region: HTMLElement, read: (field: string) => unknown): void {
  for (const input of region.querySelectorAll<HTMLInputElement>('[data-field]')) {
    const value = read(input.dataset['field'] ?? '');
    if (input.type === 'checkbox') input.checked = Boolean(value);
    else if (input.value !== String(value)) input.value = String(value);
  }
  for (const box of region.querySelectorAll<HTMLElement>('[data-choice]')) {
    const value = read(box.dataset['choice'] ?? '');
    for (const button of box.querySelectorAll<HTMLElement>('[data-v]')) {
      setPressed(button, button.dataset['v'] === value);
    }
  }
}
