// @vitest-environment happy-dom
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import '../../modules';
import { page } from '../../core/page';
import { showJsError } from './failures';
import { startNotices } from './notices';

/**
 * A closing notice loses its class at once but its element only 220 ms later, so the class decides
 * what counts as shown. The counter stays empty until a first repeat.
 */
const notices = () =>
  [...document.querySelectorAll('#kavErrToasts > .show')].map(
    (notice) => `${notice.querySelector('span')?.textContent}${notice.querySelector('b')?.textContent}`,
  );
const banner = () => document.querySelector('#toastBanner.show')?.textContent;
const NETWORK = 'Server kurz nicht erreichbar – Kavoron versucht es weiter.';

beforeAll(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  startNotices();
});
afterAll(() => vi.restoreAllMocks());
beforeEach(() => {
  // Far enough from the last test that its failures are forgotten.
  const last = vi.getMockedSystemTime()?.getTime() ?? Date.now();
  // The map of past failures lives as long as the module, and the longest span in which repeats
  // only count is 60,000 ms.
  vi.useFakeTimers({ now: last + 100_000 });
});
// Runs the timeouts that close notices and hide the banner, so that the next test finds neither
// showing.
afterEach(() => vi.runAllTimers());

it('counts the repeats of a failure from its first notice on, also when that has closed', () => {
  for (const _ of [1, 2, 3]) showJsError('Kaputt');
  expect(notices()).toEqual(['Kaputt×3']);
  // The notice goes after 7000 ms, but repeats count for 20,000. The fourth failure therefore only
  // raises the count on an element that has left the page.
  vi.advanceTimersByTime(10_000);
  showJsError('Kaputt');
  expect(notices()).toEqual([]);
  // Now 21,000 ms have passed since the first failure. Repeats don't move its time, so this one
  // gets a new notice with an empty counter.
  vi.advanceTimersByTime(11_000);
  showJsError('Kaputt');
  expect(notices()).toEqual(['Kaputt']);
});

it('folds lost connections and replies that are not JSON into one notice', () => {
  // All four texts match NETWORK_TEXT and share the key 'net': the first makes the notice, the
  // others raise its count to 4. The third has no quote before its <, which the pattern allows.
  showJsError('Promise-Fehler: Failed to fetch');
  showJsError(`Unexpected token '<', "<!doctype "... is not valid JSON`);
  showJsError('Unexpected token < in JSON at position 0');
  showJsError('JS-Fehler: Uncaught Error: Unable to preload CSS for https://example.org/part.css');
  expect(notices()).toEqual([`${NETWORK}×4`]);
});

it('keeps the three newest failures, as plain text', () => {
  // The fourth notice exceeds the limit of three, so the oldest one, '1', is removed at once.
  for (const text of ['1', '2', '<b>3</b>', '4']) showJsError(text);
  expect(notices()).toEqual(['2', '<b>3</b>', '4']);
  // The first button belongs to the oldest notice left, '2'.
  document.querySelector<HTMLElement>('#kavErrToasts button')?.click();
  expect(notices()).toEqual(['<b>3</b>', '4']);
});

it('shows the start of an endless text', () => {
  const text = 'ab'.repeat(15_000);
  page.showToast(text);
  showJsError(text);
  expect([banner(), ...notices()]).toEqual(Array(2).fill(`${text.slice(0, 300)} …`));
});

it('shows the newest neutral notice for its whole time', () => {
  page.showToast('eins');
  vi.advanceTimersByTime(1000);
  page.showToast('zwei');
  // 3500 ms after 'eins' its own 2600 would be over, but 'zwei' cleared that timeout and has had
  // 2500 of its own. Another 200 end it.
  vi.advanceTimersByTime(2500);
  expect(banner()).toBe('zwei');
  vi.advanceTimersByTime(200);
  expect(banner()).toBeUndefined();
});

it.each([
  [new DOMException('The user aborted a request.', 'AbortError'), undefined, []],
  [new Error('The play() request was interrupted by a call to pause().'), undefined, []],
  [
    new DOMException('no supported source', 'NotSupportedError'),
    'Diesen Song kann dein Browser nicht abspielen (Dateiformat) – bitte den nächsten wählen',
    [],
  ],
  [new DOMException('no gesture', 'NotAllowedError'), 'Tippe auf ▶, um die Wiedergabe zu starten', []],
  [new TypeError('x is undefined'), undefined, ['Promise-Fehler: x is undefined']],
  [undefined, undefined, ['Promise-Fehler: undefined']],
])('tells what became of an unhandled %s', (reason, toast, failures) => {
  // The handler reads only the reason and calls preventDefault, which has an effect only on a
  // cancelable event.
  const event = Object.assign(new Event('unhandledrejection', { cancelable: true }), { reason });
  window.dispatchEvent(event);
  // The default is prevented just where no failure notice appears: for aborted plays, and for
  // refused ones, which the banner explains.
  expect([banner(), notices(), event.defaultPrevented]).toEqual([toast, failures, failures.length === 0]);
});

it.each([
  ['https://kavoron.test/page/player.js', 'JS-Fehler: Kaputt (Zeile 3:7) [player.js]'],
  ['', 'JS-Fehler: Kaputt (Zeile 3:7)'],
])('names the place of an uncaught failure in "%s"', (filename, text) => {
  window.dispatchEvent(new ErrorEvent('error', { message: 'Kaputt', filename, lineno: 3, colno: 7 }));
  const message = 'ResizeObserver loop completed with undelivered notifications.';
  // This message returns before showJsError, so the list still holds only the first failure.
  window.dispatchEvent(new ErrorEvent('error', { message }));
  expect(notices()).toEqual([text]);
});
