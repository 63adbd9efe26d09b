/** The bar that a message shows beside it: one for all of them, since there may be thousands. */
import { t } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { copyIcon, trashIcon } from '../../ui/markup/icons';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { isNarrow } from './chat-width';

const REACTIONS = ['❤️', '🔥', '😂', '👍', '😮', '😢'];

const actionsFor = (id: number, isMine: boolean): Markup =>
  html`${REACTIONS.map(
    (emoji) =>
      html`<button type="button" class="no-i18n" data-click="react ${id} ${emoji}" data-emoji="${emoji}">${emoji}</button>`,
  )}<i></i>
    <button type="button" data-click="copy ${id}" title="${t('Kopieren')}">${copyIcon}</button>
    ${isMine && html`<button type="button" data-click="delete ${id}" title="${t('Löschen')}">${trashIcon}</button>`}`;

const bar = create(html`<div class="chat-actions"></div>`);
let picked: HTMLElement | undefined;

export function hideMessageActions(): void {
  if (bar.contains(document.activeElement)) picked?.focus({ preventScroll: true });
  picked?.classList.remove('picked');
  picked = undefined;
  bar.remove();
}

/** Beside the message, or for a finger at the foot of the view, whichever message it belongs to. */
function showAt(row: HTMLElement, isAtFoot = false): void {
  if (row === picked && bar.isConnected) return;
  hideMessageActions();
  const id = Number(row.dataset['message']);
  const bubble = row.querySelector('.chat-bubble:not(.deleted)');
  if (!bubble || id < 0) return;
  picked = row;
  row.classList.add('picked');
  render(bar, actionsFor(id, row.classList.contains('mine')));
  (isAtFoot ? byId('chatMain') : bubble).append(bar);
  const room = bubble.getBoundingClientRect().top - byId('chatScroll').getBoundingClientRect().top;
  bar.classList.toggle('below', room < bar.offsetHeight);
}

/** What was deleted or has gone meanwhile has no bar any more. */
export function checkMessageActions(): void {
  const isThere = picked?.isConnected && picked.querySelector('.chat-bubble:not(.deleted)');
  if (!isThere) hideMessageActions();
}

const rowOf = ({ target }: Event) =>
  target instanceof Element ? target.closest<HTMLElement>('.chat-message') : null;

/** It comes with the pointer and with the keyboard; in a narrow window, with a tap on the message. */
export function startMessageActions(thread: HTMLElement): void {
  thread.addEventListener('pointerover', (event) => {
    const row = rowOf(event);
    if (row && !isNarrow() && event.pointerType === 'mouse') showAt(row);
  });
  thread.addEventListener('pointerleave', () => {
    if (!isNarrow() && !bar.contains(document.activeElement)) hideMessageActions();
  });
  thread.addEventListener('focusin', (event) => {
    const row = rowOf(event);
    if (row && event.target instanceof Element && event.target.matches(':focus-visible')) showAt(row);
  });
  thread.addEventListener('click', (event) => {
    const row = rowOf(event);
    if (!isNarrow() || (event.target instanceof Element && event.target.closest('button, a'))) return;
    if (!row || row === picked) hideMessageActions();
    else showAt(row, true);
  });
  thread.addEventListener('keydown', walk);
}

/** The arrow keys lead from message to message, beginning with the newest. */
function walk(event: KeyboardEvent): void {
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  if (!step || !(event.currentTarget instanceof HTMLElement)) return;
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('.chat-message')];
  const current = rows.findIndex((row) => row.contains(document.activeElement));
  event.preventDefault();
  (current < 0 ? rows.at(-1) : rows[current + step])?.focus();
}
