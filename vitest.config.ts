import { configDefaults, defineConfig } from 'vitest/config';

/** The songs are tones of their length: nobody listens. */
const env = { KAVORON_PRACTICE_TONES: '1' };

export default defineConfig({
  test: {
    // What a working test prints would only hide the rest.
    silent: 'passed-only',
    projects: [
      {
        test: {
          name: 'units',
          include: ['{src,dev}/**/*.test.ts'],
          // The stand-in for Electron runs on Linux only.
          exclude: [...configDefaults.exclude, ...(process.platform === 'linux' ? [] : ['dev/electron/**'])],
          setupFiles: 'test/forget-timers.ts',
          env,
          testTimeout: 20_000,
          // Some import the whole page first, which a busy machine takes long for.
          hookTimeout: 120_000,
        },
      },
      {
        test: {
          name: 'program',
          include: ['test/**/*.test.ts'],
          runner: 'test/runner.ts',
          env,
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
          // A machine that is short of time can spoil any of them; `npm test` names those that needed it.
          retry: 1,
          // Each of these runs a whole program with windows and sound: more at once only wait for each other.
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
