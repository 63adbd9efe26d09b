/** The chat beside a shared list. */
import { startPoll } from '../../core/poll';
import { route } from '../../core/request';
import { isolated, t, tf } from '../../core/text';
import { withList } from '../../server/replies';
import { append, html, type Markup, render } from '../../ui/markup/markup';
import { askLists, complain } from './list-requests';
import type { SharedListChatLine } from './shared-list-records';

const PACE = 3000;
/** So near its end, in pixels, the reader follows what comes. */
const NEAR_END = 30;
const SYSTEM_MARK = '🎉 ';
const PARTY_STARTED = /^🎉 (.+) hat die Party gestartet$/s;

/** What the server writes into the chat, in the user's language. */
function systemText(text: string): Markup {
  const [, name] = PARTY_STARTED.exec(text) ?? [];
  return html`${name === undefined ? text : tf('🎉 {0} hat die Party gestartet', name)}`;
}

/** Anybody can write what begins like the server's lines, so their tip names the writer. */
function lineOf({ name, text, mine }: SharedListChatLine, face: (name: string) => Markup): Markup {
  if (text.startsWith(SYSTEM_MARK)) {
    return html`<p class="gp-system no-i18n selectable" title="${isolated(name)}">${systemText(text)}</p>`;
  }
  return html`<div class="gp-line ${mine && 'mine'}">${!mine && face(name)}<div>
    ${!mine && html`<b class="no-i18n">${name}</b>`}<p class="no-i18n selectable">${text}</p></div></div>`;
}

export interface ListChat {
  load(): Promise<void>;
  send(): Promise<void>;
}

export function createListChat(
  listId: number,
  lines: HTMLElement,
  field: HTMLInputElement,
  face: (name: string) => Markup,
  closed: AbortSignal,
): ListChat {
  const path = route`/api/gp/${listId}/chat`;
  let newest = 0;
  let isEmpty = true;

  async function load(): Promise<void> {
    const request = askLists<{ messages: SharedListChatLine[] }>(`${path}?after=${newest}`);
    const reply = await withList(request, 'messages', { id: 'number', name: 'string', text: 'string' });
    if (closed.aborted || !reply.ok) return;
    // Two questions at once bring the same lines.
    const fresh = reply.messages.filter(({ id }) => id > newest);
    if (fresh.length > 0) add(fresh);
    else if (lines.childElementCount === 0) {
      render(lines, html`<p class="gp-system">${t('Noch keine Nachrichten – sag Hallo 👋')}</p>`);
    }
  }

  function add(fresh: readonly SharedListChatLine[]): void {
    const follows = isEmpty || lines.scrollHeight - lines.clientHeight - lines.scrollTop <= NEAR_END;
    if (isEmpty) lines.replaceChildren();
    isEmpty = false;
    append(lines, html`${fresh.map((line) => lineOf(line, face))}`);
    newest = fresh.at(-1)?.id ?? newest;
    if (follows) lines.scrollTop = lines.scrollHeight;
  }

  const poll = startPoll(load, { every: PACE });
  closed.addEventListener('abort', poll.stop);

  return {
    load,
    async send() {
      const text = field.value.trim();
      if (!text) return;
      field.value = '';
      const reply = await askLists(path, { json: { text } });
      if (reply.ok) return load();
      // What was typed meanwhile goes on behind it.
      field.value = `${text} ${field.value}`.trim();
      complain(reply);
    },
  };
}
