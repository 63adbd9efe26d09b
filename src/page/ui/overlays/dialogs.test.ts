// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import '../../modules';
import { page, state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { setAuthUser } from '../../core/session';
import { byId } from '../markup/elements';
import { closeModal, startDialogs } from './dialogs';
import { startLayers } from './layers';

const click = (id: string) => byId(id).click();
const isOpen = () => byId('modalOverlay').classList.contains('show');
const message = () => byId('modalMessage').textContent;
const press = (key: string, shiftKey = false) =>
  document.activeElement?.dispatchEvent(
    new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true }),
  );

startLayers();
// As browsers do by themselves.
document.head.innerHTML = '<style>[hidden] { display: none }</style>';
beforeEach(() => {
  vi.useFakeTimers();
  vi.runAllTimers();
  // The new body has an empty overlay, so startDialogs has to draw the dialog's elements again for
  // each test.
  document.body.innerHTML = '<button id="before"></button><div id="modalOverlay"></div>';
  startDialogs();
  // Vitest runs the returned function after the test. It lets the pause of 200 ms pass, which
  // takes the answered dialog off the queue; otherwise the next test's dialog would wait behind
  // it.
  return () => vi.runAllTimers();
});

// Each row holds a name, the button to click, the expected answer and the call. The text is
// trimmed: '  Abends  ' gives 'Abends', and three blanks leave an empty text, which becomes null.
it.each([
  ['a message', 'modalOkBtn', true, () => page.showAlert('?')],
  ['a question', 'modalOkBtn', true, () => page.showConfirm('?')],
  ['a question', 'modalCancelBtn', false, () => page.showConfirm('?')],
  ['a text', 'modalOkBtn', 'Abends', () => page.showPromptText('?', '  Abends  ')],
  ['a blank text', 'modalOkBtn', null, () => page.showPromptText('?', '   ')],
  ['a text', 'modalCancelBtn', null, () => page.showPromptText('?', 'Abends')],
  ['a choice', 'modalCancelBtn', null, () => page.showChoice('?', ['a', 'b'])],
])('answers %s by %s with %s', async (_, button, answer, ask) => {
  // With no other dialog in the queue it opens within this call, so its elements can be checked
  // before anything is awaited.
  const asked = ask();
  expect(byId('modalTitle').textContent).toBe('Kavoron');
  expect(byId(button).hidden).toBe(false);
  click(button);
  await expect(asked).resolves.toBe(answer);
  expect(isOpen()).toBe(false);
});

it('gives the chosen text itself, however it looks', async () => {
  const asked = page.showChoice('?', ['a', '<b>b</b>'], 'Wohin?');
  const rows = byId('modalChoices').querySelectorAll('button');
  expect(rows[1]?.textContent).toBe('<b>b</b>');
  // The button carries only its index, 1, and the answer is taken from the list of choices, not
  // read back from the markup.
  rows[1]?.click();
  await expect(asked).resolves.toBe('<b>b</b>');
});

it('lets a second dialog wait for the first, and a double click answer only one', async () => {
  const first = page.showConfirm('eins');
  const second = page.showPromptText('zwei', 'Text');
  expect(message()).toBe('eins');
  click('modalOkBtn');
  // The first click has already cleared the function that completes the dialog, so this one finds
  // nothing to answer. 'zwei' opens only after the pause of 200 ms.
  click('modalOkBtn');
  await expect(first).resolves.toBe(true);
  vi.advanceTimersByTime(300);
  expect([message(), isOpen(), document.activeElement]).toEqual(['zwei', true, byId('modalInput')]);
  closeModal(null);
  await expect(second).resolves.toBeNull();
});

it('leaves no question to the next user', async () => {
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  const asked = [page.showConfirm('eins'), page.showPromptText('zwei', 'Text')];
  // Signing out drops the waiting question first and then closes the open one, both with null.
  // Once the pause is over, the queue is empty and nothing opens.
  setAuthUser(null);
  await expect(Promise.all(asked)).resolves.toEqual([null, null]);
  vi.advanceTimersByTime(300);
  expect(isOpen()).toBe(false);
});

it('keeps the keyboard while it is open, and gives it back where it was', () => {
  const shortcut = vi.fn();
  document.addEventListener('keydown', shortcut);
  byId('before').focus();
  void page.showConfirm('?');
  const focusAfter = (key: string, shiftKey = false) => {
    press(key, shiftKey);
    return document.activeElement?.id;
  };
  // Only Abbrechen and OK can be reached, as the text field and the choices are hidden. Shift+Tab
  // leads to OK, and Tab from there goes round to Abbrechen.
  expect(focusAfter('Tab', true)).toBe('modalOkBtn');
  expect(focusAfter('Tab')).toBe('modalCancelBtn');
  expect(focusAfter('Escape')).toBe('modalCancelBtn');
  // Escape closes nothing, and none of the three keys reached the listener on the document.
  expect([isOpen(), shortcut.mock.calls]).toEqual([true, []]);
  click('modalOkBtn');
  expect(document.activeElement).toBe(byId('before'));
  document.removeEventListener('keydown', shortcut);
});

it('rests the running polls while it is open, and starts no stopped one', async () => {
  const work = vi.fn();
  state.pollTimer = startPoll(work, { every: 900 });
  void page.showAlert('?');
  // Five rounds of 900 ms would fit in here, yet the count stays at one, and the state holds no
  // timer while the poll rests.
  await vi.advanceTimersByTimeAsync(5000);
  expect([work.mock.calls.length, state.pollTimer]).toEqual([1, null]);
  click('modalOkBtn');
  // Waking starts a whole new interval: nothing runs after 899 ms, and the work follows at 900.
  vi.advanceTimersByTime(899);
  expect(work).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  expect(work).toHaveBeenCalledTimes(2);
  // This poll wasn't running when the dialog opened, so closing it must not start one.
  expect(state.npTimer).toBeNull();
  // A poll left running would keep setting timers for the runAllTimers after the test.
  state.pollTimer?.stop();
});
