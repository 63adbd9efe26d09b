// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { startLoaded } from '../../core/started';
import type { FriendEntry } from '../../facades/people';
import { byId } from '../../ui/markup/elements';
import { followUser } from '../listen-along/following';
import { friendSub, timeAgo } from './friend-presence';

// Vitest lifts this above the imports, so the automatic mock also reaches modules that import
// following indirectly. followUser then only records its calls, and nothing is really followed.
vi.mock('../listen-along/following');

/**
 * An offline friend without a track, devices or messages; each test names only what differs, and
 * the overrides win because they are spread last.
 */
const friend = (id: number, more: Partial<FriendEntry> = {}): FriendEntry => ({
  id,
  name: `Freund ${id}`,
  avatar: null,
  online: false,
  playing: false,
  track: null,
  private: false,
  devices: [],
  last_seen: null,
  can_listen: false,
  unread: 0,
  flair: null,
  ...more,
});

/**
 * What the faked server says, keyed by the path without its prefix. A value may be a promise,
 * which lets a test hold an answer back.
 */
let answers: Record<string, object | Promise<object>>;
/**
 * Each request in the order it was sent, so that tests can check the body and that nothing was
 * sent twice.
 */
let asked: [path: string, body: unknown][];
/**
 * Replaces the whole answer for the list, so extras from an earlier call are gone unless they are
 * given again.
 */
const friendsAre = (friends: readonly FriendEntry[], more: object = {}) => {
  answers['friends'] = { ok: true, friends, chat: true, code: 'KAV-1', ...more };
};

const box = () => byId('kavFriends');
/**
 * Rows of the sidebar's box only; the settings page uses the class kf-line instead.
 */
const rows = () => [...box().querySelectorAll('.kf-row')];
/**
 * Templates bring line breaks and indents with them, so runs of white space shrink to one space
 * before comparing.
 */
const textOf = (id: string) => byId(id).textContent?.replace(/\s+/g, ' ').trim();
/**
 * Needs the exact action with its id, such as "accept 9". If no element matches, nothing happens
 * and nothing fails here, so the test has to check the effect.
 */
const click = (action: string) => document.querySelector<HTMLElement>(`[data-click="${action}"]`)?.click();
const reload = async () => window.KavoronFriends?.reload();
/**
 * Every argument of every toast in one flat list. beforeEach puts in a new mock, so toasts of
 * earlier tests do not count.
 */
const toasts = () => vi.mocked(page.showToast).mock.calls.flat();

// Runs once for the whole file, so module state lives on from test to test. Sidebar and settings
// window start before the friends, who put their parts into them, and startLoaded comes last,
// after whenLoaded has been given its work.
beforeAll(async () => {
  openEmptyPage();
  await import('../../modules');
  const { startSettingsWindow } = await import('../../frame/settings/settings-window');
  const { startSidebar } = await import('../../frame/sidebar/sidebar');
  const { startFriends } = await import('./friends');
  const { startListenPermission } = await import('../listen-along/listen-permission');
  for (const start of [startSidebar, startSettingsWindow, startFriends, startListenPermission]) start();
  startLoaded();
});

// Answers and page functions have to be in place before the user changes, because a sign-in makes
// the friends load. Each test then begins with one friend, id 2, loaded and the settings page
// open.
beforeEach(async () => {
  asked = [];
  answers = {};
  friendsAre([friend(2)]);
  provide(page, {
    showConfirm: async () => true,
    showToast: vi.fn(),
    request: answerWith((path, { json }) => {
      asked.push([path, json]);
      // "/api/friends/invite/answer" becomes "invite/answer", while "/api/friends" keeps
      // "friends", because no slash follows it. A path without a prepared answer simply succeeds.
      return answers[path.replace(/^\/api\/(friends\/)?/, '')] ?? { ok: true };
    }),
  });
  // Signing out first makes the next line a real change of user even if Lena was signed in before,
  // so that what is kept per user starts anew.
  setAuthUser(null);
  setAuthUser({ id: 1, name: 'Lena', email: 'lena@example.org' });
  window.KavoronFriends?.open();
  await reload();
});

// The edges of the steps: 89 seconds still count as now, while 90 are 1.5 minutes and give 2. 3599
// seconds round to 60 minutes, not yet to an hour. A time 500 seconds ahead, as clocks that differ
// can yield, also reads as now.
it.each([
  [0, 'gerade eben'],
  [-500, 'gerade eben'],
  [89, 'gerade eben'],
  [90, 'vor 2 Min.'],
  [3599, 'vor 60 Min.'],
  [3600, 'vor 1 Std.'],
  [86_400, 'vor 1 T.'],
])('says of a time %i seconds ago "%s"', (seconds, text) => {
  // Passing the present time as well keeps the real clock out of the result.
  expect(timeAgo(1_000_000 - seconds, 1_000_000)).toBe(text);
});

// Covers which fact wins: a track that may be shown, then music without its title for a private
// friend, then the devices, with "App" if none is known. The tags in the first title must come out
// as text; read as markup they would vanish from textContent.
it.each<[string, Partial<FriendEntry>]>([
  ['<i>Lied</i>', { track: '<i>Lied</i>', playing: true, online: true }],
  ['hört Musik · privat', { private: true, playing: true, online: true }],
  ['Online · PC, Handy', { private: true, online: true, devices: ['PC', 'Handy'] }],
  ['Online · App', { online: true }],
  ['offline', {}],
])('says "%s" of what a friend does', (text, more) => {
  const line = document.createElement('p');
  line.innerHTML = String(friendSub(friend(2, more)));
  expect(line.textContent?.trim()).toBe(text);
});

// One friend more than the box shows: 40 rows there, 41 on the page, and the head still counts 41
// online. In "9+1" the 12 unread messages appear as "9+", followed by the 1 open request. The
// names would create img elements if they were not escaped.
it('counts all friends, shows the first 40, and takes no name for markup', async () => {
  friendsAre(
    Array.from({ length: 41 }, (_, index) => friend(index + 2, { name: '<img src=x>', online: true })),
    { chat_unread: 12, incoming: [{ id: 99, name: 'Nora', avatar: null, at: 1 }] },
  );
  await reload();
  expect(textOf('kfHead')).toBe('Freunde· 41 online 9+1');
  expect([rows().length, byId('kfFriends').children.length]).toEqual([40, 41]);
  expect(document.querySelector('#kavFriends img, #kfPage img')).toBeNull();
});

// beforeEach has loaded one friend, so after the 502 the row must still be there and the event
// must report a length of 1. For Mira the same failure finds nothing to keep: the box stays hidden
// and the page shows the error with the button to retry.
it('keeps the friends through a failure, and tells everybody of each answer', async () => {
  const heard = vi.fn();
  window.addEventListener('kavoron-friends', ({ detail }) => heard(detail.friends?.length));
  answers['friends'] = { ok: false, error: 'Server nicht erreichbar', httpStatus: 502 };
  await reload();
  expect([rows().length, heard.mock.calls]).toEqual([1, [[1]]]);
  // The next user sees none of them.
  setAuthUser({ id: 7, name: 'Mira', email: 'mira@example.org' });
  expect(box().hidden).toBe(true);
  await reload();
  expect([box().hidden, textOf('kfWaiting')]).toEqual([true, 'Server nicht erreichbar Nochmal versuchen']);
});

it('asks on while the program’s window is minimised, but nothing for a page that the browser hides', async () => {
  const { classList } = document.documentElement;
  // Drops the requests that beforeEach has caused, so the counts below belong to this test alone.
  asked = [];
  classList.add('unseen');
  await reload();
  classList.remove('unseen');
  expect(asked).toHaveLength(1);
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await reload();
  hidden.mockRestore();
  // Still one: the reload while the document was hidden has added no request.
  expect(asked).toHaveLength(1);
});

// The race in numbers: 4 unread in total, 3 from friend 2 and 1 from friend 3. Reading friend 2
// leaves 4 - 3 = 1. The answer asked for before that still says 4 and 3, and must not bring them
// back.
it('leaves messages read that were read while the server was still answering', async () => {
  let answer = (_: object) => {};
  const late = {
    ok: true,
    friends: [friend(2, { unread: 3 }), friend(3, { unread: 1 })],
    chat: true,
    chat_unread: 4,
  };
  answers['friends'] = late;
  await reload();
  // Takes the resolver out of the promise, so the test decides when the server answers.
  answers['friends'] = new Promise<object>((resolve) => {
    answer = resolve;
  });
  const reading = reload();
  // Has to come between the start of the reload and its answer; otherwise there would be no race
  // to test.
  window.KavoronFriends?.markRead(2);
  const unread = () => [
    window.KavoronFriends?.data?.chat_unread,
    rows().map(({ className }) => className.includes('unread')),
  ];
  expect(unread()).toEqual([1, [false, true]]);
  answer(late);
  await reading;
  expect(unread()).toEqual([1, [false, true]]);
});

// Three invitations wait. Joining the first is refused, so nobody is followed, yet the card has
// moved on to friend 3. Joining that one succeeds, and the last is declined. The server goes on
// listing all three, so the final reload proves that answered ones stay away.
it('listens along only when the server has taken the answer, and asks about each invitation once', async () => {
  const invitation = (id: number) => ({ id, name: `Freund ${id}`, avatar: null, track: 'Lied', at: 5 });
  friendsAre([friend(2)], { invites: [invitation(2), invitation(3), invitation(4)] });
  await reload();
  const inviter = () =>
    byId('kfInvite').hidden ? undefined : byId('kfInvite').querySelector('bdi')?.textContent;

  answers['invite/answer'] = { ok: false, error: 'Zu spät', httpStatus: 400 };
  click('join');
  await vi.waitFor(() => expect(toasts()).toEqual(['Zu spät']));
  expect([inviter(), vi.mocked(followUser).mock.calls]).toEqual(['Freund 3', []]);

  answers['invite/answer'] = { ok: true };
  click('join');
  await vi.waitFor(() => expect(followUser).toHaveBeenCalledWith(3, 'Freund 3'));
  click('decline');
  await reload();
  expect(inviter()).toBeUndefined();
});

// Columns: what is typed, the server's answer, the message, and what is left in the field. Blank
// and refused input stays for correcting; the field is emptied after every success, also when only
// an info comes back.
it.each([
  ['   ', {}, 'Bitte Code oder E-Mail eingeben', '   '],
  ['KAV-9', { ok: false, error: 'Unbekannt' }, 'Unbekannt', 'KAV-9'],
  [' KAV-9 ', { ok: true, accepted: true, name: 'Nora' }, 'Ihr seid jetzt Freunde mit Nora 🎉', ''],
  ['KAV-9', { ok: true, sent: true, name: 'Nora' }, 'Anfrage an Nora gesendet', ''],
  ['KAV-9', { ok: true, info: 'Ihr seid schon Freunde' }, 'Ihr seid schon Freunde', ''],
])('adds "%s" and says what became of it', async (typed, answer, text, left) => {
  answers['request'] = answer;
  const field = byId('kfAddIn', HTMLInputElement);
  field.value = typed;
  // Must bubble, because the handlers sit on the section around the form, and must be cancelable
  // for preventDefault to take effect.
  field.form?.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
  await vi.waitFor(() => expect(textOf('kfMsg')).toBe(text));
  expect(field.value).toBe(left);
  const sent = asked.filter(([path]) => path.endsWith('/request')).map(([, body]) => body);
  // The body carries the trimmed text, and blank input has sent no request at all.
  expect(sent).toEqual(typed.trim() ? [{ query: typed.trim() }] : []);
});

// Both clicks come before the server can answer. One request and one toast show that the second
// click did nothing.
it('accepts a request once, however often it is pressed, and says why it failed', async () => {
  friendsAre([], { incoming: [{ id: 9, name: 'Nora', avatar: null, at: 1 }] });
  await reload();
  answers['accept'] = { ok: false, error: 'Die Anfrage gibt es nicht mehr' };
  click('accept 9');
  click('accept 9');
  await vi.waitFor(() => expect(toasts()).toEqual(['Die Anfrage gibt es nicht mehr']));
  expect(asked.filter(([path]) => path.endsWith('/accept'))).toHaveLength(1);
});

it('hides what plays here from everybody once the server has agreed', async () => {
  // With the key gone, null after the refusal proves that nothing was written, rather than that an
  // old value happened to fit.
  localStorage.removeItem('kavoron_allow_listeners');
  answers['privacy'] = { ok: false, error: 'Nein' };
  click('privacy none');
  await vi.waitFor(() => expect(toasts()).toEqual(['Nein']));
  expect(localStorage.getItem('kavoron_allow_listeners')).toBeNull();
  answers['privacy'] = { ok: true };
  await vi.waitFor(() => expect(byId('kfPrivacy').querySelector('[aria-busy="true"]')).toBeNull());
  click('privacy none');
  await vi.waitFor(() => expect(localStorage.getItem('kavoron_allow_listeners')).toBe('0'));
});

// One friend for each case, and the first that fits wins. Friend 3 is online and changes from chat
// to invitation once a track plays here; friend 4 is offline and keeps the chat. Friend 2 can be
// heard, which goes before both, and the row with an unread message has no quick button.
it('offers one quick way to a friend: their music, the own music, a message', async () => {
  const quick = () => rows().map((row) => row.querySelector('.kf-quick')?.getAttribute('data-click'));
  friendsAre([
    friend(2, { can_listen: true }),
    friend(3, { online: true }),
    friend(4),
    friend(5, { unread: 1 }),
  ]);
  await reload();
  expect(quick()).toEqual(['listen 2', 'chat 3', 'chat 4', undefined]);
  state.currentTrackName = 'Lied.mp3';
  await reload();
  expect(quick()).toEqual(['listen 2', 'invite 3', 'chat 4', undefined]);
  // The state is shared by the whole file and beforeEach does not reset it, so a track left here
  // would reach later tests.
  state.currentTrackName = null;
});
