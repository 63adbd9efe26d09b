/** The page's own dialogs: a message, a question, a line of text, a choice. A second one waits for the first. */
import './dialogs.css';
import { page, provide } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { cutShort } from '../../core/text';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { handleActions } from '../markup/actions';
import { byId } from '../markup/elements';
import { html, render } from '../markup/markup';
import { openLayer } from './layers';
import { restPolls, wakePolls } from './resting-polls';

declare module '../../core/page' {
  /** Each completes with the user's answer; null and false mean that they cancelled. */
  interface PageOperations {
    showAlert(message: string, title?: string): Promise<true | null>;
    showConfirm(message: string, title?: string): Promise<boolean | null>;
    /** Answers without the blanks around the text, and null when nothing is left. */
    showPromptText(message: string, defaultValue?: string | null, title?: string): Promise<string | null>;
    showChoice<Choice extends string>(
      message: string,
      choices: readonly Choice[],
      title?: string,
    ): Promise<Choice | null>;
  }
}

interface Question {
  message: string;
  title: string | undefined;
  /** What "Abbrechen" answers; without it there is no such button. */
  cancel?: false | null;
  /** Asks for a text, and begins with this one. */
  text?: string;
  /** Asks for one of these, in place of "OK". */
  choices?: readonly string[];
}

const LONGEST_MESSAGE = 2000;

/** A moment between two dialogs, so that a double click doesn't answer the second one too. */
const PAUSE = 200;

/** Each dialog opens in its turn; the first one is open, or has just closed. */
const turns: { open(): void; drop(): void }[] = [];
let question: Question | undefined;
/** Completes the open dialog. */
let complete: ((result: unknown) => void) | undefined;
let leaveLayer = () => {};

function ask<Answer>(asked: Question): Promise<Answer | null> {
  // The small windows show no dialogs, and nobody could answer.
  if (!IS_MAIN_WINDOW) return Promise.resolve(null);
  return new Promise((resolve) => {
    turns.push({
      open() {
        // The dialog's own buttons give what its kind promises, and whoever else closes it gives null.
        complete = (result) => resolve(result as Answer | null);
        open(asked);
      },
      drop: () => resolve(null),
    });
    if (turns.length === 1) turns[0]?.open();
  });
}

function open(asked: Question): void {
  question = asked;
  const { message, title, cancel, text, choices = [] } = asked;
  restPolls();

  byId('modalTitle').textContent = title || 'Kavoron';
  byId('modalMessage').textContent = cutShort(message, LONGEST_MESSAGE);
  const input = byId('modalInput', HTMLInputElement);
  input.hidden = text === undefined;
  input.value = text ?? '';
  const list = byId('modalChoices');
  list.hidden = !asked.choices;
  render(
    list,
    html`${choices.map((choice, index) => html`<button type="button" class="menu-item" data-click="choose ${index}">${choice}</button>`)}`,
  );
  byId('modalCancelBtn').hidden = cancel === undefined;
  byId('modalOkBtn').hidden = !list.hidden;

  const overlay = byId('modalOverlay');
  overlay.classList.add('show');
  // Only an answer closes a dialog: Escape ends here without effect.
  leaveLayer = openLayer(null, { level: 'dialog', element: overlay, focus: input.hidden ? null : input });
  input.select();
}

/** Answers the open dialog; says whether there was one. */
export function closeModal(result: unknown): boolean {
  const resolve = complete;
  if (!resolve) return false;
  complete = undefined;
  byId('modalOverlay').classList.remove('show');
  leaveLayer();
  wakePolls();
  setTimeout(() => {
    turns.shift();
    turns[0]?.open();
  }, PAUSE);
  resolve(result);
  return true;
}

/** Nobody else can answer what a user was asked, nor sign in before. */
function dropAll(): void {
  for (const { drop } of turns.splice(1)) drop();
  closeModal(null);
}

provide(page, {
  showAlert: (message, title) => ask({ message, title }),
  showConfirm: (message, title) => ask({ message, title, cancel: false }),
  showPromptText: (message, text, title) => ask({ message, title, cancel: null, text: text ?? '' }),
  showChoice: (message, choices, title) => ask({ message, title, cancel: null, choices }),
});

export function startDialogs(): void {
  onSignInChange((user) => !user && dropAll());
  const overlay = byId('modalOverlay');
  overlay.setAttribute('role', 'dialog');
  overlay.setAttribute('aria-modal', 'true');
  overlay.setAttribute('aria-labelledby', 'modalTitle');
  overlay.setAttribute('aria-describedby', 'modalMessage');
  render(
    overlay,
    html`<div class="modal-box">
      <h3 id="modalTitle"></h3>
      <p class="selectable" id="modalMessage"></p>
      <input class="field" id="modalInput" autocomplete="off" aria-labelledby="modalMessage" hidden />
      <div id="modalChoices" class="no-i18n" hidden></div>
      <div class="modal-actions">
        <button type="button" class="btn secondary" id="modalCancelBtn" data-click="cancel">Abbrechen</button>
        <button type="button" class="btn" id="modalOkBtn" data-click="confirm">OK</button>
      </div>
    </div>`,
  );
  handleActions(overlay, {
    cancel: () => closeModal(question?.cancel),
    confirm: () =>
      closeModal(question?.text === undefined || byId('modalInput', HTMLInputElement).value.trim() || null),
    choose: ({ index }) => closeModal(question?.choices?.[index]),
  });
}
