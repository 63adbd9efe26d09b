/** For the unit tests of the page: its empty regions, and somebody who answers in place of the server. */
import { readFileSync } from 'node:fs';
import type { PageOperations } from '../src/page/core/page';
import type { Reply, RequestOptions } from '../src/page/core/request';

/** Puts the page's regions into the document, as they are before any module has started. */
export function openEmptyPage(): void {
  const markup = readFileSync('src/page/index.html', 'utf8');
  document.body.replaceChildren(...new DOMParser().parseFromString(markup, 'text/html').body.children);
}

/**
 * Answers the page's requests in place of the server; without `answer` all succeed and hold nothing:
 *
 *     provide(page, { request: answerWith((path) => (path === '/api/library' ? { ok: true, files } : { ok: false })) });
 */
export function answerWith(
  answer: (path: string, options: RequestOptions) => object | Promise<object> = () => ({ ok: true }),
): PageOperations['request'] {
  return async <Fields>(path: string, options: RequestOptions = {}) =>
    (await answer(path, options)) as Reply<Fields>;
}
