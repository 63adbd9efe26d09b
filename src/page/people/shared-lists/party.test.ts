// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { API, page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { endSources, silenceSources, startOwnQueue, startSource } from '../../player/playback/sources';
import { playList } from './list-playback';
import { controlParty, endParty, joinParty, leaveParty } from './party';
import type { PartyState } from './shared-list-records';
import { currentRun, sharedAudioEl, sound } from './shared-player';

const song = { id: 1, track: 'a.mp3', title: 'A', artist: '', added_by_name: '', duration: 100 };
const party = (more: Partial<PartyState> = {}): PartyState => ({
  live: true,
  playing: true,
  position_ms: 5000,
  track: { ...song, stream: '/api/gp/1/stream/1' },
  ...more,
});

const follow = vi.spyOn(sound, 'follow').mockReturnValue();
const showToast = vi.fn();
/** Answers the next questions for the party's state, one after the other; then the last one. */
let answers: (object | Promise<object>)[];
let asked: string[];

const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
/** What the sound was last told. */
const told = () => follow.mock.lastCall?.[1];

function later(): [promise: Promise<object>, answer: (value: object) => void] {
  let resolve = (_: object) => {};
  return [new Promise<object>((done) => (resolve = done)), (value) => resolve(value)];
}

beforeEach(async () => {
  vi.useFakeTimers();
  await leaveParty();
  [asked, answers] = [[], [{ ok: true, party: party() }]];
  provide(state, { audioEl: document.createElement('audio') });
  provide(API, { pause: async () => ({ ok: true }) });
  provide(page, {
    showToast,
    request: answerWith(async (path, { json }) => {
      asked.push(`${path.replace('/api/gp/1/party', '')} ${JSON.stringify(json ?? '')}`);
      if (path.endsWith('/leave')) return { ok: true };
      return answers.length > 1 ? (answers.shift() ?? {}) : (answers[0] ?? {});
    }),
  });
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  await joinParty(1, 'join');
  await pass();
  showToast.mockClear();
});

it('takes half the way of a question for the age of its answer', async () => {
  const [slow, answer] = later();
  answers = [slow, { ok: true, party: party() }];
  await pass(2000);
  await pass(400);
  answer({ ok: true, party: party({ position_ms: 7000 }) });
  await pass();
  expect(performance.now() - (told()?.askedAt ?? 0)).toBe(200);
});

it('lets no slow answer undo what the host has done since, nor bring back a party that was left', async () => {
  const [slow, answer] = later();
  answers = [slow, { ok: true, party: party({ playing: false }) }];
  await pass(2000);
  await controlParty('pause');
  answer({ ok: true, party: party() });
  await pass();
  expect(told()?.isPlaying).toBe(false);

  const [slower, answerLate] = later();
  answers = [slower];
  await pass(2000);
  await leaveParty();
  follow.mockClear();
  answerLate({ ok: true, party: party() });
  await pass(5000);
  expect([follow.mock.calls.length, currentRun()]).toEqual([0, undefined]);
});

it('stays away when other music was chosen before the server answered', async () => {
  await leaveParty();
  const [slow, answer] = later();
  answers = [slow];
  const joined = joinParty(1, 'join');
  await pass();
  playList(2, [{ ...song, playable: true, score: 0, up: 0, my_vote: 0, mine: true }]);
  asked = [];
  answer({ ok: true, party: party() });
  await joined;
  expect([currentRun()?.kind, asked]).toEqual(['list', ['/leave {}']]);

  startOwnQueue();
  expect([currentRun(), sharedAudioEl.hasAttribute('src')]).toEqual([undefined, false]);
});

it('stays away from a broadcast that was opened meanwhile, which has no buttons in the player', async () => {
  await leaveParty();
  const [slow, answer] = later();
  answers = [slow];
  const joined = joinParty(1, 'join');
  await pass();
  const end = vi.fn();
  startSource({ kind: 'onAir', end });
  answer({ ok: true, party: party() });
  await joined;
  expect([currentRun(), end.mock.calls]).toEqual([undefined, []]);
  endSources();
});

it.each([
  ['is over', { ok: true, party: { live: false } }, 'Die Party ist vorbei'],
  ['was deleted with its list', { ok: false, httpStatus: 404, error: 'Weg' }, 'Die Party ist vorbei'],
  ['is out of reach', { ok: false, httpStatus: 0, unanswered: true }, undefined],
])('leaves nothing playing when the party %s, but outlasts an outage', async (_, reply, text) => {
  answers = [reply];
  await pass(2000);
  expect([showToast.mock.lastCall?.[0], currentRun() === undefined]).toEqual([text, text !== undefined]);
});

it('ends for its host even when the server refuses', async () => {
  answers = [{ ok: false, error: 'Nein' }];
  await endParty();
  expect([currentRun(), showToast.mock.lastCall]).toEqual([undefined, ['Nein']]);
});

it('stays silent for what wants silence until the user goes on, and makes room for the own music', async () => {
  silenceSources();
  await pass(4000);
  expect(told()?.isPlaying).toBe(false);
  currentRun()?.toggle();
  expect(told()?.isPlaying).toBe(true);

  asked = [];
  startOwnQueue();
  await pass(4000);
  expect([currentRun(), asked]).toEqual([undefined, []]);
});

it('asks for a song that has failed anew when the user goes on with the list', () => {
  playList(1, [{ ...song, playable: true, score: 0, up: 0, my_vote: 0, mine: true }]);
  const load = vi.spyOn(sharedAudioEl, 'load');
  Object.defineProperty(sharedAudioEl, 'error', { value: {}, configurable: true });
  sharedAudioEl.dispatchEvent(new Event('error'));
  expect([sharedAudioEl.paused, showToast.mock.lastCall]).toEqual([true, ['„A“ lässt sich nicht abspielen']]);
  currentRun()?.toggle();
  expect(load).toHaveBeenCalledOnce();
  Reflect.deleteProperty(sharedAudioEl, 'error');
});
