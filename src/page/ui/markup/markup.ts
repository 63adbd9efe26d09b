/** Markup that scripts generate: every value is escaped unless it is markup of this kind itself. */
import { escapeHtml } from '../../core/text';

class TrustedMarkup {
  constructor(readonly text: string) {}

  toString(): string {
    return this.text;
  }
}
/** Only the functions of this file make it, so it never holds an unescaped value. */
export type Markup = TrustedMarkup;

type Value = string | number | Markup | readonly Markup[] | null | undefined | false;

function textOf(value: Value): string {
  if (value instanceof TrustedMarkup) return value.text;
  if (value === null || value === undefined || value === false) return '';
  return typeof value === 'object' ? value.join('') : escapeHtml(String(value));
}

/** html`<b>${name}</b>`; lists of markup are joined; null, undefined and false leave nothing. */
export function html(strings: TemplateStringsArray, ...values: Value[]): Markup {
  return new TrustedMarkup(String.raw({ raw: strings }, ...values.map(textOf)));
}

/** An icon from its drawing on a 24 × 24 grid, in the colour of the text around it. */
export function icon(drawing: string): Markup {
  return new TrustedMarkup(`<svg class="icon" viewBox="0 0 24 24" aria-hidden="true">${drawing}</svg>`);
}

function percentEscape(character: string): string {
  return `%${character.charCodeAt(0).toString(16).padStart(2, '0')}`;
}

function backgroundOf(address: string | null | undefined): string {
  if (!/^https?:\/\//i.test(address ?? '')) return 'none';
  return `url('${(address ?? '').replace(/["'()\\\s<>]/g, percentEscape)}')`;
}

/** A cover's address as a background in generated markup: html`<i style="background-image:${cssUrl(art)}">`. */
export function cssUrl(address: string | null | undefined): Markup {
  return new TrustedMarkup(backgroundOf(address).replaceAll('&', '&amp;'));
}

/** Shows a cover as an element's background; without one the element keeps its own placeholder. */
export function setBackground(element: HTMLElement, address: string | null | undefined): void {
  const background = backgroundOf(address);
  element.style.backgroundImage = background === 'none' ? '' : background;
}

/** Makes the element that the markup describes. */
export function create(markup: Markup): HTMLElement {
  const template = document.createElement('template');
  template.innerHTML = markup.text;
  return template.content.firstElementChild as HTMLElement;
}

/** Replaces what an element holds. */
export function render(element: Element, markup: Markup): void {
  element.innerHTML = markup.text;
}

/** Adds to what an element holds, and leaves that untouched. */
export function append(element: Element, markup: Markup): void {
  element.insertAdjacentHTML('beforeend', markup.text);
}

/** As `append`, in front of what is there. */
export function prepend(element: Element, markup: Markup): void {
  element.insertAdjacentHTML('afterbegin', markup.text);
}
