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

/** The seconds are those of the processor, since other programs' work must not count. */
interface Finding {
  bpm: number;
  seconds: number;
}

function askAnalysis(samples: Float32Array): Finding {
  const before = process.cpuUsage();
  const bpm = analyzeSamples(samples)?.bpm ?? 0;
  return { bpm, seconds: process.cpuUsage(before).user / 1e6 };
}

function askAubio(file: string): Finding {
  const { stdout, stderr } = run('bash', '-c', 'TIMEFORMAT=%U; time aubio tempo "$0"', file);
  return { bpm: Number.parseFloat(stdout), seconds: Number(stderr.trim().split('\n').at(-1)) };
}

const isRight = (found: number, bpm: number): boolean =>
  [0.5, 1, 2].some((octave) => Math.abs(found / (octave * bpm) - 1) <= TOLERANCE);

const secondsOf = (findings: readonly Finding[]) => median(findings.map(({ seconds }) => seconds));

export async function benchTempo(): Promise<BenchRow[]> {
  if (!hasAubio()) {
    console.log('Tempos are not compared: there is no aubio command, and aubio-tools can not be installed.');
    return [];
  }
  const folder = await mkdtemp(join(tmpdir(), 'tempo-'));
  const [song, moment] = [join(folder, 'song.wav'), join(folder, 'moment.wav')];
  try {
    await writeFile(moment, wavFile(new Float32Array(RATE)));
    const tempos: number[] = [];
    const [own, aubio, starts]: [Finding[], Finding[], Finding[]] = [[], [], []];
    for (const { bpm, samples } of tracks()) {
      await writeFile(song, wavFile(samples));
      tempos.push(bpm);
      own.push(askAnalysis(new Resampler(RATE, SR).push(samples)));
      aubio.push(askAubio(song));
      // What the command takes to start is no analysis.
      starts.push(askAubio(moment));
    }
    const rightOf = (findings: readonly Finding[]) =>
      findings.filter((found, i) => isRight(found.bpm, tempos[i] ?? 0)).length;
    const [ours, theirs] = [secondsOf(own), secondsOf(aubio) - secondsOf(starts)];
    const figures = (right: number, seconds: number) => `${right} in ${seconds.toFixed(3)} s each`;
    console.log(
      `Right tempos of ${tempos.length}: ${figures(rightOf(own), ours)}; aubio: ${figures(rightOf(aubio), theirs)}`,
    );
    return [
      { name: 'right tempos of songs, against aubio', ratio: rightOf(own) / rightOf(aubio), limit: 1 },
      { name: 'analysis of a song, against aubio', ratio: theirs / ours, limit: 1 },
    ];
  } finally {
    await rm(folder, { recursive: true });
  }
}
