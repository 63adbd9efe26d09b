/** What the practice server sends: any body with its type, in whole, as a byte range, or cut off half-way. */

import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as wait } from 'node:timers/promises';

export interface Content {
  type: string;
  /** Absent for a body without an end, such as a radio station's. */
  size?: number;
  /** The bytes from `start` up to, but without, `end`. */
  read(start: number, end: number): Readable;
  /** Changes whenever the bytes change, so that a client can go on with a file that it holds in part. */
  tag?: string;
  status?: number;
  headers?: Readonly<Record<string, string>>;
}

const types: Readonly<Record<string, string>> = {
  '.aac': 'audio/aac',
  '.css': 'text/css; charset=utf-8',
  '.flac': 'audio/flac',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.m4a': 'audio/mp4',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/** The media type that a file's name tells. */
export const typeOf = (name: string): string =>
  types[extname(name).toLowerCase()] ?? 'application/octet-stream';

export function bytesContent(bytes: Buffer, type: string, status = 200): Content {
  return {
    type,
    status,
    size: bytes.length,
    read: (start, end) => Readable.from([bytes.subarray(start, end)], { objectMode: false }),
  };
}

export const textContent = (text: string, type: string, status = 200): Content =>
  bytesContent(Buffer.from(text), `${type}; charset=utf-8`, status);

export const jsonContent = (record: object, status = 200): Content =>
  textContent(JSON.stringify(record), 'application/json', status);

export const redirect = (address: string): Content => ({
  ...textContent('', 'text/plain', 302),
  headers: { Location: address },
});

export async function fileContent(path: string): Promise<Content> {
  const { size, mtimeMs } = await stat(path);
  return {
    type: typeOf(path),
    size,
    tag: `"${size}-${mtimeMs}"`,
    read: (start, end) => (end > start ? createReadStream(path, { start, end: end - 1 }) : Readable.from([])),
  };
}

/** The first and the last byte that a range header names; 'none' when the content hasn't got them. */
function readRange(
  header: string | undefined,
  size: number,
): { start: number; end: number } | 'whole' | 'none' {
  const [, first = '', last = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (first === '' && last === '') return 'whole';
  if (first === '')
    return last === '0' || size === 0 ? 'none' : { start: Math.max(0, size - Number(last)), end: size };
  const start = Number(first);
  const end = last === '' ? size : Math.min(size, Number(last) + 1);
  return start < end ? { start, end } : 'none';
}

const slowedTo = (rate = Number.POSITIVE_INFINITY) =>
  async function* slow(pieces: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
    for await (const piece of pieces) {
      if (rate < Number.POSITIVE_INFINITY) await wait((piece.length / rate) * 1000);
      yield piece;
    }
  };

interface Line {
  /** The connection breaks in the middle of the body. */
  cut?: boolean;
  /** Bytes that it carries in a second. */
  replyRate?: number;
}

/** Sends the content as the request asks for it. */
export async function send(
  request: IncomingMessage,
  response: ServerResponse,
  content: Content,
  { cut = false, replyRate }: Line = {},
): Promise<void> {
  const { size, status = 200 } = content;
  const ifRange = request.headers['if-range'];
  const wantsRange = size !== undefined && status === 200 && (!ifRange || ifRange === content.tag);
  const range = wantsRange ? readRange(request.headers.range, size) : 'whole';

  response.setHeader('Content-Type', content.type);
  if (content.tag) response.setHeader('ETag', content.tag);
  for (const [name, value] of Object.entries(content.headers ?? {})) response.setHeader(name, value);
  if (size !== undefined) response.setHeader('Accept-Ranges', 'bytes');
  if (range === 'none') {
    response.writeHead(416, { 'Content-Range': `bytes */${size}`, 'Content-Length': 0 }).end();
    return;
  }

  const { start, end } = range === 'whole' ? { start: 0, end: size ?? Number.POSITIVE_INFINITY } : range;
  if (range !== 'whole') response.setHeader('Content-Range', `bytes ${start}-${end - 1}/${size}`);
  if (size !== undefined) response.setHeader('Content-Length', end - start);
  response.writeHead(range === 'whole' ? status : 206);
  if (request.method === 'HEAD') {
    response.end();
    return;
  }

  if (!cut) {
    await pipeline(content.read(start, end), slowedTo(replyRate), response);
    return;
  }
  const length = Math.min(end - start, 2 ** 20);
  response.flushHeaders();
  await pipeline(content.read(start, start + Math.floor(length / 2)), response, { end: false });
  response.socket?.destroySoon();
}
