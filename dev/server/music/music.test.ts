/** Checks the sample music by its sound: other features measure themselves against what the catalogue promises. */
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { composed, type Song, songs } from './catalogue';
import { coverFor } from './covers';
import { type Recording, render, stemNames } from './render';

const samplesPerMs = 44.1;

/** A song's music in two short sections. */
function excerpt(id: string): Song {
  // The finished song is composed anew, with its key given by name and a form of one break and one
  // drop.
  const song = songs.find((entry) => entry.id === id);
  if (song === undefined) throw new Error(`No song ${id}`);
  return composed({
    ...song,
    key: song.key.name,
    form: [
      ['break', 1],
      ['drop', 1],
    ],
  });
}

/**
 * Mean energy per millisecond over both sides, so that stretches of different length can be
 * compared. The end must lie after the start.
 */
function powerOf({ left, right }: Recording, startMs: number, endMs: number): number {
  let sum = 0;
  const end = Math.floor(endMs * samplesPerMs);
  for (let i = Math.floor(startMs * samplesPerMs); i < end; i++)
    sum += (left[i] ?? 0) ** 2 + (right[i] ?? 0) ** 2;
  return sum / (endMs - startMs);
}

test('a song keeps its promises: beats, sections, loudness, and stems that add up to the mix', () => {
  const song = excerpt('letters-to-the-tide');
  const mix = render(song);
  const stems = render(song, stemNames);
  const [vocals, drums] = stems;
  const [calm, drop] = song.sections;
  if (vocals === undefined || drums === undefined || calm === undefined || drop === undefined)
    throw new Error('incomplete');

  let peak = 0;
  let difference = 0;
  let sidesOfVoice = 0;
  for (let i = 0; i < mix.left.length; i++) {
    const sum = stems.reduce((total, { left }) => total + (left[i] ?? 0), 0);
    difference = Math.max(difference, Math.abs(sum - (mix.left[i] ?? 0)));
    sidesOfVoice = Math.max(sidesOfVoice, Math.abs((vocals.left[i] ?? 0) - (vocals.right[i] ?? 0)));
    peak = Math.max(peak, Math.abs(mix.left[i] ?? 0), Math.abs(mix.right[i] ?? 0));
  }
  // Stems and mix are turned into 16-bit samples separately, so rounding may part them by a few
  // units.
  expect(difference).toBeLessThanOrEqual(4);
  expect(sidesOfVoice).toBe(0);
  // Loud, yet short of the 16-bit limit of 32767, where peaks would be cut off.
  expect(peak).toBeGreaterThan(20_000);
  expect(peak).toBeLessThan(32_000);
  expect(powerOf(mix, drop.startMs, drop.endMs)).toBeGreaterThan(
    1.5 * powerOf(mix, calm.startMs, calm.endMs),
  );

  // The kick drum opens every bar of the drop: sudden power where the beat grid says so.
  const barMs = 240_000 / song.bpm;
  // Bar 0 is left out because a crash and an impact sound there too.
  for (let bar = 1; bar < 8; bar++) {
    const beat = drop.startMs + bar * barMs;
    // Compares 20 ms on each side of the beat and leaves a millisecond free around it.
    expect(powerOf(drums, beat + 1, beat + 21)).toBeGreaterThan(4 * powerOf(drums, beat - 21, beat - 1));
  }

  // The voice sounds while a line is sung, far more than in the pause before the next one.
  const [line] = song.lyrics;
  if (line === undefined) throw new Error('no lyrics');
  const silent = powerOf(vocals, 0, line.startMs - 5);
  // The added 1000 keeps the bar above zero when the pause is completely silent; otherwise the
  // faintest noise would pass.
  expect(powerOf(vocals, line.startMs, line.endMs)).toBeGreaterThan(1000 * silent + 1000);
});

test('the catalogue holds together', () => {
  // No two songs may share a tempo.
  expect(new Set(songs.map(({ bpm }) => bpm)).size).toBe(songs.length);
  for (const song of songs) {
    expect(song.durationMs, song.title).toBeGreaterThan(150_000);
    expect(song.durationMs, song.title).toBeLessThan(240_000);
    const times = song.lyrics.flatMap(({ words }) => words.flatMap(({ startMs, endMs }) => [startMs, endMs]));
    // Words may touch but not overlap: equal neighbours survive the sorting, a start before the
    // previous end does not.
    expect(times, song.title).toEqual([...times].sort((a, b) => a - b));
    for (const { text, words } of song.lyrics) {
      expect(words.map((word) => word.text).join(' ')).toBe(text);
      // A word without a vowel yields no syllables in syllablesOf and could not be sung.
      for (const word of words) expect(word.syllables, word.text).not.toHaveLength(0);
    }
  }
});

test('a cover is a whole picture, the same each time and another for another text', () => {
  const cover = coverFor('one', 160);
  expect(coverFor('one', 160).equals(cover)).toBe(true);
  expect(coverFor('two', 160).equals(cover)).toBe(false);
  const data = cover.indexOf('IDAT');
  // In a PNG chunk the length stands in the 4 bytes before the type, and the data begins right
  // after it.
  const pixels = inflateSync(cover.subarray(data + 4, data + 4 + cover.readUInt32BE(data - 4)));
  // Each of the 160 rows is a leading zero and 160 pixels of one byte, so the cover uses a
  // palette.
  expect(pixels).toHaveLength(161 * 160);
  // Many different values rule out an empty or nearly plain picture.
  expect(new Set(pixels).size).toBeGreaterThan(40);
});
