/** Copies a text, and tells the user whether that worked. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import { copy } from './clipboard';

export async function copyText(text: string, notice = t('Kopiert')): Promise<void> {
  if (text) page.showToast((await copy(text)) ? notice : t('Fehler'));
}
