// @vitest-environment happy-dom
import { beforeEach, describe, expect, it } from 'vitest';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { endSources, isRunning, startSource } from '../playback/sources';
import { playFrom } from '../playback/transport';
import { changeQueue, enqueue, moveInQueue, playQueue, removeFromQueue } from './change-queue';
import { replaceInQueue, toggleShuffle } from './shuffle-and-repeat';

/** What the page's state held when the player was called. */
let told: [operation: string, base: string, queue: string, index: number][] = [];
const note = (operation: string) => async () => {
  const { baseQueue, currentQueue, currentIndex } = state;
  told.push([operation, baseQueue.join(''), currentQueue.join(''), currentIndex]);
  return { ok: true };
};
// Another device plays: nothing passes on to the page's own player.
provide(API, { setQueue: note('setQueue'), updateQueue: note('updateQueue') });
provide(page, { renderQueuePanel() {}, renderNowPlaying: async () => {} });

beforeEach(() => {
  endSources();
  told = [];
  Object.assign(state, { shuffleOn: false, baseQueue: [], currentQueue: [], currentIndex: -1 });
});

it('has changed the page before the player hears of it, though the player passes nothing on', async () => {
  await enqueue('A', 'end');
  await enqueue(['C', 'D'], 'end');
  await enqueue('B', 'next');
  await moveInQueue(3, 0);
  await removeFromQueue(3);
  await playQueue([...'XY'], 1);
  expect(told).toEqual([
    ['setQueue', 'A', 'A', 0],
    ['updateQueue', 'ACD', 'ACD', 0],
    ['updateQueue', 'ABCD', 'ABCD', 0],
    ['updateQueue', 'DABC', 'DABC', 1],
    ['updateQueue', 'DAB', 'DAB', 1],
    ['setQueue', 'XY', 'XY', 1],
  ]);
});

it.each([
  ['ABC', 1, 'ABXCY'],
  ['', -1, 'XY'],
])("keeps what is added to the queue '%s' until a friend's music is over", async (queue, index, longer) => {
  Object.assign(state, { baseQueue: [...queue], currentQueue: [...queue], currentIndex: index });
  startSource({ kind: 'along', end() {}, served: {} });
  state.currentQueue = ['F'];
  await enqueue('X', 'next');
  await enqueue('Y', 'end');
  expect([told, state.currentQueue, isRunning('along')]).toEqual([[], ['F'], true]);
  endSources();
  const { baseQueue, currentQueue, currentIndex } = state;
  expect([baseQueue.join(''), currentQueue.join('')]).toEqual([longer, longer]);
  expect(currentIndex).toBe(Math.max(0, index));
});

it("plays on in the own queue after a friend's track stood in its place", async () => {
  await playQueue([...'ABC'], 1);
  startSource({ kind: 'along', end() {}, served: {} });
  Object.assign(state, { currentTrackName: 'F', currentQueue: ['F'], currentIndex: 0 });
  endSources();
  await playFrom(state.currentIndex);
  expect(told.at(-1)).toEqual(['setQueue', 'ABC', 'ABC', 1]);
});

describe('when shuffle ends, the queue', () => {
  /** ABCDEF, shuffled, with B playing. */
  const shuffled = () => {
    const queue = [...'BEAFCD'];
    Object.assign(state, { shuffleOn: true, baseQueue: [...'ABCDEF'], currentQueue: queue, currentIndex: 0 });
  };
  it.each<[string, change: () => unknown, order: string, current: string]>([
    ['gets its order back', () => {}, 'ABCDEF', 'B'],
    ['keeps what was put next', () => enqueue('X', 'next'), 'ABXCDEF', 'B'],
    ['keeps what was put at the end', () => enqueue(['X', 'Y'], 'end'), 'ABCDEFXY', 'B'],
    ['keeps a song that stands there twice', () => enqueue('A', 'end'), 'ABCDEFA', 'B'],
    ['lacks what was removed', () => removeFromQueue(3), 'ABCDE', 'B'],
    ['has what was moved behind the same song', () => moveInQueue(4, 2), 'ABDECF', 'B'],
    ['follows a renamed track', () => replaceInQueue('C', 'Z'), 'ABZDEF', 'B'],
    ['keeps the track that plays, deleted or not', () => replaceInQueue('B'), 'BACDEF', 'B'],
    [
      'is right though the player alone was told',
      () => Object.assign(state, { currentQueue: [...'XEB'], currentIndex: 0 }),
      'XBE',
      'X',
    ],
  ])('%s', async (_, change, order, current) => {
    shuffled();
    await change();
    toggleShuffle();
    const { currentQueue, currentIndex, baseQueue } = state;
    expect([currentQueue.join(''), currentQueue[currentIndex]]).toEqual([order, current]);
    expect(baseQueue).toEqual(currentQueue);
  });

  it('has the order that was made by hand before it was shuffled', async () => {
    await playQueue([...'ABCD'], 2);
    await changeQueue([...'DCBA'], 1);
    toggleShuffle();
    expect(state.currentQueue[state.currentIndex]).toBe('C');
    toggleShuffle();
    expect([state.currentQueue.join(''), state.currentIndex]).toEqual(['DCBA', 1]);
  });
});
