/** What a DJ has set for own broadcasts. */
import { onUserChange } from '../../core/session';
import { readSettings, writeJson } from '../../core/storage';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { type LayoutChoice, USUAL_LAYOUT } from '../live-picture/live-layout';
import type { QualitySettings } from '../live-stream/stream-quality';

/** Each select's and button's value is stored as the text that stands in its markup. */
export interface OnAirManagerSettings extends QualitySettings, LayoutChoice {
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
  ...USUAL_LAYOUT,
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

/** What the DJ has chosen in the manager, kept on this device. */
export const cfg = readSettings(KEY, DEF);

export const saveCfg = (): void => void writeJson(KEY, cfg);

function forgetTitle(): void {
  cfg.title = '';
  saveCfg();
}
// The equalizer's window would write back what was set when it opened.
if (IS_MAIN_WINDOW) onUserChange(forgetTitle);
