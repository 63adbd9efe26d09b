/** What a DJ has set for own broadcasts. */
import { readSettings, writeJson } from '../../core/storage';
import type { QualitySettings } from '../live-stream/stream-quality';

/** Each select's and button's value is stored as the text that stands in its markup. */
export interface OnAirManagerSettings extends QualitySettings {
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
