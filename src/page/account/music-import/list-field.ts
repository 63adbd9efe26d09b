/**
 * The field for pasted lists. Of a long list it shows the beginning, since to lay out 50,000 lines takes a browser
 * seconds; the rest is kept, and follows what stands in the field.
 */
import { perUser } from '../../core/session';
import { tf } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { countLines } from './song-links';

/** In characters: some hundred lines. */
const MOST_SHOWN = 5000;
/** With more lines than these the field gets higher. */
const FEW_LINES = 3;

const hidden = perUser(() => ({ rest: '' }));

export const listField = () => byId('imList', HTMLTextAreaElement);
export const listText = () => listField().value + hidden().rest;

export function showLines(): void {
  const lines = countLines(listText());
  byId('imLines').textContent = lines > 0 ? tf(lines === 1 ? '{0} Zeile' : '{0} Zeilen', lines) : '';
  listField().classList.toggle('long', lines > FEW_LINES);
}

export function setList(text: string): void {
  const end = text.indexOf('\n', MOST_SHOWN);
  const shown = end < 0 ? text.length : end;
  listField().value = text.slice(0, shown);
  hidden().rest = text.slice(shown);
  showLines();
}

/** Whoever replaces or deletes all that shows means the whole list. */
export function forgetRestIfReplaced(): void {
  const { value, selectionStart, selectionEnd } = listField();
  if (selectionStart === 0 && selectionEnd === value.length) hidden().rest = '';
}

/** Puts a long text into the list in the browser's place, and says whether it was one. */
export function pasteLongText(event: ClipboardEvent): boolean {
  const text = event.clipboardData?.getData('text/plain') ?? '';
  if (text.length <= MOST_SHOWN) return false;
  event.preventDefault();
  forgetRestIfReplaced();
  const { value, selectionStart, selectionEnd } = listField();
  setList(value.slice(0, selectionStart) + text + value.slice(selectionEnd) + hidden().rest);
  return true;
}
