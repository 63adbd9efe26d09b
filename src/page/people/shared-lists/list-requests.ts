/** How shared lists ask the server, and what the user hears of a failure. */
import { page } from '../../core/page';
import {
  API_BASE,
  type Reply,
  type ReplyRecord,
  type RequestOptions,
  serverModule,
} from '../../core/request';
import { authToken } from '../../core/session';
import { t } from '../../core/text';

/** A question that is never answered must not end a poll, nor keep a button from being pressed again. */
const timeLimit = 10_000;
const request = serverModule('kavoron_gemeinsam', { unreadable: 'Serverfehler' });

export const askLists = <Fields>(path: string, options: RequestOptions = {}): Promise<Reply<Fields>> =>
  request<Fields>(path, { timeLimit, ...options });

export const problemOf = ({ error }: ReplyRecord): string => t(error || 'Fehler');

export const complain = (reply: ReplyRecord): void => page.showToast(problemOf(reply));

/** The address of a path on the server, for elements that can't send headers. */
export function mediaAddress(path: string): string {
  const token = `token=${encodeURIComponent(authToken())}`;
  return `${API_BASE}/${path.replace(/^\/+/, '')}${path.includes('?') ? '&' : '?'}${token}`;
}
