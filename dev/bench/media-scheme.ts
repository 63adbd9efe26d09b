/** How fast a page gets a cached song, against the same file from a plain file server. */
import { randomBytes } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import type { Page } from 'playwright-core';
import { startProgram } from '../program';
import { type BenchRow, median } from './row';

const FILE_BYTES = 30 * 2 ** 20;
const RANGE_BYTES = 2 ** 20;
const ROUNDS = 7;
const TRACK = 'Band - Lied.wav';

export async function benchMediaScheme(): Promise<BenchRow[]> {
  const fileServer = await startFileServer();
  const program = await startProgram({ server: fileServer.address });
  try {
    const page = await program.page('main');
    await page.waitForFunction(() => 'DesktopBridge' in window);
    await page.evaluate((track) => window.DesktopBridge?.prefetchTracks(1, [track], ''), TRACK);
    await page.waitForFunction(async () => (await window.DesktopBridge?.mediaCacheInfo())?.count === 1);

    const path = encodeURIComponent(TRACK);
    const scheme = `kavoron-media://track/1/${path}`;
    const plain = `${fileServer.address}/api/library/file/${path}`;
    const compare = async (name: string, rangeBytes: number): Promise<BenchRow> => {
      const [ours, theirs]: [number[], number[]] = [[], []];
      // They take turns, so that a busy moment strikes both.
      for (let round = 0; round < ROUNDS; round++) {
        ours.push(await bytesPerSecond(page, scheme, rangeBytes));
        theirs.push(await bytesPerSecond(page, plain, rangeBytes));
      }
      return { name, ratio: median(ours) / median(theirs), limit: 0.8 };
    };
    return [
      await compare('cached song, whole', FILE_BYTES),
      await compare('cached song, in ranges', RANGE_BYTES),
    ];
  } finally {
    await program.close();
    await fileServer.stop();
  }
}

/** Reads the file in the page, in ranges of the given size, or at once when they are as long as the file. */
function bytesPerSecond(page: Page, address: string, rangeBytes: number): Promise<number> {
  return page.evaluate(
    async ({ address, rangeBytes, fileBytes }) => {
      const isWhole = rangeBytes === fileBytes;
      const startedAt = performance.now();
      for (let first = 0; first < fileBytes; first += rangeBytes) {
        const headers = isWhole ? {} : { Range: `bytes=${first}-${first + rangeBytes - 1}` };
        const { body, status } = await fetch(address, { headers, cache: 'no-store' });
        const reader = body?.getReader();
        let received = 0;
        for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
          received += piece.value.length;
        }
        if (status !== (isWhole ? 200 : 206) || received !== rangeBytes) {
          throw new Error(`${address}: status ${status}, ${received} bytes`);
        }
      }
      return (fileBytes * 1000) / (performance.now() - startedAt);
    },
    { address, rangeBytes, fileBytes: FILE_BYTES },
  );
}

/** Serves one file, whatever the path; the program takes it for the server's. */
async function startFileServer() {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-bench-'));
  const file = join(folder, 'song');
  await writeFile(file, randomBytes(FILE_BYTES));
  const server = createServer((request, response) => {
    const [, first = 0, last = FILE_BYTES - 1] = /(\d+)-(\d+)/.exec(request.headers.range ?? '') ?? [];
    response.writeHead(request.headers.range ? 206 : 200, {
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Allow-Headers': '*',
      'Content-Length': Number(last) + 1 - Number(first),
    });
    if (request.method === 'OPTIONS') response.end();
    else
      pipeline(createReadStream(file, { start: Number(first), end: Number(last) }), response).catch(() => {});
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async stop(): Promise<void> {
      server.close().closeAllConnections();
      await rm(folder, { recursive: true });
    },
  };
}
