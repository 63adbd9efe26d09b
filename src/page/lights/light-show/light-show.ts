/** Drives stage lights from the music. */
import { whenLoaded } from '../../core/started';
import type { LightShow } from '../../facades/lights';
import type { DmxOutput } from '../dmx-output/dmx-output';
import { UNIVERSE } from '../fixtures/patch';
import { CUE_TYPES } from '../light-core/hearing/light-cues';
import { FX } from '../light-core/painting/effect-pads';
import { activeScene, PALETTES, paletteOf, SCENES } from '../light-core/palettes';
import { nextProgram, PROGS, setProgram } from '../light-core/programs';
import { headStates } from '../light-core/rig';
import { fixtureOperations } from './fixture-operations';
import { frames, output, startOutput } from './lamp-output';
import { markLightButton } from './light-button';
import { connectStored, needTick, run, setEnabled, setShow, stage, tick } from './light-clock';
import { on } from './light-events';
import { saveNow } from './light-settings';
import { startLightSettings } from './light-settings-page';
import { lightMapOf } from './light-song-maps';
import { openLightStudio } from './light-studio-entry';
import { audioInputs, ext, setAudioSource, startExt } from './outside-sound';
import { addCue, clearCues, delCue, getCues } from './own-cues';
import { startRemoteCommands } from './remote-commands';
import { tvInfo } from './show-info';
import { exportConfig, importConfig, rig, save } from './show-rig';
import { learnStrobeValues } from './strobe-values';
import { reanalyze } from './wanted-maps';

const { manual, music, programs, heads, remote } = rig;

/** As `importConfig`, and looks up what its fixtures lack. */
export function importSetup(text: string): boolean {
  const wouldStrobe = importConfig(text);
  void learnStrobeValues();
  return wouldStrobe;
}

const createFacade = ({ status, connect, disconnect, siudiProbe, usbDiag }: DmxOutput): LightShow => ({
  get cfg() {
    return rig.settings;
  },
  save,
  on,
  exportConfig,
  ...fixtureOperations,
  importConfig: importSetup,
  manual,
  music,
  programs,
  heads,
  remote,
  PALETTES,
  SCENES,
  FX,
  PROGS,
  CUE_TYPES,
  needTick,
  setEnabled,
  setShow,
  tvInfo,
  _tick: tick,
  _render: stage.render,
  openStudio: openLightStudio,
  status,
  connect,
  disconnect,
  siudiProbe,
  usbDiag,
  frames,
  frame: frames.subarray(0, UNIVERSE),
  ext,
  startExt,
  setAudioSource,
  audioInputs,
  getCues,
  addCue,
  delCue,
  clearCues,
  reanalyze,
  nextProgram: () => nextProgram(rig),
  setProgram: (kind, program) => setProgram(rig, kind, program),
  palette: () => paletteOf(rig),
  activeScene: () => activeScene(rig),
  genre: () => music.genre,
  state: (fixture) => headStates(rig, fixture),
  songMap: () => lightMapOf(music.track),
});

export function startLightShow(): void {
  startOutput();
  window.KavoronLicht = createFacade(output);
  startLightSettings();
  startRemoteCommands();
  window.addEventListener('pagehide', saveNow);
  markLightButton();
  on('change', markLightButton);
  // The first picture doesn't need it.
  whenLoaded(() => {
    run();
    if (rig.settings.audioSrc !== 'kavoron') void startExt();
    const isReady = learnStrobeValues();
    if (rig.settings.on) void isReady.then(connectStored);
  });
}
