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
  // A list from a file or a server may hold something else than markup.
  return Array.isArray(value) ? value.map(textOf).join('') : escapeHtml(String(value));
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

type Address = string | null | undefined;

const styleUrl = (address: string) => `url('${address.replace(/["'()\\\s<>]/g, percentEscape)}')`;

/**
 * The address of a picture that generated markup may load; undefined for any but http and https, by which a stranger
 * could have the page look into files:
 *
 *     html`${webAddress(cover) && html`<img src="${cover}" alt="" />`}`
 */
export function webAddress(address: Address): string | undefined {
  return address && /^https?:\/\//i.test(address) ? address : undefined;
}

/**
 * As `webAddress`, for pictures that scripts load: the page may hold them itself, and where it lies on the web, so does
 * whatever its own addresses lead to.
 */
export function pictureSource(address: Address): string | undefined {
  if (!address || /^(?:blob:|data:image\/)/i.test(address)) return address || undefined;
  return URL.canParse(address, location.href) ? webAddress(new URL(address, location.href).href) : undefined;
}

/** Shows a picture as an element's background; without one the element keeps its own placeholder. */
export function setBackground(element: HTMLElement, address: Address): void {
  const picture = pictureSource(address);
  element.style.backgroundImage = picture ? styleUrl(picture) : '';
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

/** Has a script run before whatever follows the one that runs now. Only a script in the page's head can do that. */
export function writeScript(address: string): void {
  document.write(html`<script src="${address}"></script>`.text);
}

/** A text of the program's own in which `<b>` and `</b>` make words bold; anything else in it stays text. */
export function withBold(text: string): Markup {
  return new TrustedMarkup(escapeHtml(text).replace(/&lt;(\/?b)&gt;/g, '<$1>'));
}
