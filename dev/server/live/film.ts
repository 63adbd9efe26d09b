/** A live picture that never ends: eight seconds of film, sent round and round as an HLS stream. */

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { bytesContent, type Content, textContent } from '../content';
import { Refusal } from '../routing';

export const FILM_FOLDER = join(import.meta.dirname, 'film');
export const SEGMENT_SECONDS = 2;
export const SEGMENTS = 4;
/** How many segments a player finds in the playlist. */
const LISTED = 6;

/** How many segments of a stream are finished. */
export const finishedSegments = (startedAt: number): number =>
  Math.floor((Date.now() - startedAt) / 1000 / SEGMENT_SECONDS);

function playlist(startedAt: number): string {
  const end = finishedSegments(startedAt);
  const first = Math.max(0, end - LISTED);
  const entries = Array.from({ length: end - first }, (_, index) => {
    const number = first + index;
    const date = new Date(startedAt + number * SEGMENT_SECONDS * 1000).toISOString();
    return [`#EXT-X-PROGRAM-DATE-TIME:${date}`, `#EXTINF:${SEGMENT_SECONDS}.000,`, `${number}.m4s`];
  });
  return [
    '#EXTM3U',
    '#EXT-X-VERSION:7',
    `#EXT-X-TARGETDURATION:${SEGMENT_SECONDS}`,
    `#EXT-X-MEDIA-SEQUENCE:${first}`,
    '#EXT-X-MAP:URI="init.mp4"',
    ...entries.flat(),
    '',
  ].join('\n');
}

/** What a second is in the times of the film's picture and of its sound, in the order in which segments hold them. */
const TIME_SCALES = [12_800, 48_000];

/** The film's own times begin with its second round; every round of the stream goes on counting. */
async function segment(number: number): Promise<Buffer> {
  const bytes = await readFile(join(FILM_FOLDER, `${number % SEGMENTS}.m4s`));
  const seconds = (Math.floor(number / SEGMENTS) - 1) * SEGMENTS * SEGMENT_SECONDS;
  let box = 0;
  for (const scale of TIME_SCALES) {
    box = bytes.indexOf('tfdt', box) + 8;
    bytes.writeBigUInt64BE(bytes.readBigUInt64BE(box) + BigInt(seconds * scale), box);
  }
  return bytes;
}

/** A file of the stream that began at that time, in Unix milliseconds: 'live.m3u8', and what that names. */
export async function filmContent(startedAt: number, name: string): Promise<Content> {
  if (name === 'live.m3u8') return textContent(playlist(startedAt), 'application/vnd.apple.mpegurl');
  if (name === 'init.mp4') return bytesContent(await readFile(join(FILM_FOLDER, name)), 'video/mp4');
  const [, number = ''] = /^(\d+)\.m4s$/.exec(name) ?? [];
  if (number === '' || Number(number) >= finishedSegments(startedAt)) {
    throw new Refusal('Diesen Teil der Sendung gibt es nicht', 404);
  }
  return bytesContent(await segment(Number(number)), 'video/iso.segment');
}
