// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { endSources, isRunning, startOwnQueue } from '../../player/playback/sources';
import { setBroadcasting, setObsBroadcasting } from '../on-air/own-broadcast';
import { closeBroadcast, watchBroadcast, watchedDj } from './live-player';

const showToast = vi.fn();
/**
 * What the server says, by the id of the DJ. A test may change an entry midway, and the next
 * request gets the new one; a promise holds the answer back.
 */
let answers: Record<number, object | Promise<object>>;

const broadcast = (id: number, more = {}) => ({
  ok: true,
  live: true,
  ready: false,
  title: 'Abendset',
  dj: { id, name: `DJ ${id}` },
  ...more,
});
const text = (selector: string) => document.querySelector(`.oa-player ${selector}`)?.textContent?.trim();
/**
 * Does nothing where the button is missing, so a wrong action name shows only in the expectations
 * after it.
 */
const press = (action: string) =>
  document.querySelector<HTMLElement>(`.oa-player [data-click="${action}"]`)?.click();
/**
 * The asynchronous variant also lets promises settle between timers, without which no answer would
 * reach the player.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeAll(() => {
  provide(state, { audioEl: new Audio() });
  // The test needs no drawing, so canvases give no context here.
  HTMLCanvasElement.prototype.getContext = () => null;
});
beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  answers = {};
  // A path with "watch/2" gets answers[2]. Without an entry, or with a path of another kind, the
  // request fails without giving a reason.
  provide(page, {
    showToast,
    request: answerWith((path) => answers[Number(/watch\/(\d+)/.exec(path)?.[1])] ?? { ok: false }),
  });
  // The user has id 1, so DJs 2 and 3 are strangers, while DJ 1 is the user's own broadcast.
  setAuthUser({ id: 1, name: 'Lena', email: '' });
});
afterEach(() => {
  // Closed while the clock is still the fake one, on which the player's timers were set.
  closeBroadcast();
  setBroadcasting(false);
  vi.useRealTimers();
});

it('shows the DJ who was opened last, whoever answers last', async () => {
  let answerLate = (_: object) => {};
  answers[2] = new Promise((resolve) => {
    answerLate = resolve;
  });
  answers[3] = broadcast(3);
  watchBroadcast(2);
  watchBroadcast(3);
  await pass(10);
  // The answer for DJ 2 comes when DJ 3 already shows, and must change nothing.
  answerLate(broadcast(2));
  await pass(10);
  expect([watchedDj(), document.querySelectorAll('.oa-player').length, text('.oa-top bdi')]).toEqual([
    3,
    1,
    'DJ 3',
  ]);
});

it('says why nothing comes, and later keeps what it has', async () => {
  answers[2] = { ok: false, error: 'Server nicht erreichbar' };
  watchBroadcast(2);
  await pass(10);
  expect(text('.oa-message')).toBe('Server nicht erreichbar');
  answers[2] = broadcast(2);
  await pass(4000);
  expect(text('.oa-message')).toBe('Der DJ startet gerade …');
  // This failure brings no reason and comes after a good answer, so both the message and the name
  // stay.
  answers[2] = { ok: false };
  await pass(4000);
  expect([text('.oa-message'), text('.oa-top bdi')]).toEqual(['Der DJ startet gerade …', 'DJ 2']);
});

it('says goodbye at the end; a small window closes', async () => {
  // The toasts add up over both rounds, as they are cleared only between tests; the large player
  // must therefore end without one. It stays open with its goodbye, while the small one closes and
  // leaves the notice to a toast.
  for (const isSmall of [false, true]) {
    answers[2] = broadcast(2);
    watchBroadcast(2);
    await pass(10);
    if (isSmall) press('shrink');
    answers[2] = { ok: true, live: false };
    await pass(4000);
    expect([watchedDj(), showToast.mock.calls.flat()]).toEqual(
      isSmall ? [undefined, ['Der Live-Stream ist beendet.']] : [2, []],
    );
    if (!isSmall) expect(text('.oa-message')).toContain('Danke fürs Zuschauen!');
  }
});

it('opens the stream anew when the picture stands still, since the DJ may have begun another one', async () => {
  const streamed = () => document.querySelector<HTMLVideoElement>('.oa-player video')?.src;
  answers[2] = broadcast(2, { ready: true, hls: 'https://example.org/1.m3u8' });
  watchBroadcast(2);
  await vi.waitFor(() => expect(streamed()).toBe('https://example.org/1.m3u8'));
  answers[2] = broadcast(2, { ready: true, hls: 'https://example.org/2.m3u8' });
  // No video really plays here, so the picture counts as standing still, and the time is long
  // enough for the new address to be taken up.
  await pass(20_000);
  expect(streamed()).toBe('https://example.org/2.m3u8');
});

it('closes when other music starts, and says so only then', () => {
  watchBroadcast(2);
  // Ending all sources closes the player silently; only the user's own queue, started below,
  // explains itself.
  endSources();
  expect([watchedDj(), showToast.mock.calls]).toEqual([undefined, []]);
  watchBroadcast(2);
  startOwnQueue();
  const notice = 'Live-Stream geschlossen – du hörst jetzt deine Musik';
  expect([watchedDj(), showToast.mock.calls]).toEqual([undefined, [[notice]]]);
});

it('does not show DJs the broadcast that this program sends', () => {
  setBroadcasting(true);
  watchBroadcast(1);
  expect([watchedDj(), showToast.mock.calls.length]).toEqual([undefined, 1]);
});

it.each([setBroadcasting, setObsBroadcasting])(
  'is silent beside the music of a user who is live',
  (goLive) => {
    // Being live changes what startOwnQueue does: instead of closing the broadcast, it leaves it
    // open at 0 %.
    goLive(true);
    watchBroadcast(2);
    startOwnQueue();
    const found = () => [watchedDj(), isRunning('onAir'), text('.oa-percent')];
    expect(found()).toEqual([2, false, '0 %']);
    // Turns the sound on beside the user's music, without making the broadcast the running source.
    press('mute');
    expect(found()).toEqual([2, false, '90 %']);
    // Also resets the state for later tests, since afterEach does so only for setBroadcasting.
    goLive(false);
    // Off the air, the first press mutes and the second brings the sound back; the broadcast then
    // counts as the running source.
    press('mute');
    press('mute');
    expect(found()).toEqual([2, true, '90 %']);
    // As it is read out.
    expect(document.querySelector('[data-input="volume"]')?.ariaValueText).toBe('90 %');
  },
);
