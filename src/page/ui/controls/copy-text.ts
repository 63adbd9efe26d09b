/** Copies what a DJ needs elsewhere, such as the address for OBS. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import { copy } from './clipboard';

export async function copyText(text: string, notice = t('Kopiert')): Promise<void> {
  if (text) page.showToast((await copy(text)) ? notice : t('Fehler'));
}
