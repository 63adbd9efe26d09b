/** Renders one song in a thread of its own and writes its files. */
import { renameSync, writeFileSync } from 'node:fs';
import { workerData } from 'node:worker_threads';
import type { Song } from './catalogue';
import { songCover } from './covers';
import { flacFile } from './flac';
import { type Recording, render, type StemName, stemNames } from './render';

export interface RenderJob {
  readonly song: Song;
  /** Where the mix goes, or each of the four stems. */
  readonly target: string | Readonly<Record<StemName, string>>;
}

/**
 * `workerData` is untyped, so nothing checks this shape: whoever starts the thread must pass a
 * `RenderJob`.
 */
const { song, target }: RenderJob = workerData;

function write(path: string, { left, right }: Recording, title: string): void {
  const tags = {
    title,
    artist: song.artist,
    album: song.album,
    date: String(song.year),
    genre: song.genre,
    bpm: String(song.bpm),
    initialkey: song.key.name,
  };
  // Lies beside the target, so that the rename stays within one file system and `path` never shows
  // a half-written file.
  const unfinished = `${path}.${process.pid}.part`;
  writeFileSync(unfinished, flacFile(left, right, tags, songCover(song, 600)));
  renameSync(unfinished, path);
}

if (typeof target === 'string') write(target, render(song), song.title);
else
  for (const [i, recording] of render(song, stemNames).entries()) {
    // Recordings are matched to names by position alone, so `render` must return them in the order
    // of `stemNames`.
    const name = stemNames[i];
    if (name !== undefined) write(target[name], recording, `${song.title} (${name})`);
  }
