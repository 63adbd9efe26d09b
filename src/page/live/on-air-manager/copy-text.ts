/** Copies what a DJ needs elsewhere, such as the address for OBS. */
import { page } from '../../core/page';
import { t } from '../../core/text';

export async function copyText(text: string, notice = t('Kopiert')): Promise<void> {
  if (!text) return;
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    if (!copyBySelection(text)) return page.showToast(t('Fehler'));
  }
  page.showToast(notice);
}

/** The old way, for pages that the browser doesn't trust with the clipboard. */
function copyBySelection(text: string): boolean {
  const field = document.createElement('textarea');
  field.value = text;
  document.body.append(field);
  field.select();
  const isCopied = document.execCommand('copy');
  field.remove();
  return isCopied;
}
