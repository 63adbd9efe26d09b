/** Pictures of the light show for some songs, by their maps and by ear, to judge it without a lamp. */
import { writeFile } from 'node:fs/promises';
import { analyzeSamples } from '../../src/page/dj/analysis/measure/analyze-samples';
import { SR } from '../../src/page/dj/analysis/measure/sound-frames';
import { Resampler } from '../../src/page/dj/analysis/resampler';
import { buildMap } from '../../src/page/dj/song-map/build-map';
import { type Song, songs } from '../server/music/catalogue';
import { render } from '../server/music/render';
import { RATE } from '../server/music/synth';
import { drawChart } from './draw-chart';
import { listen } from './listen';
import { wholeShow } from './whole-show';

const CHARTED = ['salz-auf-den-scheiben', 'kitchen-at-four', 'above-the-weather-line', 'letters-to-the-tide'];
const MAP_RATE = 22_050;

function hear(song: Song): Float32Array {
  const { left, right } = render(song);
  return Float32Array.from(left, (sample, i) => (sample + (right[i] ?? 0)) / 65_536);
}

function resample(samples: Float32Array, rate: number): Float32Array {
  const resampler = new Resampler(RATE, rate);
  return Float32Array.from([...resampler.push(samples), ...resampler.end()]);
}

export async function drawLightCharts(folder: string, wanted: readonly string[] = CHARTED): Promise<void> {
  for (const song of songs.filter(({ id }) => wanted.includes(id))) {
    const samples = hear(song);
    const { bpm, beatOffset = 0 } = analyzeSamples(resample(samples, SR)) ?? {};
    const built = bpm
      ? buildMap(resample(samples, MAP_RATE), MAP_RATE, { bpm, off: beatOffset })
      : null;
    const levels = listen(samples, RATE);
    const map = built && { ...built, name: song.trackName, at: 0 };
    await writeFile(`${folder}/lights-${song.id}.png`, drawChart(wholeShow(map, levels)));
    await writeFile(`${folder}/lights-${song.id}-by-ear.png`, drawChart(wholeShow(null, levels)));
  }
}
