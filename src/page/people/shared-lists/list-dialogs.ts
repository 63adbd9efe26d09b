/** The small dialogs of shared lists, and the one that asks for a list's name. */
import { t } from '../../core/text';
import { type Action, handleActions } from '../../ui/markup/actions';
import { create, html, type Markup } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';

export interface ListDialog {
  readonly box: HTMLElement;
  close(): void;
}

let closeOpen = () => {};

/** Another user may not even know the list. */
export const closeListDialog = (): void => closeOpen();

/** The action "close" closes it, as do Escape and a click beside it. */
export function openListDialog(
  title: string,
  content: Markup,
  actions: Readonly<Record<string, Action>>,
  onClose = () => {},
): ListDialog {
  const box = create(
    html`<div class="modal gp-dialog" aria-label="${title}"><div class="modal-box"><h3 class="no-i18n">${title}</h3>${content}</div></div>`,
  );
  handleActions(box, { close, ...actions });
  const leave = openOverlay(box, close, { focus: box.querySelector('input') });

  function close(): void {
    leave();
    onClose();
  }
  closeOpen = close;
  return { box, close };
}

const LONGEST_NAME = 60;

/** Answers without the blanks around it, and an empty text when the user has thought better of it. */
export function askName(title: string, current = ''): Promise<string> {
  return new Promise((resolve) => {
    let answer = '';
    const { box, close } = openListDialog(
      title,
      html`<form data-submit="answer">
        <input class="field no-i18n" maxlength="${LONGEST_NAME}" autocomplete="off" value="${current}" aria-label="${title}" placeholder="${t('Name, z. B. „Roadtrip“ oder „Freitagabend“')}" />
        <div class="modal-actions">
          <button type="button" class="btn secondary" data-click="close">${t('Abbrechen')}</button>
          <button type="submit" class="btn">${t('OK')}</button>
        </div>
      </form>`,
      {
        answer({ event }) {
          event.preventDefault();
          answer = field?.value.trim() ?? '';
          close();
        },
      },
      () => resolve(answer),
    );
    const field = box.querySelector('input');
    field?.select();
  });
}
