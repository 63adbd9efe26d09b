// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { openSound } from './live-sound';

let context: Context;
class Node {
  gain = {};
  connect = () => this;
}
class Context extends EventTarget {
  state = 'running';
  createMediaElementSource = () => new Node();
  constructor() {
    super();
    context = this;
  }
  async resume(): Promise<void> {
    this.state = 'running';
  }
  async suspend(): Promise<void> {
    this.state = 'suspended';
  }
}

it('is heard although the sound output failed before the DJ began', async () => {
  vi.useFakeTimers();
  Object.assign(window, { AudioContext: Context, AnalyserNode: Node, GainNode: Node });
  const video = document.createElement('video');
  video.canPlayType = () => '';
  openSound(video, new AbortController().signal, false);
  context.state = 'suspended';
  context.dispatchEvent(new Event('statechange'));
  await vi.advanceTimersByTimeAsync(5000);
  video.dispatchEvent(new Event('play'));
  expect(context.state).toBe('running');
  vi.useRealTimers();
});
