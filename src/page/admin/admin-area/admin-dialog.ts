/** The administrators' own dialog: a question before what can't be undone, a small form, or a result that shows once. */
import { page } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { t } from '../../core/text';
import { copy } from '../../ui/controls/clipboard';
import { handleActions } from '../../ui/markup/actions';
import { create, html, type Markup } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';

interface ModalOptions {
  title: string;
  html?: Markup;
  wide?: boolean;
  /** False leaves the button out; the dialog still closes by Escape and by a click beside it. */
  cancel?: false;
  cancelText?: string;
  /** Without it there is nothing to confirm. */
  okText?: string;
  danger?: boolean;
  /** Connects what the content brings, right after it shows. */
  onOpen?(dialog: HTMLElement): void;
}

type FormValues = Readonly<Record<string, string | boolean>>;

function valuesOf(form: HTMLFormElement): FormValues {
  const fields = [...form.elements].filter(
    (field) => field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement,
  );
  return Object.fromEntries(
    fields
      .filter(({ name }) => name)
      .map((field) => [
        field.name,
        field.type === 'checkbox' ? (field as HTMLInputElement).checked : field.value,
      ]),
  );
}

let dismiss = () => {};
// What it shows is nothing for whoever signs in next.
onSignInChange(() => dismiss());

/** Completes with the values of the named fields, or with null when the dialog was dismissed. */
export function modal({
  title,
  okText,
  danger = false,
  ...options
}: ModalOptions): Promise<FormValues | null> {
  const { html: content, wide = false, cancel, cancelText = 'Abbrechen', onOpen } = options;
  const dialog = create(html`<div class="modal" aria-label="${title}">
    <form class="modal-box adm-modal ${wide && 'wide'}" data-submit="ok" novalidate>
      <h3 class="no-i18n">${title}</h3>
      <div class="stack">${content}</div>
      <div class="modal-actions">
        ${cancel !== false && html`<button type="button" class="btn secondary" data-click="no">${t(cancelText)}</button>`}
        ${okText && html`<button class="btn ${danger && 'danger'}">${t(okText)}</button>`}
      </div>
    </form>
  </div>`);
  const form = dialog.querySelector('form') as HTMLFormElement;

  return new Promise((resolve) => {
    const finish = (values: FormValues | null) => {
      close();
      resolve(values);
    };
    handleActions(dialog, {
      no: () => finish(null),
      ok: ({ event }) => {
        event.preventDefault();
        if (okText) finish(valuesOf(form));
      },
      copy: async ({ element }) => {
        if (await copy(element.dataset['value'] ?? '')) page.showToast(t('Kopiert'));
      },
    });
    // Enter also confirms where no field has the keyboard; on a button it presses that button.
    dialog.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' && okText && event.target === dialog) finish(valuesOf(form));
    });
    const close = openOverlay(dialog, () => finish(null), {
      focus: form.querySelector<HTMLElement>('input:not([type="checkbox"]), textarea'),
    });
    dismiss = () => finish(null);
    onOpen?.(dialog);
  });
}

/** Says what became of an action that the server was asked for. */
export function tellOutcome({ ok, error }: { ok: boolean; error?: string }, done: string): boolean {
  page.showToast(ok ? t(done) : error || t('Fehler'));
  return ok;
}
