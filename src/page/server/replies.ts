/** Short forms in which the operations' tables are written. */
import { page } from '../core/page';
import type { Reply, ReplyRecord, RequestOptions } from '../core/request';

/** An answer that needs no request. */
export async function answer<Fields extends object>(fields: Fields): Promise<Reply<Fields>> {
  return { ok: true, ...fields };
}

/** A request that never fails: without an answer from the server it gives `instead`. */
export async function requestQuietly<Fields = unknown>(
  path: string,
  options?: RequestOptions,
  instead: Omit<ReplyRecord, 'ok'> & Partial<Fields> = {} as Partial<Fields>,
): Promise<Reply<Fields>> {
  try {
    return await page.request<Fields>(path, options);
  } catch {
    return { ok: false, ...instead };
  }
}
