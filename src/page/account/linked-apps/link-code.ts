/** The code that an app shows: eight letters or digits, in two groups of four. */
const LENGTH = 8;
const GROUP = 4;

const lettersOf = (text: string) => text.toUpperCase().replace(/[^A-Z0-9]/g, '');

export function groupedCode(text: string): string {
  const letters = lettersOf(text).slice(0, LENGTH);
  return letters.length > GROUP ? `${letters.slice(0, GROUP)}-${letters.slice(GROUP)}` : letters;
}

export const isWhole = (text: string) => lettersOf(text).length === LENGTH;

/** Groups what is typed or pasted, and leaves the caret where it is, so that a letter in the middle can be mended. */
export function groupField(field: HTMLInputElement): void {
  const code = groupedCode(field.value);
  if (code === field.value) return;
  const before = lettersOf(field.value.slice(0, field.selectionStart ?? undefined)).length;
  field.value = code;
  const caret = before > GROUP ? before + 1 : before;
  field.setSelectionRange(caret, caret);
}
