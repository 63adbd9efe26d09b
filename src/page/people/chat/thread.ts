/**
 * The messages of a conversation as rows. Of ten thousand only those are drawn anew that look different, and the browser
 * leaves out whole parts that nobody sees.
 */
import { create, html, type Markup } from '../../ui/markup/markup';
import type { ChatMessage, ChatReactionEntry } from './chat-records';
import { dayName, startOfDay } from './chat-times';
import { type MessagePlace, messageView } from './message-view';

const ROWS_IN_PART = 50;
/** A longer silence, in seconds, ends a group. */
const LONGEST_PAUSE = 300;

interface Row extends MessagePlace {
  element: HTMLElement;
  message: ChatMessage;
  reactions: ChatReactionEntry | undefined;
  /** The markup of the friend's picture. */
  face: string;
}

/** Where each message stands among the others. */
export function placesOf(messages: readonly ChatMessage[]): MessagePlace[] {
  let [dayBegins, dayEnds] = [0, 0];
  const places = messages.map(({ at, mine }, index) => {
    const before = messages[index - 1];
    const isNewDay = at < dayBegins || at >= dayEnds;
    if (isNewDay) [dayBegins, dayEnds] = [startOfDay(at), startOfDay(at, 1)];
    const opens = isNewDay || before?.mine !== mine || at - before.at > LONGEST_PAUSE;
    return { day: isNewDay ? dayName(at) : '', opens, closes: true };
  });
  for (const [index, { opens }] of places.entries()) {
    const before = places[index - 1];
    if (before) before.closes = opens;
  }
  return places;
}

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
    if (part) part.after(fresh);
    else container.prepend(fresh);
  }

  function dropOthers(messages: readonly ChatMessage[]): void {
    const ids = new Set(messages.map(({ id }) => id));
    for (const [id, { element }] of rows) {
      if (ids.has(id)) continue;
      const part = element.parentElement;
      element.remove();
      if (part?.childElementCount === 0) part.remove();
      rows.delete(id);
    }
  }

  return {
    show(messages, reactions, face, fresh) {
      dropOthers(messages);
      const places = placesOf(messages);
      let before: HTMLElement | undefined;
      for (const [index, message] of messages.entries()) {
        const { day = '', opens = true, closes = true } = places[index] ?? {};
        const row = rows.get(message.id);
        const given = reactions.get(message.id);
        const isSame =
          row?.message === message &&
          row.face === face.text &&
          row.reactions === given &&
          row.day === day &&
          row.opens === opens &&
          row.closes === closes;
        if (!isSame) {
          const element = create(messageView(message, { day, opens, closes }, given, face));
          if (row) row.element.replaceWith(element);
          else place(element, before);
          if (fresh.has(message.id)) element.classList.add('fresh');
          rows.set(message.id, { element, message, reactions: given, face: face.text, day, opens, closes });
        }
        before = rows.get(message.id)?.element;
      }
    },
  };
}
