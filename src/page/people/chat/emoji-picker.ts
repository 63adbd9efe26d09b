/** The panel of emoji above the input row. It stays open for more until the user turns to something else. */
import { t } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';

const EMOJI =
  '😀 😂 🥹 😍 😎 🤩 😅 😉 🙃 🤔 😴 😢 😡 🥳 👍 👎 👏 🙌 🙏 💪 🤝 ✌️ ❤️ 💜 💙 🔥 ✨ ⚡ 🎉 🎧 🎵 🎶 🎤 🎸 🥁 🎹 💿 📻 🕺 💃 🍻 ☕ 🌙 ☀️ 👀 💯'.split(
    ' ',
  );

let closeOpen: (() => void) | undefined;

export const closeEmojiPicker = () => closeOpen?.();

export function toggleEmojiPicker(): void {
  if (closeOpen) closeOpen();
  else open();
}

function open(): void {
  const picker = create(
    html`<div class="chat-emoji no-i18n" id="chatEmoji" role="group" aria-label="${t('Emoji')}">${EMOJI.map(
      (emoji) => html`<button type="button" data-click="insert" data-emoji="${emoji}">${emoji}</button>`,
    )}</div>`,
  );
  const button = byId('chatEmojiButton');
  button.before(picker);
  const ended = new AbortController();
  closeOpen = () => {
    closeOpen = undefined;
    ended.abort();
    leaveLayer();
    picker.remove();
  };
  const leaveLayer = openLayer(closeOpen, { level: 'menu' });
  window.addEventListener(
    'click',
    ({ target }) => {
      if (target instanceof Node && !picker.contains(target) && !button.contains(target)) closeEmojiPicker();
    },
    { capture: true, signal: ended.signal },
  );
}

/** Puts an emoji where the caret is, in place of what is selected. */
export function insertEmoji(emoji: string): void {
  const field = byId('chatText', HTMLTextAreaElement);
  const { selectionStart, selectionEnd, value, maxLength } = field;
  if (value.length - (selectionEnd - selectionStart) + emoji.length > maxLength) return;
  field.setRangeText(emoji, selectionStart, selectionEnd, 'end');
  field.focus();
  field.dispatchEvent(new Event('input', { bubbles: true }));
}
