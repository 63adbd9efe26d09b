import { expect, onTestFinished, test, vi } from 'vitest';

const switches = vi.hoisted(() => new Set<string>());
vi.mock('electron', () => ({
  app: { commandLine: { appendSwitch: (name: string) => switches.add(name) } },
  protocol: { registerSchemesAsPrivileged: () => {} },
}));

test.each([
  [undefined, true],
  ['0', true],
  ['true', true],
  ['1', false],
])('with KAVORON_SAFE_GPU=%s drawing on the graphics card is forced: %s', async (value, isForced) => {
  vi.stubEnv('KAVORON_SAFE_GPU', value);
  onTestFinished(() => void vi.unstubAllEnvs());
  switches.clear();
  vi.resetModules();
  const { configureWebEngine } = await import('./web-engine');
  configureWebEngine();
  expect(switches.has('ignore-gpu-blocklist')).toBe(isForced);
  expect(switches.has('disable-renderer-backgrounding')).toBe(true);
});
