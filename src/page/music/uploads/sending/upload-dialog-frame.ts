/**
 * The one dialog in which songs and albums are sent, shown and changed. It goes from step to step; while something is
 * being sent, it only closes when the user says so.
 */
import './upload-dialog-frame.css';
import { page } from '../../../core/page';
import { onSignInChange } from '../../../core/session';
import { t } from '../../../core/text';
import { type Action, handleActions } from '../../../ui/markup/actions';
import { closeIcon } from '../../../ui/markup/icons';
import { create, html, type Markup, render } from '../../../ui/markup/markup';
import { openOverlay } from '../../../ui/overlays/overlays';

interface Step {
  title: string;
  content: Markup;
  actions?: Readonly<Record<string, Action>>;
  isWide?: boolean;
  /** Gets the keyboard. */
  focus?: string;
}

export interface UploadDialog {
  /** Replaces the step before, and answers the element that holds the new one. */
  show(step: Step): HTMLElement;
  /** Ends with the dialog, and with it whatever the dialog has begun. */
  readonly open: AbortSignal;
  /** While it is there, something is being sent: closing asks first, and tells it when the user has agreed. */
  whenCancelled: (() => void) | undefined;
  /** Says whether the dialog has closed. */
  close(): Promise<boolean>;
}

let current: { dialog: UploadDialog; end(): void } | undefined;

/** Takes the place of the dialog before; without one when the user wants to go on sending there. */
export async function openDialog(): Promise<UploadDialog | undefined> {
  if (current && !(await current.dialog.close())) return undefined;

  const element = create(
    html`<div class="modal" id="ucDlg" aria-labelledby="ucDlgTitle"><div class="modal-box">
      <header><h3 id="ucDlgTitle"></h3>
        <button type="button" class="icon-btn small" data-click="close" title="${t('Schließen')}">${closeIcon}</button></header>
    </div></div>`,
  );
  const box = element.querySelector('.modal-box') ?? element;
  const ended = new AbortController();
  let step: HTMLElement | undefined;
  let isAsking = false;

  async function mayClose(): Promise<boolean> {
    // By the time of the answer all may have been sent, which the user has to hear of as well.
    const { whenCancelled } = dialog;
    if (!whenCancelled) return true;
    if (isAsking) return false;
    isAsking = true;
    const agreed = await page.showConfirm(t('Upload abbrechen?'));
    isAsking = false;
    if (agreed && !ended.signal.aborted) whenCancelled();
    return agreed === true;
  }
  function end(): void {
    if (ended.signal.aborted) return;
    current = undefined;
    leave();
    ended.abort();
  }

  const dialog: UploadDialog = {
    open: ended.signal,
    whenCancelled: undefined,
    show({ title, content, actions = {}, isWide = false, focus }) {
      const next = create(html`<div class="ud-step"></div>`);
      render(next, content);
      handleActions(next, actions);
      render(element.querySelector('h3') ?? element, html`${title}`);
      box.classList.toggle('wide', isWide);
      if (step) step.replaceWith(next);
      else box.append(next);
      step = next;
      const target = focus && next.querySelector<HTMLElement>(focus);
      (target || element).focus({ preventScroll: true });
      return next;
    },
    async close() {
      if (!(await mayClose())) return false;
      end();
      return true;
    },
  };

  const close = () => void dialog.close();
  handleActions(element, { close });
  // A stray click beside the box must not even ask whether to cancel.
  element.addEventListener('pointerdown', ({ target }) => {
    if (target === element && !dialog.whenCancelled) close();
  });
  // A file that isn't taken would open in the page's place.
  element.addEventListener('dragover', (event) => event.preventDefault());
  const leave = openOverlay(element, close, { fillsWindow: true });
  current = { dialog, end };
  return dialog;
}

export function startUploadDialog(): void {
  onSignInChange(() => current?.end());
}
