/**
 * The messages of a conversation as rows. Of ten thousand only those are drawn anew that look different, and the browser
 * leaves out whole parts that nobody sees.
 */
import { create, html, type Markup } from '../../ui/markup/markup';
import type { ChatMessage, ChatReactionEntry } from './chat-records';
import { dayName, startOfDay } from './chat-times';
import { drawMessage, type MessagePlace } from './message-view';

const ROWS_IN_PART = 20;
/** Parts lie in blocks: among hundreds side by side the browser would look for those in sight with every picture. */
const PARTS_IN_BLOCK = 20;
/** A longer silence, in seconds, ends a group. */
const LONGEST_PAUSE = 300;

interface Row extends MessagePlace {
  element: HTMLElement;
  message: ChatMessage;
  reactions: ChatReactionEntry | undefined;
  /** The markup of the friend's picture. */
  face: string;
}

const isSameDay = (one: ChatMessage, other: ChatMessage) => startOfDay(one.at) === startOfDay(other.at);

/** Whether a message goes on with what its writer said just before. */
const goesOn = (message: ChatMessage, before: ChatMessage | undefined) =>
  before?.mine === message.mine && message.at - before.at <= LONGEST_PAUSE && isSameDay(message, before);

export function placeOf(messages: readonly ChatMessage[], index: number): MessagePlace {
  const [before, message, after] = [messages[index - 1], messages[index], messages[index + 1]];
  if (!message) return { day: '', opens: true, closes: true };
  return {
    day: before && isSameDay(message, before) ? '' : dayName(message.at),
    opens: !goesOn(message, before),
    closes: !after || !goesOn(after, message),
  };
}

/** The range that holds every difference between two lists. */
function changedRange(former: readonly ChatMessage[], messages: readonly ChatMessage[]): [number, number] {
  const shared = Math.min(former.length, messages.length);
  let start = 0;
  while (start < shared && former[start] === messages[start]) start++;
  let behind = 0;
  while (behind < shared - start && former.at(-1 - behind) === messages.at(-1 - behind)) behind++;
  return [start, messages.length - behind];
}

const emptyRow = ({ id }: ChatMessage) =>
  html`<div class="chat-message" data-message="${id}" role="group" tabindex="-1"></div>`;

export interface Thread {
  /** Draws the messages; those that come in softly are among `fresh`. */
  show(
    messages: readonly ChatMessage[],
    reactions: ReadonlyMap<number, ChatReactionEntry>,
    face: Markup,
    fresh: ReadonlySet<number>,
  ): void;
}

export function createThread(container: HTMLElement): Thread {
  const rows = new Map<number, Row>();

  /** Puts a new row behind the one before it, or in front of all. */
  function place(element: HTMLElement, before: HTMLElement | undefined): void {
    const part = before?.parentElement;
    if (part && (part.childElementCount < ROWS_IN_PART || before !== part.lastElementChild)) {
      before.after(element);
      return;
    }
    const fresh = create(html`<div class="chat-part"></div>`);
    fresh.append(element);
    placePart(fresh, part);
  }

  function placePart(part: HTMLElement, before: HTMLElement | null | undefined): void {
    const block = before ? before.parentElement : container.firstElementChild;
    const isBetween = before?.nextElementSibling;
    if (block && (isBetween || block.childElementCount < PARTS_IN_BLOCK)) {
      if (before) before.after(part);
      else block.prepend(part);
      return;
    }
    const fresh = create(html`<div class="chat-block"></div>`);
    fresh.append(part);
    if (before) block?.after(fresh);
    else container.prepend(fresh);
  }

  function dropOthers(messages: readonly ChatMessage[]): void {
    const ids = new Set(messages.map(({ id }) => id));
    for (const [id, { element }] of rows) {
      if (ids.has(id)) continue;
      const part = element.parentElement;
      const block = part?.parentElement;
      element.remove();
      if (part?.childElementCount === 0) part.remove();
      if (block?.childElementCount === 0) block.remove();
      rows.delete(id);
    }
  }

  let shown: readonly ChatMessage[] = [];
  /** What all rows depend on, besides their messages. */
  let look: readonly unknown[] = [];

  return {
    show(messages, reactions, face, fresh) {
      const newLook = [reactions, face.text, startOfDay(Date.now() / 1000)];
      const isSameLook = newLook.every((part, index) => part === look[index]);
      const [start, end] = isSameLook ? changedRange(shown, messages) : [0, messages.length];
      [shown, look] = [messages, newLook];
      // Their neighbours may open or close a group now.
      for (let index = Math.max(0, start - 1); index < Math.min(end + 1, messages.length); index++) {
        const message = messages[index];
        if (message) draw(message, index);
      }
      if (rows.size > messages.length) dropOthers(messages);

      function draw(message: ChatMessage, index: number): void {
        const row = rows.get(message.id);
        const next = {
          message,
          reactions: reactions.get(message.id),
          face: face.text,
          ...placeOf(messages, index),
        };
        if (row && (Object.keys(next) as (keyof typeof next)[]).every((key) => row[key] === next[key]))
          return;
        const element = row?.element ?? create(emptyRow(message));
        drawMessage(element, message, next, next.reactions, face);
        if (!row) place(element, rows.get(messages[index - 1]?.id ?? 0)?.element);
        if (fresh.has(message.id)) element.classList.add('fresh');
        rows.set(message.id, { element, ...next });
      }
    },
  };
}
