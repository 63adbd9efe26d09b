/** The row below the messages: the text, a song to go with it, and emoji. */
import { requestQuietly, route } from '../../core/request';
import { t } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { closeIcon, noteIcon } from '../../ui/markup/icons';
import { html, icon, type Markup, render } from '../../ui/markup/markup';
import { type Conversation, chat } from './chat-state';
import { draftFor, keepDraft } from './drafts';

const LONGEST_TEXT = 1000;
const smileIcon = icon(
  '<circle cx="12" cy="12" r="8.5"/><path d="M8.5 14a4.2 4.2 0 0 0 7 0M9 9.7v.1M15 9.7v.1"/>',
);
const sendIcon = icon('<path d="M20.5 3.5 10 14M20.5 3.5 14 20.5 10 14 3.5 10z"/>');

export const composerView = (): Markup =>
  html`<div class="chat-share" id="chatShare" hidden></div>
    <div class="chat-composer">
      <button type="button" class="icon-btn" id="chatEmojiButton" data-click="emoji" title="${t('Emoji')}">${smileIcon}</button>
      <button type="button" class="icon-btn" id="chatSongButton" data-click="song" title="${t('Song teilen, der gerade läuft')}">${noteIcon}</button>
      <textarea class="field no-i18n" id="chatText" rows="1" maxlength="${LONGEST_TEXT}" data-input="type" data-keydown="text-key" placeholder="${t('Nachricht schreiben …')}" aria-label="${t('Nachricht schreiben …')}"></textarea>
      <button type="button" class="play-btn small" id="chatSend" data-click="send" title="${t('Senden')}">${sendIcon}</button>
    </div>`;

const field = () => document.querySelector<HTMLTextAreaElement>('#chatText');

/** Shows what waits to be sent. */
export function drawComposer(): void {
  const { open } = chat();
  const input = field();
  if (!open || !input) return;
  const { share } = open;
  const draft = draftFor(open.id);
  if (input.value !== draft) input.value = draft;
  const box = byId('chatShare');
  box.hidden = !share;
  if (share) {
    render(
      box,
      html`🎵 <span class="cut no-i18n"><b>${share.title}</b>${share.artist && ` · ${share.artist}`}</span>
        <button type="button" class="icon-btn small" data-click="drop-song" title="${t('Entfernen')}">${closeIcon}</button>`,
    );
  }
  setPressed(byId('chatSongButton'), share !== null);
  byId('chatSend', HTMLButtonElement).disabled = !share && !draft.trim();
}

const REPORT_PAUSE = 3000;
let reportedAt = Number.NEGATIVE_INFINITY;

export function noteTyping({ id }: Conversation): void {
  const text = field()?.value ?? '';
  keepDraft(id, text);
  drawComposer();
  if (!text.trim() || performance.now() - reportedAt <= REPORT_PAUSE) return;
  reportedAt = performance.now();
  void requestQuietly(route`/api/chat/${id}/typing`, { json: {} });
}
