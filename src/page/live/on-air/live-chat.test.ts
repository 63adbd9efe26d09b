// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { type LiveChat, makeChat } from './live-chat';

/**
 * Texts follow the id, so that a test can tell from "Text 3" which message is on show.
 */
const message = (id: number, uid = 5, dj = false) => ({
  id,
  uid,
  name: `Person ${uid}`,
  text: `Text ${id}`,
  dj,
});

let host: HTMLElement;
let chat: LiveChat;
/**
 * Keyed by the path behind /api/onair/chat/: "2?after=0" is a look at DJ 2's chat, "2" a message
 * sent there and "2/mod" a moderator's change.
 */
let answers: Record<string, object | Promise<object>>;
let asked: [path: string, body: unknown][];
const showToast = vi.fn();

/**
 * Reads the message texts only; the writers' names lack the class.
 */
const shown = () => [...host.querySelectorAll('li .selectable')].map(({ textContent }) => textContent);
const field = () => host.querySelector('input') as HTMLInputElement;
/**
 * Rows count from 0 as they stand at that moment. A missing row or button makes this do nothing.
 */
const press = (action: string, row: number) =>
  host.querySelectorAll('li')[row]?.querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();
const send = (text: string) => {
  field().value = text;
  // The event has to bubble, as the chat listens on the host, and be cancelable for its
  // preventDefault to count.
  host.querySelector('form')?.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
};
/**
 * As long as the chat's pace between two looks. The async form also lets waiting promises go on.
 */
const nextLook = () => vi.advanceTimersByTimeAsync(2500);

beforeEach(() => {
  // Comes before the chat is made, so that its polling runs on the fake clock.
  vi.useFakeTimers();
  vi.clearAllMocks();
  asked = [];
  answers = {};
  provide(page, {
    showToast,
    showConfirm: async () => true,
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      // A path without a prepared answer gets a live chat with nothing new, so later looks change
      // no messages.
      return answers[path.replace('/api/onair/chat/', '')] ?? { ok: true, live: true };
    }),
  });
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  host = document.createElement('div');
  document.body.replaceChildren(host);
  chat = makeChat(host);
});
afterEach(() => {
  // Ends the polling while the fake clock still holds its timers.
  chat.stop();
  vi.useRealTimers();
});

// The second look brings 201 and 202 and takes out 3, which makes 200 - 1 + 2 = 201 rows. One too
// many, so message 1 goes and "Text 2" is followed by "Text 4".
it('goes on from the newest message, keeps 200, and drops what was deleted', async () => {
  answers['2?after=0'] = {
    ok: true,
    live: true,
    messages: Array.from({ length: 200 }, (_, id) => message(id + 1)),
  };
  answers['2?after=200'] = { ok: true, live: true, deleted: [3], messages: [message(201), message(202)] };
  chat.start(2);
  await nextLook();
  expect(shown()).toHaveLength(200);
  expect([shown()[0], shown()[1], shown().at(-1)]).toEqual(['Text 2', 'Text 4', 'Text 202']);
});

// The promise holds back chat 2's answer until chat 3 has started. It carries both a message and a
// mute, so the test sees that neither the list nor the field takes anything from it.
it('drops an answer that comes after the change to another chat', async () => {
  let answerLate = (_: object) => {};
  answers['2?after=0'] = new Promise<object>((resolve) => {
    answerLate = resolve;
  });
  answers['3?after=0'] = { ok: true, live: true, messages: [message(9)] };
  chat.start(2);
  chat.start(3);
  answerLate({ ok: true, live: true, muted: true, messages: [message(1)] });
  await nextLook();
  expect([shown(), field().disabled]).toEqual([['Text 9'], false]);
});

it('lets only write who is signed in and not muted', async () => {
  const writing = () => [field().disabled, field().placeholder];
  answers['2?after=0'] = { ok: true, live: true, muted: true };
  chat.start(2);
  await nextLook();
  expect(writing()).toEqual([true, 'Der DJ hat dich im Chat stummgeschaltet.']);
  // No message has come, so the next look asks with after=0 again and gets this new answer.
  answers['2?after=0'] = { ok: true, live: true, muted: false };
  await nextLook();
  expect(writing()).toEqual([false, 'Nachricht schreiben …']);
  // Signing out has to lock the field at once, without another look.
  setAuthUser(null);
  expect(writing()).toEqual([true, 'Zum Schreiben bitte anmelden']);
});

it('gives a refused message back, before what has been typed since', async () => {
  answers['2'] = { ok: false, error: 'Zu schnell' };
  chat.start(2);
  send('  Hallo ');
  // The field was emptied on sending and the refusal is still to come, so this stands for typing
  // in between.
  field().value = 'noch was';
  await nextLook();
  expect([field().value, showToast.mock.calls]).toEqual(['Hallo noch was', [['Zu schnell']]]);
});

it('takes messages and writers out only when the server has done so', async () => {
  // Messages 2 and 3 share writer 6, and the last one is the DJ's.
  const messages = [message(1), message(2, 6), message(3, 6), message(4, 2, true)];
  answers['2?after=0'] = { ok: true, live: true, mod: true, messages };
  answers['2/mod'] = { ok: false, error: 'Das ging nicht' };
  chat.start(2);
  await nextLook();
  press('delete', 0);
  press('mute', 1);
  await nextLook();
  // Both changes were refused: all four rows stay, and each refusal was told once.
  expect([shown().length, showToast.mock.calls.length]).toEqual([4, 2]);

  answers['2/mod'] = { ok: true };
  press('delete', 0);
  // Pressed before the deletion is answered, so row 1 is still message 2. Its writer 6 loses
  // message 3 as well.
  press('mute', 1);
  await nextLook();
  expect(shown()).toEqual(['Text 4']);
  expect(asked).toContainEqual(['/api/onair/chat/2/mod', { mute: 6, on: true }]);
  // The DJ's own row offers no tools.
  expect(host.querySelector('.dj [data-click]')).toBeNull();
});
