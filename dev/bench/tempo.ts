/** How well and how fast the analysis finds tempos, against the aubio command on the same songs. */
import { spawnSync } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { analyzeSamples } from '../../src/page/dj/analysis/measure/analyze-samples';
import { SR } from '../../src/page/dj/analysis/measure/sound-frames';
import { Resampler } from '../../src/page/dj/analysis/resampler';
import { composed, songs } from '../server/music/catalogue';
import { render } from '../server/music/render';
import type { StyleName } from '../server/music/styles';
import { RATE } from '../server/music/synth';
import { type BenchRow, median } from './row';

/** Beats a minute at which each kind of music is played. */
const TEMPOS: Readonly<Record<StyleName, readonly [studio: number, live: number]>> = {
  ballad: [60, 84],
  hipHop: [92, 70],
  synthPop: [160, 104],
  funk: [112, 96],
  deepHouse: [116, 122],
  house: [128, 124],
  techno: [152, 134],
  trance: [146, 138],
  breakbeat: [150, 126],
  drumAndBass: [190, 174],
};
const FORM = (['intro', 'groove', 'break', 'drop'] as const).map((type) => [type, 1] as const);
/** By this share the tempo of a live take wavers. */
const WAVERING = 0.015;
/** A tempo within this share of the right one, of its half or its double is right. */
const TOLERANCE = 0.04;

interface Track {
  bpm: number;
  /** In mono. */
  samples: Float32Array;
}

/** Plays the samples a little faster and slower by turns. */
function wavering(samples: Float32Array): Float32Array {
  return samples.map((_, i) => {
    const swing = (WAVERING * 10 * RATE) / (2 * Math.PI);
    return samples[Math.round(i + swing * Math.sin((2 * Math.PI * i) / (10 * RATE)))] ?? 0;
  });
}

function* tracks(): Generator<Track> {
  for (const song of songs) {
    const [studio, live] = TEMPOS[song.style];
    for (const bpm of [studio, live]) {
      const { left, right } = render(composed({ ...song, key: song.key.name, bpm, form: FORM }));
      const samples = Float32Array.from(left, (sample, at) => (sample + (right[at] ?? 0)) / 65_536);
      yield { bpm, samples: bpm === live ? wavering(samples) : samples };
    }
  }
}

function wavFile(samples: Float32Array): Buffer {
  const sound = Buffer.from(Int16Array.from(samples, (sample) => sample * 32_767).buffer);
  const header = Buffer.alloc(44);
  header.write('RIFF    WAVEfmt ');
  header.writeUInt32LE(36 + sound.length, 4);
  // The length of this part, one channel of plain samples, their rate, and two bytes for each.
  for (const [i, word] of [16, 0x1_0001, RATE, 2 * RATE, 0x10_0002].entries()) {
    header.writeUInt32LE(word, 16 + 4 * i);
  }
  header.write('data', 36);
  header.writeUInt32LE(sound.length, 40);
  return Buffer.concat([header, sound]);
}

const run = (...[command, ...args]: [string, ...string[]]) => spawnSync(command, args, { encoding: 'utf8' });

function hasAubio(): boolean {
  const answers = () => run('aubio', '--help').status === 0;
  if (answers()) return true;
  run('apt-get', 'update', '-qq');
  run('apt-get', 'install', '-y', '-qq', 'aubio-tools');
  return answers();
}

interface Finding {
  isRight: boolean;
  seconds: number;
}

function find(bpm: number, work: () => number | null | undefined): Finding {
  const startedAt = performance.now();
  const found = work() ?? 0;
  const seconds = (performance.now() - startedAt) / 1000;
  const isRight = [0.5, 1, 2].some((octave) => Math.abs(found / (octave * bpm) - 1) <= TOLERANCE);
  return { isRight, seconds };
}

function summary(findings: readonly Finding[]) {
  const right = findings.filter(({ isRight }) => isRight).length;
  const seconds = median(findings.map((finding) => finding.seconds));
  return { right, seconds, text: `${right} of ${findings.length} in ${seconds.toFixed(3)} s each` };
}

export async function benchTempo(): Promise<BenchRow[]> {
  if (!hasAubio()) {
    console.log('Tempos are not compared: there is no aubio command, and aubio-tools can not be installed.');
    return [];
  }
  const folder = await mkdtemp(join(tmpdir(), 'tempo-'));
  const file = join(folder, 'song.wav');
  const askAubio = () => Number.parseFloat(run('aubio', 'tempo', file).stdout);
  try {
    // What the command takes to start is no analysis.
    await writeFile(file, wavFile(new Float32Array(RATE)));
    const start = median([1, 2, 3].map(() => find(0, askAubio).seconds));
    const own: Finding[] = [];
    const aubio: Finding[] = [];
    for (const { bpm, samples } of tracks()) {
      const fewer = new Resampler(RATE, SR).push(samples);
      own.push(find(bpm, () => analyzeSamples(fewer)?.bpm));
      await writeFile(file, wavFile(samples));
      const { isRight, seconds } = find(bpm, askAubio);
      aubio.push({ isRight, seconds: seconds - start });
    }
    const [ours, theirs] = [summary(own), summary(aubio)];
    console.log(`Right tempos: ${ours.text}; aubio: ${theirs.text}`);
    return [
      { name: 'right tempos of songs, against aubio', ratio: ours.right / theirs.right, limit: 1 },
      { name: 'analysis of a song, against aubio', ratio: theirs.seconds / ours.seconds, limit: 1 },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
}
