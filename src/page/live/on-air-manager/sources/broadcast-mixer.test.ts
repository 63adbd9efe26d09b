// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

class Node {
  gain = { value: 1, setTargetAtTime: (level: number) => (this.gain.value = level) };
  frequencyBinCount = 1;
  constructor(readonly context: object) {}
  connect = (to: object) => to;
  disconnect = () => {};
}
let isTaken = true;
class Context extends EventTarget {
  state = 'running';
  currentTime = 0;
  async resume(): Promise<void> {
    this.state = 'running';
  }
  async suspend(): Promise<void> {
    this.state = 'suspended';
  }
  async close(): Promise<void> {
    this.state = 'closed';
  }
  createMediaElementSource = () => {
    if (isTaken) throw new DOMException('already connected', 'InvalidStateError');
    return new Node(this);
  };
}
vi.stubGlobal('AudioContext', Context);
for (const kind of ['Gain', 'BiquadFilter', 'DynamicsCompressor', 'Analyser', 'MediaStreamAudioSource']) {
  vi.stubGlobal(`${kind}Node`, Node);
}
vi.stubGlobal('MediaStreamAudioDestinationNode', Node);

import { state } from '../../../core/page';
import { manager } from '../manager-state';
import { applyMix, joinMix, leaveMix, setupMix } from './broadcast-mixer';

const sound = () => ({ getAudioTracks: () => [{}] }) as unknown as MediaStream;

it('gets the music as soon as there is some, and takes along what runs, but not under a broadcast', () => {
  const first = setupMix();
  manager.mic = sound();
  joinMix('mic');
  expect([first.music, setupMix() === first]).toEqual([false, true]);

  isTaken = false;
  manager.sid = 7;
  expect(setupMix()).toBe(first);
  manager.sid = null;
  const mix = setupMix();
  expect(mix).not.toBe(first);
  expect([mix.music, mix.ctx, first.ctx.state]).toEqual([true, state.audioCtx, 'closed']);
  expect((mix.srcMic as unknown as Node).context).toBe(state.audioCtx);
  expect(setupMix()).toBe(mix);
});

it('mutes the music while the sound of the whole PC holds it, and keeps the chain awake for a capture', () => {
  vi.useFakeTimers();
  const mix = setupMix();
  const levels = () => {
    applyMix();
    return [mix.musicGain.gain.value, mix.scrGain.gain.value];
  };
  expect(levels()).toEqual([1, 1]);
  manager.pc = sound();
  joinMix('pc');
  leaveMix('mic');
  vi.advanceTimersByTime(60_000);
  expect([levels(), mix.ctx.state]).toEqual([[0, 1], 'running']);
  manager.pc = null;
  leaveMix('pc');
  vi.advanceTimersByTime(60_000);
  expect([levels(), mix.ctx.state]).toEqual([[1, 1], 'suspended']);
});
