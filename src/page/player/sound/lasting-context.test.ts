import { expect, it, vi } from 'vitest';
import { openAudioContext } from './lasting-context';

let hasOutput = true;
/** As Chromium's: a start that fails is an error without a change of state, and nothing starts again until a stop. */
class Context extends EventTarget {
  state = 'suspended';
  private isStarted = false;
  private refuse = (_: Error) => {};
  private tell = (type: string) => this.dispatchEvent(new Event(type));
  async resume(): Promise<void> {
    if (this.isStarted) return;
    this.isStarted = true;
    await Promise.resolve();
    if (!hasOutput) {
      this.tell('error');
      return new Promise((_, reject) => (this.refuse = reject));
    }
    this.state = 'running';
    this.tell('statechange');
  }
  async suspend(): Promise<void> {
    this.isStarted = false;
    this.state = 'suspended';
  }
  async close(): Promise<void> {
    this.state = 'closed';
    this.refuse(new Error('closed before it could start'));
  }
  fail(): void {
    hasOutput = this.isStarted = false;
    this.tell('error');
    this.state = 'suspended';
    this.tell('statechange');
  }
}

it('sounds again when the output is back, however long that takes, if something is to sound by then', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', Context);
  let plays = true;
  const context = openAudioContext(() => plays) as unknown as Context;
  await context.resume();
  context.fail();
  await vi.advanceTimersByTimeAsync(60_000);
  hasOutput = true;
  await vi.advanceTimersByTimeAsync(2000);
  expect(context.state).toBe('running');

  context.fail();
  await vi.advanceTimersByTimeAsync(5000);
  plays = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect([context.state, vi.getTimerCount()]).toEqual(['suspended', 0]);
  hasOutput = plays = true;
  await context.resume();
  expect(context.state).toBe('running');

  // Whoever closes it meanwhile is told of no failure.
  context.fail();
  await vi.advanceTimersByTimeAsync(5000);
  await context.close();
  await vi.advanceTimersByTimeAsync(5000);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
