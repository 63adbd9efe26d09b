/** How long a sound file plays, as far as its first bytes tell. */
import { soundLength } from '../sound';

/** Bytes a second of a usual compressed file. */
const USUAL_RATE = 24_000;

/** What files of each kind begin with, or have from the given byte on. */
const BEGINNINGS: readonly (readonly [at: number, mark: string])[] = [
  [0, 'ID3'],
  [0, 'OggS'],
  [4, 'ftyp'],
  [0, 'FORM'],
  [0, 'caff'],
  [0, 'wvpk'],
  [0, 'MAC '],
  [0, '\x1a\x45\xdf\xa3'],
  [0, '\x30\x26\xb2\x75'],
];

/** Undefined for what isn't sound. */
export function secondsOf(bytes: Buffer): number | undefined {
  const marked = (at: number, mark: string) => bytes.toString('latin1', at, at + mark.length) === mark;
  if (bytes.length < 44) return undefined;
  if (marked(0, 'RIFF')) return Math.round(bytes.length / (bytes.readUInt32LE(28) || USUAL_RATE));
  if (marked(0, 'fLaC')) return Math.round(soundLength(bytes) / 1000);
  const isMpeg = bytes.readUInt16BE(0) >= 0xffe0;
  const isKnown = isMpeg || BEGINNINGS.some(([at, mark]) => marked(at, mark));
  return isKnown ? Math.round(bytes.length / USUAL_RATE) : undefined;
}
