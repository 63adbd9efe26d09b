/** Tells of a message in a conversation that the user doesn't see: in the page's corner, or by the system. */
import { haptic } from '../../core/haptic';
import { isSeen } from '../../core/seen';
import { t } from '../../core/text';
import { create, html, render } from '../../ui/markup/markup';
import { type ChatConversation, summaryOf } from './chat-records';
import { faceOf } from './faces';
import { playTone } from './tone';

const SHOWN_FOR = 8000;

let card: HTMLElement | undefined;
let hiding: ReturnType<typeof setTimeout> | undefined;

export function hideNotice(): void {
  clearTimeout(hiding);
  card?.remove();
  card = undefined;
}

function showCard(conversation: ChatConversation, open: () => void): void {
  const { name, last } = conversation;
  if (!card) {
    card = create(html`<div class="chat-notice toast show" id="chatNotice" role="status"></div>`);
    document.body.append(card);
  }
  render(
    card,
    html`${faceOf(conversation, 42)}
      <span class="row-text"><b class="row-title">💬 <span class="no-i18n">${name}</span></b><span class="row-sub no-i18n">${summaryOf(last)}</span></span>
      <button type="button" class="btn small">${t('Antworten')}</button>`,
  );
  card.onclick = () => {
    hideNotice();
    open();
  };
  clearTimeout(hiding);
  hiding = setTimeout(hideNotice, SHOWN_FOR);
  haptic(15);
}

function tellSystem({ id, name, last }: ChatConversation, open: () => void): void {
  if (!('Notification' in window) || Notification.permission !== 'granted') return;
  const notice = new Notification(name, { body: summaryOf(last), tag: `kavoron-chat-${id}`, silent: true });
  notice.onclick = () => {
    window.focus();
    window.DesktopBridge?.bringForward();
    open();
    notice.close();
  };
}

/** `isListed` says that the list of conversations shows it already. */
export function tellOfMessage(conversation: ChatConversation, isListed: boolean, open: () => void): void {
  playTone();
  if (!isSeen() || !document.hasFocus()) tellSystem(conversation, open);
  if (!isListed) showCard(conversation, open);
}

/** Asks whether the system may tell too, unless the user has answered that before. */
export function askForNotices(): void {
  if ('Notification' in window && Notification.permission === 'default')
    void Notification.requestPermission();
}
