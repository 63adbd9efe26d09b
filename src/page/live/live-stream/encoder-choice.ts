/** Finds out how this computer can encode a broadcast, before it begins. */
import { readText } from '../../core/storage';
import { t } from '../../core/text';
import { AUDIO_RATE } from './stream-quality';

export interface EncoderChoice {
  /** What the video encoder is configured with; it has said that it can do that. */
  vcfg: VideoEncoderConfig;
  /** Matroska's name of the codec. */
  vcodec: 'V_MPEG4/ISO/AVC' | 'V_VP9';
  /** What the server is told. */
  codec: 'h264-webcodecs' | 'vp9-webcodecs';
  /** The graphics card encodes, as far as the browser could arrange it. */
  hw: boolean;
  /** For the user, such as "H.264 High · Grafikkarte · CBR". */
  label: string;
}

/** A picture to be encoded: its size in pixels, pictures a second, and bits a second. */
export interface PictureFormat {
  w: number;
  h: number;
  fps: number;
  vbr: number;
}

/** All at level 4.2, which has room for 1080p with 60 pictures a second. */
const H264 = { 'avc1.64002a': 'High', 'avc1.4d002a': 'Main', 'avc1.42e02a': 'Baseline' };
const VP9 = 'vp09.00.40.08';

/** From here on a processor keeps up with more than 720p at 30 pictures a second, besides everything else it does. */
const MANY_THREADS = 12;
const MOST_FOR_FEW_THREADS = 1280 * 720 * 30;

/** Browsers that don't tell have rather few. */
export const threads = (): number => navigator.hardwareConcurrency || 4;

/**
 * The best first: a graphics card costs the other programs nothing, and a constant rate keeps text sharp and lets the
 * server pass the pictures on as they are.
 */
function candidates({ w, h, fps, vbr }: PictureFormat): VideoEncoderConfig[] {
  const picture = { width: w, height: h, framerate: fps, bitrate: vbr };
  const found: VideoEncoderConfig[] = [];
  for (const hardwareAcceleration of ['prefer-hardware', 'no-preference'] as const)
    for (const codec of Object.keys(H264))
      for (const latencyMode of ['quality', 'realtime'] as const)
        for (const bitrateMode of ['constant', 'variable'] as const)
          found.push({
            ...picture,
            codec,
            hardwareAcceleration,
            latencyMode,
            bitrateMode,
            avc: { format: 'avc' },
          });
  if (readText('kavoron_onair_vp9') === '1') {
    found.push({
      ...picture,
      codec: VP9,
      hardwareAcceleration: 'no-preference',
      latencyMode: 'realtime',
      bitrateMode: 'constant',
    });
  }
  return found;
}

async function isSupported(config: VideoEncoderConfig): Promise<boolean> {
  try {
    return (await VideoEncoder.isConfigSupported(config)).supported === true;
  } catch {
    return false;
  }
}

const isHardware = ({ hardwareAcceleration }: VideoEncoderConfig) =>
  hardwareAcceleration === 'prefer-hardware';

function describe(vcfg: VideoEncoderConfig): EncoderChoice {
  const profile = Object.entries(H264).find(([codec]) => codec === vcfg.codec)?.[1];
  const hw = isHardware(vcfg);
  const facts = [
    profile ? `H.264 ${profile}` : 'VP9',
    t(hw ? 'Grafikkarte' : 'Prozessor'),
    ...(vcfg.bitrateMode === 'constant' ? ['CBR'] : []),
  ];
  return {
    vcfg,
    hw,
    label: facts.join(' · '),
    ...(profile
      ? { vcodec: 'V_MPEG4/ISO/AVC', codec: 'h264-webcodecs' }
      : { vcodec: 'V_VP9', codec: 'vp9-webcodecs' }),
  };
}

/** How the picture worker encodes such a picture; null where the browser's recorder does it better, or alone can. */
export async function proPick(format: PictureFormat): Promise<EncoderChoice | null> {
  const hasEncoders =
    'VideoEncoder' in window && 'AudioEncoder' in window && 'MediaStreamTrackProcessor' in window;
  if (!hasEncoders) return null;
  const isTooMuch = threads() < MANY_THREADS && format.w * format.h * format.fps > MOST_FOR_FEW_THREADS;
  for (const config of candidates(format)) {
    if (isTooMuch && config.codec in H264 && !isHardware(config)) continue;
    if (await isSupported(config)) return describe(config);
  }
  return null;
}

/** Whether the graphics card encodes H.264 at that size. */
export async function encOk(width: number, height: number, framerate: number): Promise<boolean> {
  return isSupported({
    codec: 'avc1.640033',
    width,
    height,
    framerate,
    bitrate: 12_000_000,
    hardwareAcceleration: 'prefer-hardware',
  });
}

/** H.264 first, which the server passes on as it is. */
const RECORDINGS = [
  'video/webm;codecs=h264,opus',
  'video/webm;codecs=avc1,opus',
  'video/webm;codecs=vp8,opus',
  'video/webm',
];

/** What the browser's recorder records; empty where it has to choose by itself. */
export function pickMime(): string {
  return (
    RECORDINGS.find((type) => {
      try {
        return MediaRecorder.isTypeSupported(type);
      } catch {
        return false;
      }
    }) ?? ''
  );
}

/** Key frames come as often as from the picture worker's encoder, so that viewers get in as fast. */
export const recorderOptions = (mimeType: string, videoBitsPerSecond: number) => ({
  ...(mimeType && { mimeType }),
  videoBitsPerSecond,
  audioBitsPerSecond: AUDIO_RATE,
  videoBitrateMode: 'constant' as const,
  videoKeyFrameIntervalDuration: 2000,
});
