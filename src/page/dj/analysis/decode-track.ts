/**
 * Makes samples of a track's file, piece by piece, so that even a long one needs no more memory than the samples that
 * are wanted. This takes seconds: call it in a worker, with which it also ends.
 */
import {
  ADTS,
  type AudioSample,
  AudioSampleSink,
  FLAC,
  Input,
  MP3,
  MP4,
  OGG,
  UrlSource,
  WAVE,
  WEBM,
} from 'mediabunny';
import { Resampler } from './resampler';

/** In seconds; at 22,050 Hz an hour's samples are 300 MB. */
const LONGEST_TRACK = 3600;

/** The mean of the first two channels. */
function mono(sound: AudioSample): Float32Array {
  const channel = (planeIndex: number) => {
    const samples = new Float32Array(sound.numberOfFrames);
    sound.copyTo(samples, { planeIndex, format: 'f32-planar' });
    return samples;
  };
  const left = channel(0);
  if (sound.numberOfChannels === 1) return left;
  const right = channel(1);
  return left.map((sample, i) => (sample + (right[i] ?? 0)) / 2);
}

function refuseLong(seconds: number | null): void {
  if (seconds && seconds > LONGEST_TRACK) throw new Error('The track is too long');
}

async function request(...asked: Parameters<typeof fetch>): Promise<Response> {
  const response = await fetch(...asked);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response;
}

function joined(pieces: readonly Float32Array[]): Float32Array<ArrayBuffer> {
  const all = new Float32Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let length = 0;
  for (const piece of pieces) {
    all.set(piece, length);
    length += piece.length;
  }
  return all;
}

/** The desktop program fetches the track once for everything but the player: from there it is read as soon as it is whole. */
const whenCached = (address: string) =>
  address.startsWith('kavoron-media:') ? `${address}&cached=1` : address;

/** Completes with mono samples at the given rate, from the moment at which a player's clock shows 0. */
export async function decodeTrack(address: string, rate: number): Promise<Float32Array<ArrayBuffer>> {
  const input = new Input({
    source: new UrlSource(whenCached(address), { fetchFn: request, getRetryDelay: () => null }),
    formats: [MP3, MP4, FLAC, OGG, WEBM, WAVE, ADTS],
  });
  const track = await input.getPrimaryAudioTrack();
  if (!track) throw new Error('The file has no sound');
  // Most files tell their length, and decoding an hour for nothing would take minutes.
  refuseLong(await track.getDurationFromMetadata());

  const pieces: Float32Array[] = [];
  let resampler: Resampler | undefined;
  for await (const sound of new AudioSampleSink(track).samples()) {
    refuseLong(sound.timestamp);
    const start = Math.round(sound.timestamp * sound.sampleRate);
    if (!resampler) {
      resampler = new Resampler(sound.sampleRate, rate);
      pieces.push(resampler.push(new Float32Array(Math.max(0, start))));
    }
    // Encoders put a little before the beginning, which players leave out.
    pieces.push(resampler.push(mono(sound).subarray(Math.max(0, -start))));
    sound.close();
  }
  if (resampler) pieces.push(resampler.end());
  return joined(pieces);
}
