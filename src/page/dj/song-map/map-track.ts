/** Makes the map of a track's file. This takes seconds: call it in a worker. */
import type { SongMaps } from '../../facades/dj';
import { decodeTrack } from '../analysis/decode-track';
import { analyzeSamples } from '../analysis/measure/analyze-samples';
import { SR } from '../analysis/measure/sound-frames';
import { buildMap } from './build-map';

/** Samples in a second: enough for the highest sounds that count. */
const RATE = 22_050;

type Grid = Parameters<SongMaps['buildMap']>[2];
export type NewMap = ReturnType<SongMaps['buildMap']>;

export interface MapJob {
  address: string;
  /** Null where no analysis is known: the beats are looked for. */
  grid: Grid;
}

/** Every other sample is enough to hear the beat. */
function findGrid(samples: Float32Array): Grid {
  const step = Math.round(RATE / SR);
  const some = new Float32Array(Math.ceil(samples.length / step)).map((_, i) => samples[i * step] ?? 0);
  const { bpm, beatOffset = 0 } = analyzeSamples(some, RATE / step) ?? {};
  return bpm ? { bpm, off: beatOffset } : null;
}

export async function mapTrack({ address, grid }: MapJob): Promise<NewMap> {
  const samples = await decodeTrack(address, RATE);
  return buildMap(samples, RATE, grid ?? findGrid(samples));
}
