// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { html } from '../../ui/markup/markup';
import { reportTab } from './report-tab';

const body = document.createElement('div');
let answer: object | undefined;
const tab = (missing?: string) =>
  reportTab<{ count: number }>({
    key: 'test',
    label: 'Test',
    path: '/api/test',
    ...(missing && { missing }),
    build: () => ({ draw: ({ count }) => [html`<p>${count} Dinge</p>`] }),
  }).start(body);

beforeEach(() => {
  body.replaceChildren();
  provide(page, { request: answerWith(() => answer ?? Promise.reject(new Error('Offline'))) });
});

const good = { ok: true, count: 3 };
const old = { ok: false, httpStatus: 404 };
const refusal = { ok: false, httpStatus: 500, error: 'Kaputt' };
it.each([
  ['a missing answer leaves what was there', 'Zu alt', [good, undefined], '3 Dinge'],
  ['a missing answer is told where nothing was there', undefined, [undefined], 'Server nicht erreichbar'],
  ['an old server is told', 'Zu alt', [good, old], 'Zu alt'],
  ['a refusal is told', 'Zu alt', [good, refusal], 'Kaputt'],
  ['a refusal leaves what was there', undefined, [good, refusal], '3 Dinge'],
  ['a good answer ends a failure', undefined, [undefined, good], '3 Dinge'],
])('%s', async (_, missing, answers, shown) => {
  const { load } = tab(missing);
  for (const one of answers) {
    answer = one;
    await load();
  }
  expect(body.textContent?.trim()).toBe(shown);
});
