/** What the radio stations send: a short cut of every song, one after the other without an end. */

import { Readable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { Content } from './content';
import { composed, type Song, songs } from './music/catalogue';
import { render } from './music/render';
import { RATE } from './music/synth';
import { placeInRound } from './people/deck';

/** One verse each: quick to make, and a listener soon hears the next song. */
const cuts: readonly Song[] = songs.map((song) =>
  composed({ ...song, key: song.key.name, form: [['groove', 1]] }),
);

const BYTES_PER_FRAME = 4;
const WAV_HEADER = 44;
/** Stands in a header's length fields when the end isn't known. */
const ENDLESS = 0xffffffff;
const FRAMES_PER_CHUNK = RATE / 4;
/** What a listener gets at once, so that the player can start. */
const HEAD_START_MS = 6000;

const rendered = new Map<Song, Buffer>();

function soundOf(cut: Song): Buffer {
  const known = rendered.get(cut);
  if (known) return known;
  const { left, right } = render(cut);
  const frames = new Int16Array(left.length * 2);
  for (let i = 0; i < left.length; i++) {
    frames[2 * i] = left[i] ?? 0;
    frames[2 * i + 1] = right[i] ?? 0;
  }
  const sound = Buffer.from(frames.buffer);
  rendered.set(cut, sound);
  return sound;
}

/** The song that everybody hears now, and how far it has run. Each station begins its round with another song. */
export function onAir(firstSong: number): { song: Song; index: number; positionMs: number } {
  const place = placeInRound([...cuts.slice(firstSong), ...cuts.slice(0, firstSong)], Date.now());
  if (!place) throw new Error('A station needs songs.');
  return { song: place.track, index: firstSong + place.index, positionMs: place.positionMs };
}

export const stationContent = (firstSong: number): Content => ({
  type: 'audio/wav',
  read: () => Readable.from(broadcast(firstSong), { objectMode: false }),
});

/** Sends as fast as it is heard, from where the station is now. */
async function* broadcast(firstSong: number): AsyncGenerator<Buffer> {
  yield wavHeader();
  const { index: first, positionMs } = onAir(firstSong);
  const startedAt = Date.now();
  let frame = Math.floor((positionMs / 1000) * RATE);
  let sentFrames = 0;
  for (let index = first; ; index++) {
    const cut = cuts[index % cuts.length];
    if (!cut) return;
    const sound = soundOf(cut);
    for (; frame * BYTES_PER_FRAME < sound.length; frame += FRAMES_PER_CHUNK) {
      yield sound.subarray(frame * BYTES_PER_FRAME, (frame + FRAMES_PER_CHUNK) * BYTES_PER_FRAME);
      sentFrames += FRAMES_PER_CHUNK;
      const aheadMs = (sentFrames / RATE) * 1000 - (Date.now() - startedAt) - HEAD_START_MS;
      if (aheadMs > 0) await wait(aheadMs, undefined, { ref: false });
    }
    frame = 0;
  }
}

function wavHeader(): Buffer {
  const header = Buffer.alloc(WAV_HEADER);
  header.write('RIFF', 0);
  header.writeUInt32LE(ENDLESS, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(2, 22);
  header.writeUInt32LE(RATE, 24);
  header.writeUInt32LE(RATE * BYTES_PER_FRAME, 28);
  header.writeUInt16LE(BYTES_PER_FRAME, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(ENDLESS, 40);
  return header;
}
