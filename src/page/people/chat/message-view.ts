/** What a single message looks like. */
import { t } from '../../core/text';
import { clockIcon, noteIcon, playIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import type { ChatMessage, ChatReactionEntry, SharedSong } from './chat-records';
import { clockTime } from './chat-times';

/** Where a message stands among the others. */
export interface MessagePlace {
  /** The name of the day that begins with it; empty within a day. */
  day: string;
  /** Whether it is the first, or the last, of those that somebody wrote in a row. */
  opens: boolean;
  closes: boolean;
}

const WEB_ADDRESS = /(https?:\/\/\S+)/gi;
const ENDS_SENTENCE = /[.,;:!?)\]'"]+$/;

/** The text with its web addresses as links. */
export function linkify(text: string): Markup {
  const parts = text.split(WEB_ADDRESS).map((part, index) => {
    if (index % 2 === 0) return html`${part}`;
    const address = part.replace(ENDS_SENTENCE, '');
    return html`<a href="${address}" target="_blank" rel="noopener noreferrer">${address}</a>${part.slice(address.length)}`;
  });
  return html`${parts}`;
}

const LONGEST_EMOJI = 12;
const EMOJI = /^[\p{Extended_Pictographic}\p{Emoji_Component}\s]+$/u;
/** These count as parts of emoji too. */
const DIGITS = /^[\d#*\s]*$/;

export const isOnlyEmoji = (text: string) =>
  text.length <= LONGEST_EMOJI && EMOJI.test(text) && !DIGITS.test(text);

const songCard = ({ title, artist }: SharedSong, id: number) =>
  html`<div class="chat-song">
    <i class="cover">${noteIcon}</i>
    <span class="row-text"><b class="row-title no-i18n">${title}</b><span class="row-sub ${artist && 'no-i18n'}">${artist || t('Unbekannter Interpret')}</span></span>
    <button type="button" class="play-btn small" data-click="play ${id}" data-once title="${t('Abspielen')}">${playIcon}</button>
  </div>`;

function bubble({ id, text, track, deleted, at }: ChatMessage): Markup {
  const time = html`<time class="no-i18n">${id < 0 && clockIcon}${clockTime(at)}</time>`;
  if (deleted) return html`<div class="chat-bubble deleted"><em>${t('Nachricht gelöscht')}</em>${time}</div>`;
  if (track && !text) return html`<div class="chat-bubble">${songCard(track, id)}</div>`;
  const look = !track && isOnlyEmoji(text) ? 'emoji' : '';
  return html`<div class="chat-bubble ${look}">${track && songCard(track, id)}<span class="no-i18n selectable">${linkify(text)}</span>${time}</div>`;
}

const reactionChips = ({ id, r, mine }: ChatReactionEntry) =>
  html`<div class="chat-reactions no-i18n">${Object.entries(r).map(
    ([emoji, count]) =>
      html`<button type="button" class="${mine.includes(emoji) && 'on'}" data-click="react ${id} ${emoji}" data-emoji="${emoji}" aria-pressed="${String(mine.includes(emoji))}">${emoji}${count > 1 && html`<small>${count}</small>`}</button>`,
  )}</div>`;

/**
 * Draws what has changed of a message, so that it stays under the hand of whoever is at it. `face` is the friend's picture,
 * for the last message of a group.
 */
export function drawMessage(
  row: HTMLElement,
  message: ChatMessage,
  { day, opens, closes }: MessagePlace,
  reactions: ChatReactionEntry | undefined,
  face: Markup,
): void {
  const { mine, deleted } = message;
  for (const [look, isOn] of Object.entries({ mine, opens, closes })) row.classList.toggle(look, isOn);
  const hadKeyboard = row.contains(document.activeElement);
  redrawParts(row, () => [
    html`<div class="chat-day">${day && html`<span>${day}</span>`}</div>`,
    html`<div class="chat-line"></div>`,
    !deleted && reactions !== undefined && Object.keys(reactions.r).length > 0 && reactionChips(reactions),
  ]);
  const [, line] = row.children;
  if (!line) return;
  redrawParts(line, () => [
    mine
      ? html`<span class="heard-only">${t('Du')}: </span>`
      : html`<span class="chat-face">${closes && face}</span>`,
    bubble(message),
  ]);
  // Its buttons don't belong to what it says.
  row.ariaLabelledByElements = [...line.querySelectorAll('.heard-only, .chat-bubble > :not(.chat-actions)')];
  if (hadKeyboard && !row.contains(document.activeElement)) row.focus({ preventScroll: true });
}
