// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

/** As the browser: an element belongs to the first chain that asks for it. */
const taken = new Set<HTMLMediaElement>();
const wires: [from: object, to: object][] = [];
class Node {
  gain = { value: 0 };
  frequencyBinCount = 1;
  connect(to: object): object {
    wires.push([this, to]);
    return to;
  }
}
for (const name of ['GainNode', 'BiquadFilterNode', 'DynamicsCompressorNode', 'AnalyserNode']) {
  vi.stubGlobal(name, Node);
}
vi.stubGlobal(
  'AudioContext',
  class extends EventTarget {
    state = 'running';
    async resume(): Promise<void> {
      this.state = 'running';
    }
    async suspend(): Promise<void> {
      this.state = 'suspended';
    }
    createMediaElementSource(element: HTMLMediaElement): Node {
      if (taken.has(element)) throw new DOMException('already connected', 'InvalidStateError');
      taken.add(element);
      return new Node();
    }
  },
);

import { state } from '../../core/page';
import { ensureAudioGraph, joinChain } from './audio-chain';
import { holdChain } from './chain-rest';

it('takes an element in once, at the equalizer or where it wants, and does without one that is taken', () => {
  const [first, second, foreign] = [new Audio(), new Audio(), new Audio()];
  taken.add(foreign);
  const filter = new Node() as unknown as AudioNode;
  const source = joinChain(first);
  expect(joinChain(first)).toBe(source);
  expect(wires.filter(([from]) => from === source)).toEqual([[source, state.eqPreampGain]]);
  expect(wires).toContainEqual([joinChain(second, filter), filter]);
  expect(joinChain(foreign)).toBeUndefined();
  expect([state.audioEl, first, second].map(({ crossOrigin }) => crossOrigin)).toEqual(
    Array(3).fill('anonymous'),
  );
});

it('takes the radio in as soon as there is one', () => {
  ensureAudioGraph();
  const sources = () => wires.filter(([, to]) => to === state.eqPreampGain).length;
  const before = sources();
  state.radioAudioEl = new Audio();
  for (const _ of ['first', 'again']) ensureAudioGraph();
  expect(sources()).toBe(before + 1);
});

it('rests once nothing has sounded for a while, and nobody holds it', () => {
  vi.useFakeTimers();
  ensureAudioGraph();
  const station = new Audio();
  joinChain(station);
  const seen: (string | undefined)[] = [];
  const after = (change: () => void) => {
    change();
    vi.advanceTimersByTime(10_000);
    seen.push(state.audioCtx?.state);
  };
  let letGo = () => {};
  after(() => {});
  after(() => station.dispatchEvent(new Event('play')));
  after(() => {
    letGo = holdChain();
    station.dispatchEvent(new Event('pause'));
  });
  after(() => letGo());
  after(() => state.audioEl.dispatchEvent(new Event('play')));
  expect(seen).toEqual(['suspended', 'running', 'running', 'suspended', 'running']);
  vi.useRealTimers();
});
