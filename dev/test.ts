/**
 * `npm test`: types, lint, build and all tests, with one summary at the end.
 * `npm test -- queue` builds and runs only the test files whose path holds "queue".
 */
import { spawn } from 'node:child_process';
import { readdir, readFile, rm } from 'node:fs/promises';
import { messageOf } from '../src/shared/message-of';
import { findChromium } from './electron/chromium';
import { electronBinary, standIn } from './program';

const filters = process.argv.slice(2);
const results = '.cache/test-results.json';
/** Somebody watches the dots; a log gets the failures and the sums, without colours. */
const isWatched = process.stdout.isTTY;

interface Step {
  name: string;
  ok: boolean;
  seconds: number;
}
const steps: Step[] = [];

/** Runs a tool of the project; what it prints shows when it fails. With `live` all but its errors shows at once. */
async function step(name: string, tool: string, args: string[], live = false): Promise<boolean> {
  const startedAt = performance.now();
  const child = spawn(`node_modules/.bin/${tool}`, args, {
    stdio: ['ignore', live ? 'inherit' : 'pipe', 'pipe'],
    env: { ...(!isWatched && { NO_COLOR: '1' }), ...process.env },
    shell: process.platform === 'win32',
  });
  const printed: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (data: Buffer) => printed.push(data));
  const ok = await new Promise<boolean>((resolve) => child.once('close', (code) => resolve(code === 0)));
  if (!ok) process.stdout.write(Buffer.concat(printed));
  steps.push({ name, ok, seconds: (performance.now() - startedAt) / 1000 });
  return ok;
}

const isWanted = (file: string) => filters.length === 0 || filters.some((filter) => file.includes(filter));

/** What keeps the program from starting. Each of its tests would say it at length. */
async function obstacle(): Promise<string | undefined> {
  const tests = await readdir('test');
  if (electronBinary() !== standIn || !tests.some((file) => isWanted(`test/${file}`))) return undefined;
  try {
    findChromium();
    return undefined;
  } catch (failure) {
    return messageOf(failure);
  }
}

async function runTests(): Promise<void> {
  if (!(await step('build', 'electron-vite', ['build', '--logLevel', 'warn']))) return;
  const reporters = [
    `--reporter=${isWatched ? 'dot' : 'minimal'}`,
    '--reporter=json',
    `--outputFile.json=${results}`,
  ];
  const missing = await obstacle();
  const projects = missing ? ['--project=units', '--passWithNoTests'] : [];
  await step('tests', 'vitest', ['run', ...projects, ...reporters, ...filters], true);
  if (missing) steps.push({ name: `program: ${missing}`, ok: false, seconds: 0 });
}

await rm(results, { force: true });
if (filters.length === 0) {
  await Promise.all([
    step('types of the page', 'tsc', ['-p', 'tsconfig.page.json']),
    step('types of the rest', 'tsc', ['-p', 'tsconfig.node.json']),
    step('layout', 'tsx', ['dev/lint/layout.ts']),
    step('lint and format', 'biome', ['ci', '--colors=off', '--error-on-warnings', '.']),
    // Only tells what dictionaries lack.
    step('texts', 'tsx', ['dev/texts/german-texts.ts', '--check'], true),
  ]);
}
await runTests();

console.log();
for (const { name, ok, seconds } of steps) console.log(`${ok ? '✓' : '✗'} ${name} (${seconds.toFixed(1)} s)`);
const counts = await readFile(results, 'utf8').then(JSON.parse, () => ({}));
console.log(`\n${counts.numPassedTests ?? 0} passed, ${counts.numFailedTests ?? 0} failed`);
for (const { assertionResults } of counts.testResults ?? []) {
  for (const { status, fullName, failureMessages } of assertionResults) {
    if (status === 'passed' && failureMessages.length) {
      console.log(`\nOnly at the second try: ${fullName}\n${failureMessages[0]}`);
    }
  }
}
if (!steps.every(({ ok }) => ok)) process.exitCode = 1;
