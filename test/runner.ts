/** Runs the tests of the program so that something can end one at once, with its own failure. */
import { type RunnerTestCase, TestRunner } from 'vitest';

declare global {
  /** Ends the test that runs. A global, since tests don't share their modules with the runner. */
  var endTest: (failure: Error) => void;
}

/** Before the first test there is none to end, and the whole file fails. */
globalThis.endTest = (failure) => {
  throw failure;
};

export default class extends TestRunner {
  async runTask(test: RunnerTestCase): Promise<void> {
    const ended = new Promise<never>((_, reject) => {
      globalThis.endTest = reject;
    });
    await Promise.race([TestRunner.getTestFn(test)(), ended]);
  }
}
