/** Shows failures in the corner: those of the connection fold into one friendly notice, repeats are counted. */

import { cutShort, t } from '../../core/text';
import { handleActions } from '../markup/actions';
import { byId } from '../markup/elements';
import { append, html } from '../markup/markup';

/** What browsers say of connections that failed, also for parts of the page itself, and of replies that are not JSON. */
const NETWORK_TEXT =
  /Unexpected end of JSON input|Failed to fetch|NetworkError|Load failed|Unexpected token '?<|is not valid JSON|JSON\.parse: unexpected|ERR_CONNECTION|network error|preload CSS|dynamically imported module|Importing a module script failed/i;

/** Milliseconds for which a notice shows, and for which repeats only count. */
const NETWORK = { shown: 5000, counts: 60_000 };
const OTHER = { shown: 7000, counts: 20_000 };
const FADE = 220;
const MOST_NOTICES = 3;

interface ShownFailure {
  at: number;
  count: number;
  notice: Element;
}
const __kavErr = new Map<string, ShownFailure>();

let stack: HTMLElement | undefined;
/** Where the keyboard was before it came to a notice. */
let focused: EventTarget | null = null;

function createStack(): HTMLElement {
  append(document.body, html`<div class="toasts failures" id="kavErrToasts" role="log"></div>`);
  const created = byId('kavErrToasts');
  created.addEventListener('focusin', ({ relatedTarget }) => {
    if (!(relatedTarget instanceof Node && created.contains(relatedTarget))) focused = relatedTarget;
  });
  handleActions(created, {
    close({ element }) {
      if (focused instanceof HTMLElement) focused.focus();
      close(element.parentElement);
    },
  });
  return created;
}

function close(notice: Element | null): void {
  notice?.classList.remove('show');
  setTimeout(() => notice?.remove(), FADE);
}

export function showJsError(text = ''): void {
  console.error('[Kavoron]', text);
  const isNetwork = NETWORK_TEXT.test(text);
  const { shown, counts } = isNetwork ? NETWORK : OTHER;
  const key = isNetwork ? 'net' : text;
  const now = Date.now();

  const last = __kavErr.get(key);
  if (last && now - last.at < counts) {
    last.count++;
    const counter = last.notice.querySelector('b');
    if (counter) counter.textContent = `×${last.count}`;
    return;
  }
  for (const [old, { at }] of __kavErr) if (now - at >= NETWORK.counts) __kavErr.delete(old);

  stack ??= createStack();
  append(
    stack,
    html`<div class="toast show ${isNetwork && 'network'}">
      <i class="dot"></i>
      <span class="selectable">${isNetwork ? t('Server kurz nicht erreichbar – Kavoron versucht es weiter.') : cutShort(text)}</span>
      <b></b>
      <button type="button" class="icon-btn small" data-click="close" title="Schließen">✕</button>
    </div>`,
  );
  const notice = stack.lastElementChild;
  if (!notice) return;
  while (stack.childElementCount > MOST_NOTICES) stack.firstElementChild?.remove();
  setTimeout(() => close(notice), shown);
  __kavErr.set(key, { at: now, count: 1, notice });
}
