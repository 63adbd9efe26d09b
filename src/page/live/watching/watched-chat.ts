/** The chat beside a broadcast, which the user can hide. */
import { readText, writeText } from '../../core/storage';
import { setPressed } from '../../ui/controls/pressed';
import { type LiveChat, makeChat } from '../on-air/live-chat';
import { isNarrowPage } from '../on-air/mini-place';
import type { PlayerFrame } from './player-frame';

const KEY = 'kavoron_onair_chat';

let parts: { panel: HTMLElement; chat: LiveChat } | undefined;

/** One chat serves all broadcasts, one after the other. */
function chatPanel() {
  if (!parts) {
    const panel = document.createElement('aside');
    parts = { panel, chat: makeChat(panel) };
  }
  return parts;
}

export interface WatchedChat {
  toggle(): void;
  /** Takes no more messages, and says why. */
  idle: LiveChat['idle'];
}

export function openChat({ element, closed }: PlayerFrame, djId: number): WatchedChat {
  const { panel, chat } = chatPanel();
  function show(on: boolean): void {
    element.classList.toggle('with-chat', on);
    setPressed(element.querySelector('[data-click="chat"]') as HTMLElement, on);
    writeText(KEY, on ? '1' : '0');
  }
  element.querySelector('.oa-top')?.after(panel);
  closed.addEventListener('abort', chat.stop);
  show((readText(KEY) ?? (isNarrowPage() ? '0' : '1')) === '1');
  chat.start(djId);
  return { toggle: () => show(!element.classList.contains('with-chat')), idle: chat.idle };
}
