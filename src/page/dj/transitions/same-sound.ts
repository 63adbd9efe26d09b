/**
 * How far two copies of a sound lie apart. The positions of their elements tell it to about a millisecond, which is
 * enough for beats; but where one copy takes the other's place, even that would be heard as a dip.
 */

/** What is compared. */
import { wait } from '../../../shared/wait';

const SAMPLES = 8192;
/** From 0 to 1: copies are more alike, and silence isn't. */
const LEAST_LIKENESS = 0.5;
/** So many samples are one for the first look: comparing all at each place would hold up the page. */
const COARSE = 4;

/** By how many samples, up to `most`, the first copy is ahead of the other; undefined where they aren't copies. */
export function samplesAhead(first: Float32Array, other: Float32Array, most: number): number | undefined {
  const near = bestPlace(coarse(first), coarse(other), 0, Math.ceil(most / COARSE));
  if (near === undefined) return undefined;
  const from = Math.max(0, (near - 1) * COARSE);
  return bestPlace(first, other, from, Math.min(most, (near + 1) * COARSE));
}

const coarse = (samples: Float32Array) =>
  Float32Array.from({ length: Math.floor(samples.length / COARSE) }, (_, i) =>
    samples.subarray(i * COARSE, (i + 1) * COARSE).reduce((sum, sample) => sum + sample, 0),
  );

function bestPlace(first: Float32Array, other: Float32Array, from: number, to: number): number | undefined {
  const length = Math.min(first.length, other.length) - to;
  let best: number | undefined;
  let alike = LEAST_LIKENESS;
  for (let ahead = from; ahead <= to; ahead++) {
    let [product, power, otherPower] = [0, 0, 0];
    for (let i = 0; i < length; i++) {
      const [a, b] = [first[i] ?? 0, other[i + ahead] ?? 0];
      product += a * b;
      power += a * a;
      otherPower += b * b;
    }
    const likeness = product / Math.sqrt(power * otherPower || 1);
    if (likeness <= alike) continue;
    alike = likeness;
    best = ahead;
  }
  return best;
}

/** Listens to both for a moment; in seconds. */
export async function soundAhead(
  first: AudioNode,
  other: AudioNode,
  most: number,
): Promise<number | undefined> {
  const { context } = first;
  const ears = [first, other].map((source) => {
    const ear = new AnalyserNode(context, { fftSize: SAMPLES });
    source.connect(ear);
    return ear;
  });
  await wait((1500 * SAMPLES) / context.sampleRate);
  const [heard, otherHeard] = ears.map((ear) => {
    const samples = new Float32Array(SAMPLES);
    ear.getFloatTimeDomainData(samples);
    return samples;
  });
  first.disconnect(ears[0] as AudioNode);
  other.disconnect(ears[1] as AudioNode);
  const ahead = heard && otherHeard && samplesAhead(heard, otherHeard, Math.round(most * context.sampleRate));
  return ahead === undefined ? undefined : ahead / context.sampleRate;
}
