/** The tab of the chats, which is there from the first picture on; `chat.ts` fills its view. */
import { addEarlyTab } from '../../frame/views/views';
import { chatIcon } from '../../ui/markup/icons';

/** Behind that of the jam. */
export const CHATS = ['chats', 'Chats', chatIcon, 51] as const;

export function startChatTab(): void {
  addEarlyTab(...CHATS);
}
