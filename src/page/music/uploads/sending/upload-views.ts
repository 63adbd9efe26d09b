/** What the upload dialog shows once a form has been sent: how far it is, and what became of it. */
import { page } from '../../../core/page';
import { t } from '../../../core/text';
import { html, type Markup } from '../../../ui/markup/markup';
import { redrawText } from '../../../ui/markup/redraw';
import { tellUploadsChange } from '../upload-changes';
import { uploadCover } from '../upload-display';
import { showPicture } from './cover-tile';
import type { UploadDialog } from './upload-dialog-frame';

/** The name and the picture of what is being sent. */
interface Sent {
  name: string;
  artist: string;
  cover?: File | undefined;
}

interface Progress {
  /** `share` goes from 0 to 1; without one nobody knows how long it takes. */
  tell(text: string, share?: number): void;
  /** What hasn't worked so far. */
  complain(text: string): void;
}

export function showProgress(dialog: UploadDialog, title: string, { name, artist, cover }: Sent): Progress {
  const view = dialog.show({
    title,
    content: html`<div class="ud-state">${uploadCover(name)}
      <h3 class="no-i18n">${name}</h3><p class="hint no-i18n">${artist}</p>
      <div class="progress" role="progressbar" aria-label="${t('Fortschritt')}"></div><p class="ud-status"></p>
      <p class="hint error"></p></div>`,
  });
  const part = (selector: string) => view.querySelector<HTMLElement>(selector) ?? view;
  if (cover) showPicture(part('.cover'), cover, dialog.open);
  const [bar, status, problems] = [part('.progress'), part('.ud-status'), part('.error')];
  return {
    tell(text, share) {
      redrawText(status, text);
      bar.classList.toggle('busy', share === undefined);
      bar.style.setProperty('--at', String(share ?? 0));
      bar.ariaValueNow = share === undefined ? null : String(Math.round(share * 100));
    },
    complain: (text) => redrawText(problems, text),
  };
}

export const TAKES_LONG =
  'Die Umwandlung dauert ungewöhnlich lange – schau gleich unter Einstellungen › Eigene Songs nach.';

const buttons = (markup: Markup) => html`<div class="modal-actions">${markup}</div>`;

export const closeButton = (): Markup =>
  html`<button type="button" class="btn secondary" data-click="close">${t('Schließen')}</button>`;

export const failureView = (reason: string, actions: Markup): Markup =>
  html`<div class="ud-state"><span class="ud-face" aria-hidden="true">😕</span><h3>${t('Das hat nicht geklappt')}</h3>
    <p class="hint">${reason}</p>${buttons(actions)}</div>`;

interface Success {
  cover: Markup;
  title: string;
  /** What is online now. */
  facts: string;
  text: string;
  problems?: string;
}

export const successView = ({ cover, title, facts, text, problems }: Success, actions: Markup): Markup =>
  html`<div class="ud-state">${cover}<h3>🎉 ${t(title)}</h3><p class="no-i18n">${facts}</p><p class="hint">${t(text)}</p>
    ${problems && html`<p class="hint error">${t('Nicht geklappt:')} ${problems}</p>`}${buttons(actions)}</div>`;

/** The user has cancelled, but what the server has by then comes online all the same. */
export function tellWhatStays(): void {
  page.showToast(
    t('Was schon hochgeladen ist, erscheint trotzdem – löschen kannst du es unter „Eigene Songs“'),
  );
  tellUploadsChange();
}
