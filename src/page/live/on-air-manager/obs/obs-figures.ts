/** How the server's figures of an OBS broadcast read, and which settings of OBS would serve viewers better. */
import { clamp } from '../../../../shared/clamp';
import { withDecimalMark } from '../../../core/text';
import type { ObsBroadcast } from './obs-status';

const CODECS: Readonly<Record<string, string>> = {
  h264: 'H.264',
  hevc: 'H.265',
  av1: 'AV1',
  aac: 'AAC',
  opus: 'Opus',
  mp3: 'MP3',
};

const FORMAT = /^(\w+)(?: \d+×(\d+))?(?: (\d+(?:\.\d+)?) fps)?(.*)$/;

/** "h264 1920×1080 60 fps" as "1080p60 · H.264". */
export function shortFormat(format: string | undefined): string {
  if (!format) return '…';
  const [, codec, height, rate, rest = ''] = FORMAT.exec(format) ?? [];
  if (!codec) return format;
  const size = height ? `${height}p${rate ? Math.round(Number(rate)) : ''} · ` : '';
  return size + (CODECS[codec] ?? codec.toUpperCase()) + rest;
}

/** Such as "24,5". */
export const rounded = (number: number): string => withDecimalMark(String(Math.round(number * 10) / 10));

/** What to set in OBS, in kbps, for a line that carries so many Mbit/s; null when it wasn't measured. */
export function obsRec(mbit: number | null): number {
  if (mbit === null) return 9000;
  return clamp(Math.floor(mbit * 0.7 * 2) * 500, 2500, 12_000);
}

/** In Mbit/s and in seconds. */
const MOST_FOR_VIEWERS = 20;
const MOST_BETWEEN_KEY_FRAMES = 3;

export const isTooFast = ({ mbit = 0 }: ObsBroadcast): boolean => mbit > MOST_FOR_VIEWERS;
export const hasFewKeyFrames = ({ segment = 0 }: ObsBroadcast): boolean => segment > MOST_BETWEEN_KEY_FRAMES;

export const problemsOf = (live: ObsBroadcast): string[] =>
  [
    live.transcode &&
      'OBS sendet kein H.264 – der Server muss umrechnen. Stell in OBS den Encoder auf H.264 (z. B. NVIDIA NVENC H.264).',
    hasFewKeyFrames(live) &&
      'Stell in OBS das Keyframe-Intervall auf 2 s – sonst kommt das Bild bei deinen Zuschauern später an und springt beim Umschalten.',
    isTooFast(live) &&
      'Sehr hohe Bitrate – Zuschauer mit Handy oder langsamem Internet kommen nicht mit. 6 000–12 000 kbps reichen für 1080p60.',
  ].filter((problem) => problem !== false);
