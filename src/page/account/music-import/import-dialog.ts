/** Shows the import's card above whatever the user is doing, and puts it back onto its page. */
import { page, state } from '../../core/page';
import { t } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { closeIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';
import { readFile, takeText } from './import-inputs';
import { refreshSpotify } from './spotify';

let open: { leave: () => void; dialog: HTMLElement } | undefined;
/** Keeps the card's place on the page. */
const home = document.createComment('');

export const isInDialog = (place: Node) => open?.dialog.contains(place) ?? false;

export function closeDialog(): void {
  if (!open) return;
  const { leave, dialog } = open;
  open = undefined;
  home.replaceWith(byId('importCard'));
  // Without the card only the veil fades out.
  dialog.replaceChildren();
  leave();
}

function showDialog(): void {
  const card = byId('importCard');
  const dialog = create(
    html`<div class="modal" id="imDlg" aria-label="${t('Musik übernehmen')}"><div class="modal-box">
      <button type="button" class="icon-btn small" title="Schließen">${closeIcon}</button>
    </div></div>`,
  );
  dialog.querySelector('button')?.addEventListener('click', closeDialog);
  card.replaceWith(home);
  dialog.firstElementChild?.append(card);
  open = {
    dialog,
    leave: openOverlay(dialog, closeDialog, { focus: card.querySelector<HTMLElement>('#imLink') }),
  };
  refreshSpotify();
}

export function openDialog({ text, file }: { text?: string; file?: File } = {}): void {
  if (!state.currentAuthUser) {
    page.showToast(t('Melde dich zuerst an'));
    return;
  }
  if (!open) showDialog();
  if (text) takeText(text);
  else if (file) void readFile(file);
}
