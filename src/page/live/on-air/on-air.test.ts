// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { startLoaded } from '../../core/started';
import { startSettingsWindow } from '../../frame/settings/settings-window';
import { addTab, HOME, openView } from '../../frame/views/views';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import type { LiveDj } from './directory';
import { startOnAir } from './on-air';
import { setBroadcasting } from './own-broadcast';

const dj = (id: number, live = false): LiveDj => ({ id, name: `DJ ${id}`, live, followers: 1, viewers: id });

let answers: Record<string, object>;
let asked: [path: string, body: unknown][];
const watch = vi.fn();
const showToast = vi.fn();

const texts = (selector: string) =>
  [...document.querySelectorAll(selector)].map(({ textContent }) => textContent?.trim());
const notices = () => texts('.oa-notice .row-title');
const tab = (name: string) => document.querySelector<HTMLElement>(`.tab-btn[data-view="${name}"]`);

/** Has the view look again, and waits for what comes of it. */
async function look(directory: object): Promise<void> {
  answers['/api/onair/live'] = directory;
  // Earlier looks asked for the same path, so just the requests from here on count.
  const before = asked.length;
  openView('onair');
  await vi.waitFor(() => expect(asked.slice(before).map(([path]) => path)).toContain('/api/onair/live'));
  // The request is noted before its answer is handled; a timer lets the pending promises and the
  // drawing run first.
  await new Promise((resolve) => setTimeout(resolve));
}

function signIn(id: number): void {
  setAuthUser({ id, name: `Nutzer ${id}`, email: '' });
}

beforeAll(() => {
  openEmptyPage();
  addTab(HOME, 'Startseite', html``, 10);
  startSettingsWindow();
  startOnAir();
  // Added to the object after the start, because startOnAir assigns a new one. DJ 7 counts as
  // being watched throughout these tests.
  Object.assign(window.KavoronOnAir ?? {}, { watch, watched: () => 7 });
  // The poll begins with startLoaded, so a request function has to be there by then.
  provide(page, { request: answerWith() });
  startLoaded();
});

beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  document.querySelector('.oa-notice')?.remove();
  asked = [];
  answers = { '/api/onair/live': { ok: false } };
  provide(page, {
    showToast,
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      return answers[path] ?? { ok: true, vods: [] };
    }),
  });
  // On Air starts once for the whole file. Signing out first makes the sign-in a change of user
  // even if the test before also ended with user 1.
  setAuthUser(null);
  signIn(1);
});

it('says what went wrong until there is a first good answer, and then keeps that', async () => {
  await look({ ok: false, error: 'Server-Update nötig' });
  expect(texts('#oaWaiting p')).toEqual(['Server-Update nötig']);
  await look({ ok: true, live: [dj(2, true)], following: [dj(3)], djs: [dj(3), dj(4)] });
  const shown = () => [
    texts('#oaLive .row-title'),
    texts('#oaFollowing .row-title'),
    texts('#oaDjs .row-title'),
  ];
  expect(shown()).toEqual([['DJ 2'], ['DJ 3'], ['DJ 4']]);
  // A failure after a good answer changes neither the lists nor the badge, and its text isn't
  // shown.
  await look({ ok: false, error: 'Server nicht erreichbar' });
  expect([texts('#oaWaiting p'), ...shown()]).toEqual([[], ['DJ 2'], ['DJ 3'], ['DJ 4']]);
  expect(tab('onair')?.querySelector('.badge')?.textContent).toBe('1');
});

it('leaves a card and its picture alone when only the viewers change', async () => {
  await look({ ok: true, live: [dj(2, true)] });
  const card = byId('oaLive').firstElementChild;
  await look({ ok: true, live: [{ ...dj(2, true), viewers: 99 }] });
  // toBe compares identity: the same element must still be there, so its picture needn't load
  // anew, while the count goes from 2 to 99.
  expect(byId('oaLive').firstElementChild).toBe(card);
  expect(texts('.oa-viewers')).toEqual(['99']);
});

it('tells once when a followed DJ goes live, but not of those who were live before or are being watched', async () => {
  const following = (...live: number[]) => ({
    ok: true,
    live: [],
    following: [2, 3, 7].map((id) => dj(id, live.includes(id))),
  });
  // The first reading has nothing to compare with, so DJ 2 is no news.
  await look(following(2));
  expect(notices()).toEqual([]);
  // DJ 2 was live already and 7 is being watched, which leaves 3.
  await look(following(2, 3, 7));
  expect(notices()).toEqual(['DJ 3']);
  // With nobody live the known set empties, so 2 and 3 are both new next time; findLast picks 3
  // and a single card shows.
  await look(following());
  await look(following(2, 3));
  expect(notices()).toEqual(['DJ 3']);
  document.querySelector<HTMLElement>('.oa-notice .btn')?.click();
  expect([notices(), watch.mock.calls]).toEqual([[], [[3]]]);

  // Whom the user follows now was live before.
  await look({ ok: true, live: [dj(4, true)] });
  // The others' list had put DJ 4 in the known set before the user followed them.
  await look({ ok: true, live: [dj(4, true)], following: [dj(4, true)] });
  expect(notices()).toEqual([]);

  // Set before the sign-in, since that makes the poll ask at once. User 5 has no known set yet, so
  // those already live bring no notice.
  answers['/api/onair/live'] = following(2, 3);
  signIn(5);
  await look(following(2, 3));
  expect(notices()).toEqual([]);
});

it('follows from the profile, and changes nothing when the server refuses', async () => {
  answers['/api/onair/dj/2'] = { ok: true, dj: { ...dj(2), following: false } };
  answers['/api/onair/follow/2'] = { ok: false, error: 'Zu viele' };
  window.KavoronOnAir?.profile(2);
  const button = () => document.querySelector<HTMLElement>('.oa-profile [data-click="follow"]');
  await vi.waitFor(() => expect(button()?.textContent).toBe('+ Folgen'));
  button()?.click();
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledWith('Zu viele'));
  expect(button()?.textContent).toBe('+ Folgen');
  // The helper gives each DJ one follower, so an 8 has to come from the server's reply, not from
  // counting up here.
  answers['/api/onair/follow/2'] = { ok: true, following: true, followers: 8 };
  button()?.click();
  await vi.waitFor(() => expect(button()?.textContent).toBe('✓ Gefolgt'));
  expect(texts('.oa-profile > .muted')).toEqual(['8 Follower']);
  expect(asked).toContainEqual(['/api/onair/follow/2', { on: true }]);
});

it('hides the manager with its switch, but leaves its view to who is live until the page ends', () => {
  const toggle = byId('onairMgrToggle', HTMLInputElement);
  const turn = (on: boolean) => {
    // Setting checked fires no event, so the change is sent by hand; it bubbles to reach the card
    // whose actions are handled.
    toggle.checked = on;
    toggle.dispatchEvent(new Event('change', { bubbles: true }));
  };
  const state = () => [tab('onairmgr')?.hidden, document.querySelector('.view.active')?.id];
  turn(true);
  openView('onairmgr');
  setBroadcasting(true);
  turn(false);
  expect(state()).toEqual([true, 'view-onairmgr']);
  // stopWithPage sends the stop on pagehide just while the user is live, which still holds here
  // though the switch is off.
  window.dispatchEvent(new Event('pagehide'));
  expect(asked).toContainEqual(['/api/onair/stop', {}]);
  turn(true);
  // Ending the broadcast doesn't itself leave the view; turning the switch off afterwards does,
  // and leads to HOME.
  setBroadcasting(false);
  turn(false);
  expect(state()).toEqual([true, 'view-download']);
});
