/** Drives stage lights from the music. */
import type { LightShow } from '../../facades/lights';
import { FX } from '../light-core/effect-pads';
import { CUE_TYPES } from '../light-core/light-cues';
import { activeScene, PALETTES, paletteOf, SCENES } from '../light-core/palettes';
import { nextProgram, PROGS, setProgram } from '../light-core/programs';
import { headStates } from '../light-core/rig';
import { fixtureOperations } from './fixture-operations';
import { needTick, run, setEnabled, setShow, stage, tick } from './light-clock';
import { on } from './light-events';
import { connectStored, darken, frames, output } from './light-output';
import { startLightSettings } from './light-settings-page';
import { saveNow } from './light-settings';
import { audioInputs, ext, setAudioSource, startExt } from './outside-sound';
import { startRemoteCommands } from './remote-commands';
import { tvInfo } from './show-info';
import { exportConfig, importConfig, rig, save } from './show-rig';
import { openStudio } from './studio-entry';

const { manual, music, programs, heads, remote } = rig;

const facade: LightShow = {
  get cfg() {
    return rig.settings;
  },
  ...{ save, on, exportConfig, importConfig, ...fixtureOperations },
  ...{ manual, music, programs, heads, remote, PALETTES, SCENES, FX, PROGS, CUE_TYPES },
  ...{ needTick, setEnabled, setShow, tvInfo, openStudio, _tick: tick, _render: stage.render },
  ...{ ext, startExt, setAudioSource, audioInputs },
  nextProgram: () => nextProgram(rig),
  setProgram: (kind, program) => setProgram(rig, kind, program),
  palette: () => paletteOf(rig),
  activeScene: () => activeScene(rig),
  genre: () => music.genre,
  state: (fixture) => headStates(rig, fixture),
  songMap: () => rig.songMap(music.track),
};

export function startLightShow(): void {
  window.KavoronLicht = facade;
  startLightSettings();
  startRemoteCommands();
  run();
}
