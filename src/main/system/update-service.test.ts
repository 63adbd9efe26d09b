import { chmod, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { renameWhenFree } from './rename-file';
import { readSignature } from './update-installer';
import { UpdateService } from './update-service';

vi.mock('./rename-file', { spy: true });

const installer = Buffer.concat([Buffer.from('MZ'), Buffer.alloc(300_000)]);
const offered = ['onUpdateAvailable', '1.1.0', ['Neu: Studio']];

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kavoron-update-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
});

interface Wrong {
  description?: object;
  sendInstaller?: (response: ServerResponse) => void;
  /** In place of the server. */
  fetchInstaller?: typeof fetch;
}

async function startUpdates({ description, sendInstaller, fetchInstaller = fetch }: Wrong = {}) {
  const server = createServer((request, response) => {
    if (request.url === '/setup.exe') {
      if (sendInstaller) sendInstaller(response);
      else response.setHeader('Content-Length', installer.length).end(installer);
      return;
    }
    const url = `${address}/setup.exe`;
    const offer = { version_name: '1.1.0', url, size: installer.length, changelog: '- Neu: Studio' };
    response.end(JSON.stringify({ ...offer, ...description }));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close().closeAllConnections());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const announced: unknown[][] = [];
  const started: string[] = [];
  const quit = vi.fn();
  const updates = new UpdateService({
    addresses: [`${address}/description`],
    ownVersion: '1.0.9',
    publisher: 'Kavoron',
    folder,
    fetch: (address, init) => (address.endsWith('.exe') ? fetchInstaller : fetch)(address, init),
    followRedirects: async (address) => address,
    readSignature,
    startInstaller: async (file) => started.push(file),
    quit,
    announce: (...args) => announced.push(args),
  });
  return { updates, announced, started, quit };
}

test('a new version is announced once, and again for those who ask', async () => {
  const { updates, announced } = await startUpdates();
  await updates.check();
  await updates.check();
  expect(announced).toEqual([offered]);
  expect(await updates.checkNow()).toEqual({ ok: true, available: true, version: '1.1.0' });
  expect(announced).toEqual([offered, offered]);
});

test.each([
  ['the own version', { version_name: '1.0.9' }, { ok: true, available: false }],
  ['no version', { version_name: '' }, { ok: true, available: false }],
  ['no installer', { url: '' }, { ok: true, available: true, version: '1.1.0' }],
])('a description with %s announces nothing', async (_, description, answer) => {
  const { updates, announced } = await startUpdates({ description });
  await updates.check();
  expect(await updates.checkNow()).toEqual(answer);
  expect(announced).toEqual([]);
});

test.each<[string, Wrong]>([
  ['is cut short', { description: { size: installer.length + 1 } }],
  ['is an error page', { description: { size: 0 }, sendInstaller: (response) => response.end('<html>') }],
  ['is missing', { sendInstaller: (response) => response.writeHead(404).end() }],
  [
    'lies elsewhere',
    { sendInstaller: (response) => response.writeHead(302, { Location: '/description' }).end() },
  ],
  [
    'comes over plain http, from a name like that of the own computer',
    {
      description: { url: 'http://localhost.music.example/setup.exe' },
      fetchInstaller: async () => new Response(installer),
    },
  ],
  ['has no address', { description: { url: 'setup.exe' } }],
])('an installer that %s is deleted, and offered again', async (_, wrong) => {
  const { updates, announced } = await startUpdates(wrong);
  await updates.check();
  await updates.download();
  expect(announced.at(-1)).toEqual(['onUpdateDownloadProgress', 0]);
  expect(await readdir(folder)).toEqual([]);
  vi.advanceTimersByTime(1500);
  expect(announced.at(-1)).toEqual(offered);
});

test('a download may take its time, but not a minute without a byte', async () => {
  let line: ReadableStreamDefaultController<Uint8Array> | undefined;
  const { updates, announced } = await startUpdates({
    async fetchInstaller(_, { signal } = {}) {
      const body = new ReadableStream<Uint8Array>({
        start(controller) {
          line = controller;
          signal?.addEventListener('abort', () => controller.error(signal.reason));
        },
      });
      return new Response(body, { headers: { 'Content-Length': '100' } });
    },
  });
  await updates.check();
  const downloading = updates.download();
  await expect.poll(() => line).toBeDefined();
  for (const percent of [1, 2, 3]) {
    vi.advanceTimersByTime(59_000);
    line?.enqueue(new Uint8Array(1));
    await expect.poll(() => announced.at(-1)).toEqual(['onUpdateDownloadProgress', percent]);
  }
  vi.advanceTimersByTime(60_000);
  await downloading;
  expect(announced.at(-1)).toEqual(['onUpdateDownloadProgress', 0]);
  expect(await readdir(folder)).toEqual([]);
});

test('an installer that a virus scanner held for too long is not fetched again', async () => {
  const sendInstaller = vi.fn((response: ServerResponse) => void response.end(installer));
  const { updates, announced } = await startUpdates({ sendInstaller });
  vi.mocked(renameWhenFree).mockRejectedValueOnce(new Error('EPERM'));
  await updates.check();
  await updates.download();
  vi.advanceTimersByTime(1500);
  expect(announced.at(-1)).toEqual(offered);

  await updates.download();
  expect(announced.at(-1)).toEqual(['onUpdateReady']);
  expect(sendInstaller).toHaveBeenCalledOnce();
});

/** Windows' own command can't be had everywhere; what stands in its place answers for it. */
describe.skipIf(process.platform === 'win32')('the signature', () => {
  async function answerSignature(script: string): Promise<void> {
    const commands = join(folder, 'System32/WindowsPowerShell/v1.0');
    await mkdir(commands, { recursive: true });
    await writeFile(join(commands, 'powershell.exe'), `#!/bin/sh\n${script}`);
    await chmod(join(commands, 'powershell.exe'), 0o755);
    vi.stubEnv('SystemRoot', folder);
    onTestFinished(() => void vi.unstubAllEnvs());
  }

  test('of the publisher lets the installer start, and the program end', async () => {
    const { updates, announced, started, quit } = await startUpdates();
    await answerSignature(
      `echo "$KAVORON_INSTALLER" > ${folder}/asked; echo '{"status":"Valid","publisher":"Kavoron","version":"1.1.0"}'`,
    );
    await updates.install();
    await updates.check();
    await Promise.all([updates.download(), updates.download()]);
    await updates.download();
    const progress = announced
      .filter(([name]) => name === 'onUpdateDownloadProgress')
      .map(([, percent]) => percent);
    expect(progress.at(-1)).toBe(100);
    expect(progress).toEqual([...new Set(progress)].toSorted((a, b) => Number(a) - Number(b)));
    expect(announced.slice(-2)).toEqual([['onUpdateReady'], ['onUpdateReady']]);

    await updates.install();
    const file = join(folder, 'Kavoron-Update-1.1.0.exe');
    expect(started).toEqual([file]);
    expect((await readFile(file)).equals(installer)).toBe(true);
    expect(await readFile(join(folder, 'asked'), 'utf8')).toBe(`${file}\n`);
    expect(quit).not.toHaveBeenCalled();
    vi.advanceTimersByTime(400);
    expect(quit).toHaveBeenCalledOnce();
  });

  test.each([
    ['that of an old installer', `echo '{"status":"Valid","publisher":"Kavoron","version":"1.0.9.0"}'`],
    ['missing', `echo '{"status":"NotSigned","publisher":""}'`],
    ["another publisher's", `echo '{"status":"Valid","publisher":"Kavoron Ltd"}'`],
    ['that of a changed file', `echo '{"status":"HashMismatch","publisher":"Kavoron"}'`],
    ['not told', 'exit 1'],
  ])('being %s keeps the installer from starting', async (_, script) => {
    const { updates, announced, started, quit } = await startUpdates();
    await answerSignature(script);
    await updates.check();
    await updates.download();
    await updates.install();
    expect(await readdir(folder)).toEqual(['System32']);
    vi.advanceTimersByTime(1500);
    expect(announced.at(-1)).toEqual(offered);
    expect(started).toEqual([]);
    expect(quit).not.toHaveBeenCalled();
  });
});
