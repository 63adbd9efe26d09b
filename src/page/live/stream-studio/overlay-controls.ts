/** The controls of the stream studio. Each names the place in the design that it shows and changes. */
import { hexOf } from '../../../shared/overlay-design';
import { t, withDecimalMark } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import { type Path, valueAt } from './overlay-desk';

export const section = (title: string, hint: string, ...parts: (Markup | false)[]): Markup =>
  html`<section class="ss-section"><h3>${title}</h3>${hint && html`<p class="hint">${hint}</p>`}${parts.filter((part) => part !== false)}</section>`;

export const note = (text: string): Markup => html`<p class="hint ss-note">${text}</p>`;

/** A button of several for one value; `data-key` finds it again after the panel was drawn anew. */
export function choice(path: Path, value: string, look: Markup | string, name = '', kind = 'chip'): Markup {
  const isOn = valueAt(path) === value;
  return html`<button type="button" class="${kind}${isOn && ' on'}" aria-pressed="${String(isOn)}" data-click="choose"
    data-key="${path} ${value}" data-path="${path}" data-value="${value}" ${name && html`aria-label="${name}"`}>${look}</button>`;
}

export const chips = (path: Path, names: Readonly<Record<string, string>>): Markup =>
  html`<div class="ss-chips">${Object.entries(names).map(([value, name]) => choice(path, value, name))}</div>`;

const formats = {
  percent: (value: number) => `${Math.round(value * 100)} %`,
  pixels: (value: number) => `${value} px`,
  factor: (value: number) => `×${withDecimalMark(value.toFixed(2))}`,
  seconds: (value: number) => (value === 0 ? t('immer') : `${value} s`),
  plain: String,
};
type Format = keyof typeof formats;

export const formatValue = (format: string, value: number) => formats[format as Format](value);

type Range = readonly [min: number, max: number, step: number];

export function slider(path: Path, name: string, [min, max, step]: Range, format: Format, hint = ''): Markup {
  const value = Number(valueAt(path)) || 0;
  return html`<label class="ss-slider">
    <span>${name}<span class="ss-value no-i18n">${formatValue(format, value)}</span></span>
    <input type="range" class="range" min="${min}" max="${max}" step="${step}" value="${value}"
      data-input="slide" data-path="${path}" data-format="${format}" />
    ${hint && html`<small class="hint">${hint}</small>`}
  </label>`;
}

export const strength = (path: Path, name: string, hint: string): Markup =>
  slider(path, name, [0, 1, 0.05], 'percent', hint);

export const toggle = (path: Path, name: string, hint = ''): Markup =>
  html`<label class="option ss-option">
    <span>${name}${hint && html`<small class="hint">${hint}</small>`}</span>
    <input type="checkbox" role="switch" class="switch" ${valueAt(path) ? html`checked` : ''} data-change="switch" data-path="${path}" />
  </label>`;

export function colorPicker(path: Path, name: string): Markup {
  const color = hexOf(valueAt(path));
  return html`<label class="option ss-option">
    <span>${name}</span><span class="ss-value no-i18n">${color}</span>
    <input type="color" value="${color}" data-input="color" data-path="${path}" />
  </label>`;
}

export const textField = (path: Path, name: string, placeholder: string): Markup =>
  html`<label class="ss-text"><span>${name}</span>
    <input class="field no-i18n" value="${String(valueAt(path) ?? '')}" placeholder="${placeholder}" autocomplete="off"
      data-input="write" data-path="${path}" /></label>`;
