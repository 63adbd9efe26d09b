/** Makes samples of a track's file. */

/** In milliseconds. Slow lines need a while, but a file that never ends must not hold up the next one. */
const LONGEST_WAIT = 120_000;

/** Mono, at the given rate. */
export async function decodeTrack(address: string, rate: number): Promise<Float32Array<ArrayBuffer>> {
  const response = await fetch(address, { signal: AbortSignal.timeout(LONGEST_WAIT) });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const sound = await new OfflineAudioContext(1, 1, rate).decodeAudioData(await response.arrayBuffer());
  const left = sound.getChannelData(0);
  if (sound.numberOfChannels === 1) return left.slice();
  const right = sound.getChannelData(1);
  return left.map((sample, i) => (sample + (right[i] ?? 0)) / 2);
}
