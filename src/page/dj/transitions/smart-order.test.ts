// @vitest-environment happy-dom
import { beforeEach, expect, it, test, vi } from 'vitest';
import { API, page, provide, state } from '../../core/page';
import type { MixAnalysis, MixMatch } from '../../facades/dj';
import '../../modules';
import { analysisOf } from '../analysis/analysis';
import { trackMatch } from '../analysis/measure/track-match';
import type { SmartPlan } from './plan-mix';
import { maybeReorder } from './smart-order';
import { deferred, engine, locked } from './transition-state';

vi.mock(import('../analysis/analysis'), { spy: true });
vi.mock(import('../analysis/measure/track-match'), { spy: true });

const QUEUE = ['now.mp3', 'A.mp3', 'B.mp3', 'C.mp3', 'D.mp3'];
const showToast = vi.fn();

/** How well each song of the queue follows the current one; those without a number aren't analysed. */
function follow(scores: readonly (number | null)[]): void {
  const scoreOf = (name: string) => scores[QUEUE.indexOf(name) - 1];
  vi.mocked(analysisOf).mockImplementation((name) =>
    name === QUEUE[0] || scoreOf(name) ? ({ name } as unknown as MixAnalysis) : null,
  );
  vi.mocked(trackMatch).mockImplementation((_, next) => {
    const { name } = next as unknown as { name: string };
    return { score: scoreOf(name), tempo: 0.9, key: 0.5, style: 1, energy: 1 } as MixMatch;
  });
}

beforeEach(() => {
  showToast.mockClear();
  provide(page, { showToast, renderQueuePanel() {} });
  provide(API, { updateQueue: async () => ({ ok: true }) });
  Object.assign(state, { currentQueue: [...QUEUE], currentIndex: 0, currentTrackName: QUEUE[0] });
  Object.assign(state, { repeatMode: 'off', shuffleOn: false });
  Object.assign(engine, { orderedFor: null, anDoneFor: QUEUE[0], plan: null, planKey: null });
  deferred.clear();
  locked.clear();
  vi.unstubAllGlobals();
});

test.for([
  { scores: [0.6, 0.75, 0.8], next: 'A' },
  { scores: [0.6, 0.8, 0.7], next: 'B' },
  { scores: [0.3, 0.4, 0.9], next: 'C' },
  { scores: [0.3, 0.3, 0.3, 1], next: 'A', when: 'the best lies too far ahead' },
  { scores: [null, 0.8, 0.9], next: 'A', when: 'the next song is unknown' },
  { scores: [0.3, null, 0.9], next: 'C' },
  { scores: [0.3, 0.9], next: 'A', when: 'the user put it there', prepare: () => locked.add('A.mp3') },
  { scores: [0.3, 0.9], next: 'A', when: 'it has waited twice', prepare: () => deferred.set('A.mp3', 2) },
  {
    scores: [0.3, 0.9],
    next: 'A',
    when: 'another device plays',
    prepare: () => vi.stubGlobal('KavoronConnect', { state: { controlling: { name: 'Handy' } } }),
  },
  {
    scores: [0.3, 0.9],
    next: 'A',
    when: 'its mix is near',
    prepare: () =>
      Object.assign(engine, { planKey: 'now.mp3→A.mp3', plan: { start: 7, rampStart: 0 } as SmartPlan }),
  },
])('after matches of $scores, $next comes next $when', ({ scores, next, prepare }) => {
  follow(scores);
  prepare?.();
  maybeReorder();
  expect(state.currentQueue[1]).toBe(`${next}.mp3`);
  expect([...state.currentQueue].sort()).toEqual([...QUEUE].sort());
});

it('says why, counts who had to wait, and tries once for each song', () => {
  follow([0.3, 0.4, 0.9]);
  maybeReorder();
  expect(showToast.mock.calls).toEqual([
    ['✦ Smart-DJ: „C“ kommt als Nächstes – passendes Tempo + gleicher Stil'],
  ]);
  expect([...deferred]).toEqual([
    ['A.mp3', 1],
    ['B.mp3', 1],
  ]);
  follow([0.9, 0.1, 0.1]);
  maybeReorder();
  expect(state.currentQueue[1]).toBe('C.mp3');
});
