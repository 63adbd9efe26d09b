/** What a DJ has set for own broadcasts, and which picture and bit rate follow from it. */
import { readSettings, writeJson } from '../../core/storage';

/** Each select's and button's value is stored as the text that stands in its markup. */
export interface OnAirManagerSettings {
  quality: '480' | '720' | '1080';
  /** The camera's box beside a shared screen: top or bottom, then left or right. */
  camPos: 'tl' | 'tr' | 'bl' | 'br';
  camSize: 's' | 'm' | 'l';
  camShape: 'rect' | 'round' | 'circle';
  camMirror: boolean;
  /** The song shows at the picture's lower edge. */
  npBar: boolean;
  liveBadge: boolean;
  /** The player's music is part of the broadcast. */
  musicOn: boolean;
  musicVol: number;
  micVol: number;
  scrVol: number;
  lineVol: number;
  /** The microphone without its echo and noise. */
  echo: boolean;
  /** Chosen devices; empty for the system's own choice. */
  camId: string;
  micId: string;
  lineId: string;
  /** Whether the picker's box for the PC's sound was ticked. */
  scrAudio: boolean;
  title: string;
  mode?: 'studio' | 'obs';
  /** The quality follows the connection, unless false. */
  auto?: boolean;
  fps?: '30' | '60';
  boost?: keyof typeof BOOST;
  /** The low-level encoder, or the browser's own recorder. */
  enc?: 'pro' | 'rec';
  tab?: 'mix' | 'layout' | 'dev';
  /** An OBS broadcast tells the player's song, unless false. */
  obsSong?: boolean;
}

const KEY = 'kavoron_onair_cfg';

const DEF: OnAirManagerSettings = {
  quality: '720',
  camPos: 'br',
  camSize: 'm',
  camShape: 'round',
  camMirror: true,
  npBar: true,
  liveBadge: true,
  musicOn: true,
  musicVol: 1,
  micVol: 1,
  scrVol: 1,
  lineVol: 1,
  echo: true,
  camId: '',
  micId: '',
  lineId: '',
  scrAudio: false,
  title: '',
};

export const cfg = readSettings(KEY, DEF);

export const saveCfg = (): void => void writeJson(KEY, cfg);

const USUAL = { width: 1280, height: 720, rate: 5_000_000 };
/** Sizes, and bits a second of the picture at 30 frames. */
const QUAL: Record<string, { width: number; height: number; rate: number }> = {
  480: { width: 854, height: 480, rate: 2_500_000 },
  720: USUAL,
  1080: { width: 1920, height: 1080, rate: 8_000_000 },
};
export const BOOST = { normal: 1, hoch: 1.5, max: 2.2 };

export const pictureOf = (quality: string) => QUAL[quality] ?? USUAL;

export const fpsSel = (): 30 | 60 => (cfg.fps === '60' ? 60 : 30);

/** The picture's bits a second. */
export function vbr(quality: string, boost = cfg.boost): number {
  const factor = (boost && BOOST[boost]) ?? 1;
  return Math.round(pictureOf(quality).rate * factor * (fpsSel() === 60 ? 1.5 : 1));
}

/** 5000000 as "5,0". */
export const inMegabits = (rate: number): string => (rate / 1e6).toFixed(1).replace('.', ',');
