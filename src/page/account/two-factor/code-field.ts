/** A field for a code of six digits: typed, pasted with blanks, or filled in by the system. */
import { html, type Markup } from '../../ui/markup/markup';

const LENGTH = 6;

// No "maxlength": it would cut a pasted "123 456" before the blank is out.
export const codeField = (id: string): Markup =>
  html`<input class="field tf-code" id="${id}" name="code" inputmode="numeric" autocomplete="one-time-code" placeholder="••••••" aria-label="Code" data-input="code" />`;

/** Leaves only the digits in the field, and says whether the code is whole. */
export function keepDigits(field: HTMLInputElement): boolean {
  const digits = field.value.replace(/\D/g, '').slice(0, LENGTH);
  if (digits !== field.value) field.value = digits;
  return digits.length === LENGTH;
}

export function emptyCode(field: HTMLInputElement): void {
  field.value = '';
  field.focus();
}
