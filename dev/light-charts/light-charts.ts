/**
 * Pictures of the light show for some songs, by their maps and by ear, to judge it without a lamp:
 * `node --import tsx dev/light-charts/light-charts.ts FOLDER [song …]`.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { Resampler } from '../../src/page/dj/analysis/resampler';
import { buildMap } from '../../src/page/dj/song-map/build-map';
import { songs } from '../server/music/catalogue';
import { render } from '../server/music/render';
import { RATE } from '../server/music/synth';
import { drawChart } from './draw-chart';
import { listen } from './listen';
import { wholeShow } from './whole-show';

const CHARTED = ['salz-auf-den-scheiben', 'kitchen-at-four', 'above-the-weather-line', 'letters-to-the-tide'];
const MAP_RATE = 22_050;

const [folder = '.cache/shots', ...wanted] = process.argv.slice(2);
await mkdir(folder, { recursive: true });
for (const song of songs) {
  if (!(wanted.length > 0 ? wanted : CHARTED).includes(song.id)) continue;
  const { left, right } = render(song);
  const samples = Float32Array.from(left, (sample, i) => (sample + (right[i] ?? 0)) / 65_536);
  const grid = { bpm: song.bpm, off: song.beatOffsetMs / 1000 };
  const map = buildMap(new Resampler(RATE, MAP_RATE).push(samples), MAP_RATE, grid);
  const levels = listen(samples, RATE);
  const byMap = wholeShow(map && { ...map, name: song.trackName, at: 0 }, levels);
  await writeFile(`${folder}/lights-${song.id}.png`, drawChart(byMap));
  await writeFile(`${folder}/lights-${song.id}-by-ear.png`, drawChart(wholeShow(null, levels)));
}
