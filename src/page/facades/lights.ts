/**
 * What the light show and the PC lighting offer the rest of the page. Values without a unit go from 0 to 1; colours are
 * "#" and six hexadecimal digits. The room is measured in metres from the middle of its floor: `x` to the right, `y`
 * towards the audience, `z` up. What the facades hand out is alive: change it in place, then call `save`.
 */
import type { SerialPortEntry, TrackName } from '../../shared/records';
import type { SectionType, SongMapRecord } from './dj';

/** "mh" is a moving head. */
export type FixtureKind =
  'par' | 'bar' | 'mh' | 'laser' | 'strobe' | 'blinder' | 'fog' | 'dimmer' | 'effect' | 'other';

/** What a DMX channel does: brightness, colours, movement with its fine bytes, shutter, wheels, laser, fixed values. */
export type ChannelType =
  | ('dim' | 'r' | 'g' | 'b' | 'w' | 'a' | 'uv' | 'c_' | 'm_' | 'y_' | 'pan' | 'panf' | 'tilt' | 'tiltf')
  | ('sh' | 'cw' | 'gw' | 'fog' | 'spin' | 'on' | 'lpat' | 'lrot' | 'lx' | 'ly' | 'lzoom' | 'lcol' | 'x');

type Range = readonly [from: number, to: number];

export interface FixtureChannel {
  t: ChannelType;
  /** Which head it belongs to; the first unless given. */
  h?: number;
  /** The value of a fixed channel. */
  v?: number;
  /** A shutter's values for open and closed. */
  o?: number;
  c?: number;
  /** A shutter's strobe values, a colour wheel's values with their colours, or a gobo wheel's values. */
  s?: Range | readonly (readonly [value: number, color: string])[] | readonly number[];
  /** Where a shutter dims as well. */
  d?: Range;
  /** What the value is scaled to. */
  r?: Range;
}

export interface FixtureProfile {
  id: string;
  n: string;
  /** The maker; general templates have none. */
  m?: string;
  k: FixtureKind;
  modes: readonly { n: string; c: readonly FixtureChannel[]; pr?: number; tr?: number }[];
  /** How far it can pan and tilt, in degrees. */
  pr?: number;
  tr?: number;
}

/** Where a head may point: the middle as pan and tilt, and half its width and height in degrees. */
export interface FixtureZone {
  p: number;
  t: number;
  w: number;
  h: number;
}

/** A fixture of the user's, made from a profile. */
export interface Fixture {
  id: string;
  pid: string;
  name: string;
  k: FixtureKind;
  mode: string;
  ch: FixtureChannel[];
  /** The first of its DMX channels, from 1 to 512, and the universe from 0. */
  addr: number;
  uni?: number;
  pr: number;
  tr: number;
  pos: { x: number; y: number; z: number };
  mount: 'ceil' | 'floor';
  /** In degrees about the vertical axis. */
  rot?: number;
  /** Where it rests, and how far it moves from there. */
  panC: number;
  tiltC: number;
  size: number;
  sizeP?: number;
  sizeT?: number;
  /** How far its heads fan out. */
  spread?: number;
  invPan: boolean;
  invTilt: boolean;
  still?: boolean;
  zoneOn?: boolean;
  zones?: FixtureZone[];
  /** How the real fixture differs from the model; `offP` in degrees. */
  flipP?: boolean;
  flipT?: boolean;
  offP?: number;
  /** Takes no part in the show. */
  off?: boolean;
  role?: 'bass' | 'static';
  bright?: number;
  speedFix?: 1;
}

/** Finds room for fixtures, on the wire and in the room. Only what says so saves the settings. */
interface FixtureOperations {
  readonly GEN: readonly FixtureProfile[];
  /** German names. */
  readonly CH_TYPES: readonly (readonly [type: ChannelType, label: string])[];
  readonly KINDS: Readonly<Record<FixtureKind, string>>;
  /** These three save. */
  addFixture(profile: FixtureProfile, mode: number, count: number): Fixture[];
  dupFixture(id: string): Fixture | null;
  removeFixture(id: string): void;
  /** Free places for so many fixtures of so many channels; fewer when there is no more room. */
  planAddrs(channels: number, count: number): { uni: number; addr: number }[];
  /** 0 when there is no room. */
  freeAddr(channels: number): number;
  /** The fixtures whose addresses can't be right. */
  overlaps(): Set<string>;
  headCount(fixture: Fixture): number;
  hasPan(fixture: Fixture): boolean;
  uniCount(): number;
  /** Fits a fixture's movement to the room. */
  fitRoom(fixture: Fixture): Fixture;
  autoPlace(fixtures?: readonly Fixture[]): void;
  initZones(fixture: Fixture): FixtureZone[];
  splitZones(fixture: Fixture): FixtureZone[];
  /** The pose in which a fixture is calibrated, and what the real one must be sent for a pan or tilt. */
  calPose(fixture: Fixture): { pan: number; tilt: number };
  realPan(fixture: Fixture, pan: number): number;
  realTilt(fixture: Fixture, tilt: number): number;
  /** Beams are [x to the right, y up, z towards the audience]. */
  readonly _walls: {
    beamDir(fixture: Fixture, pan: number, tilt: number): [x: number, y: number, z: number];
    backWall(fixture: Fixture): Wall | null;
    hitsWall(fixture: Fixture, pan: number, tilt: number, wall: Wall | null): boolean;
  };
  /** Empty when the database can't be loaded. */
  loadDb(): Promise<readonly FixtureProfile[]>;
  /** Takes a fixture from a file of QLC+ over and saves; fails when it is none. */
  importQxf(text: string): FixtureProfile;
}
type Wall = 'x-' | 'x+' | 'z-' | 'z+';

// The show

export type LightInterface = 'none' | 'artnet' | 'sacn' | 'enttec' | 'opendmx' | 'siudi' | 'udmx';

export interface LightSettings {
  /** Whether lights are driven at all, and whether the show runs. */
  on: boolean;
  show: boolean;
  /** Whether it ever ran. */
  ran?: boolean;
  /** Which state of the list the fixtures' channels have learnt their strobe values from. */
  knowsStrobes?: boolean | number;
  master: number;
  style: 'auto' | 'chill' | 'party' | 'club';
  intensity: number;
  strobe: boolean;
  dropFx: 'konzert' | 'normal' | 'sanft';
  /** "auto", "off" or a key of `SCENES`. */
  scene: string;
  sceneColors: boolean;
  chatLight: boolean;
  chatToast: boolean;
  laser: boolean;
  fog: boolean;
  /** Colours from the cover. */
  artColors: boolean;
  /** A key of `PALETTES`, or "custom" for the colours in `custom`. */
  palette: string;
  custom: string[];
  idle: 'glow' | 'rainbow' | 'fire' | 'warm' | 'off';
  /** Milliseconds: by how much the lights follow later, the sound of another device comes later, frames go out later. */
  delay: number;
  remoteDelay: number;
  outDelay: number;
  bassFx: number;
  avoidWalls: boolean;
  motorCare: 0 | 1 | 2;
  audioSrc: 'kavoron' | 'system' | 'input';
  /** An audio input's id; empty for the usual one. */
  audioDev: string;
  /** How far heads move, as a factor. */
  cover: number;
  /** Beats after which programs change; 0 for never. */
  change: number;
  /** The brightness of calm parts. */
  calm: number;
  whiteHit: boolean;
  dropFlash: boolean;
  strobeSpeed: number;
  /** The level from which lasers are on. */
  laserFrom: 0 | 1 | 2;
  /** In seconds. */
  fogGap: number;
  fogLen: number;
  /** Programs that are never chosen. */
  skip: string[];
  /** The light studio's preview. */
  quality: 'auto' | 'high' | 'mid' | 'low';
  crowd?: boolean;
  /** False where song maps are not to be used. */
  songMap?: boolean;
  /** Frames a second. */
  rate: number;
  /** Universes on the network, from 1 to 4. */
  unis: number;
  glow: boolean;
  imported: FixtureProfile[];
  iface: {
    type: LightInterface;
    host: string;
    universe: number;
    portInfo: { usbVendorId?: number; usbProductId?: number } | null;
    siudiEp?: number;
    siudiFmt?: string;
  };
  /** Width, depth and height. */
  room: { w: number; d: number; h: number };
  fixtures: Fixture[];
}

/** What a fixture's head shows. */
export interface HeadState {
  dim: number;
  r: number;
  g: number;
  b: number;
  uv: number;
  strobe: number;
  pan: number;
  tilt: number;
  /** A slot of the wheel. */
  gobo: number;
  fog: number;
  spin: number;
  /** The laser: 1 when on; pattern, position, turn, zoom and colour. */
  lon: number;
  lpat: number;
  lx: number;
  ly: number;
  lrot: number;
  lzoom: number;
  lcol: number;
  /** Where the motors were last sent, while they are spared. */
  _mp?: number;
  _mt?: number;
}

/** The music as the lights see it, 40 times a second. Times are seconds of the page's clock. */
export interface MusicState {
  playing: boolean;
  /** "~ext" for another source, "~demo" for the demonstration. Empty it to have the track taken up anew. */
  track: TrackName;
  /** The device whose music the lights follow, if it isn't this one. */
  remote: string;
  t: number;
  bass: number;
  mid: number;
  high: number;
  /** The last hit of the bass: its fading, its strength, and how many there were. */
  kick: number;
  kickS: number;
  kickNo: number;
  kickRaw: number;
  envF: number;
  /** Negative before a grid's first bar. */
  beatNo: number;
  /** Where in the beat. */
  phase: number;
  /** Whether one has just begun. */
  beat: boolean;
  bpm: number;
  /** Whether the beats come from an analysis, and whether from a song map. */
  grid: boolean;
  map: boolean;
  /** Where in the track the last beat was that was heard, in seconds. */
  beatPos: number;
  /** The song map's section; empty without one. */
  sec: SectionType | '';
  raw: boolean;
  /** 1 on a beat whose kick pauses. */
  gap: 0 | 1;
  lead: number;
  /** Calm, groove or peak. */
  level: 0 | 1 | 2;
  levelT: number;
  /** 1 at a drop, then falling. */
  drop: number;
  lastDropT: number;
  /** How near the drop is. */
  build: number;
  energy: number;
  genre: string;
}

export interface ProgramState {
  par: string;
  mh: string;
  /** Makes the show's chance repeatable within one choice of programs. */
  seed: number;
  /** What ran before, and since when it doesn't. */
  prevPar?: string;
  tPar: number;
  prevMh?: string;
  tMh: number;
  var: number;
  bar0: number;
}

/** What the user does by hand; it wins over the show. */
export interface ManualState {
  blackout: boolean;
  flash: boolean;
  strobe: boolean;
  fog: boolean;
  /** One of `FX`. */
  fx: string | null;
  demo: boolean;
  /** Programs that stay. */
  parProg: string | null;
  mhProg: string | null;
  /** The fixture that is to show which one it is. */
  identify: string | null;
  /** Raw values from 0 to 255 by the channels' indexes. */
  test: { id: string; vals: Record<number, number> } | null;
  cal: { id: string; pan: number; tilt: number } | null;
  /** The fixture whose zones show: one head's or all. */
  zone?: { id: string; hi: number; all: boolean; sweep: boolean } | null;
}

/** The show as other devices of the account see it, so that they can light up with it. */
export interface LightShowInfo {
  on: true;
  pal: readonly string[];
  track: TrackName;
  bpm: number;
  grid: boolean;
  /** Seconds of the track: a beat of the grid, and the next drop or 0. */
  off: number;
  drop: number;
  lvl: 0 | 1 | 2;
  en: number;
  build: number;
  strobe: boolean;
  prog: string;
}

export interface LightScene {
  n: string;
  pal: readonly string[];
  rgb: readonly LightColor[];
  /** How far drops may go. */
  fx: 0 | 1 | 2;
  /** Programs for drops. */
  drop?: readonly string[];
}

export type LightColor = readonly [red: number, green: number, blue: number];

interface ShowOperations {
  readonly heads: Map<string, HeadState[]>;
  readonly manual: ManualState;
  readonly music: MusicState;
  readonly programs: ProgramState;
  readonly PALETTES: Readonly<Record<string, readonly string[]>>;
  readonly SCENES: Readonly<Record<string, LightScene>>;
  readonly FX: readonly string[];
  readonly PROGS: { readonly par: readonly string[]; readonly mh: readonly string[] };
  /** Switches the lights on with their interface, or off. */
  setEnabled(on: boolean): Promise<void>;
  setShow(on: boolean): void;
  nextProgram(): void;
  /** An empty program lets the show choose again. */
  setProgram(kind: 'par' | 'mh', program: string): void;
  palette(): readonly LightColor[];
  activeScene(): LightScene | null;
  /** Empty while it isn't known. */
  genre(): string;
  state(fixture: Fixture): HeadState[];
  /** Keeps the analysis of the music going for somebody, by name, while the show is off. */
  needTick(who: string, needed: boolean): void;
  tvInfo(): LightShowInfo | null;
  openStudio(): Promise<void>;
  _tick(): void;
  _render(): void;
}

/** What the user put on a track's song map, at a time in seconds; `v` is a colour. */
export interface LightCue {
  t: number;
  type: string;
  v?: string;
}

export interface LightCueType {
  /** Of one group, one cue fits in one place. */
  g: 'fx' | 'mode' | 'col';
  /** In beats. */
  dur?: number;
  /** Whether it begins with a bar. */
  bar?: boolean;
  /** Whether it happens once, when it is passed. */
  once?: boolean;
  n: string;
  i: string;
}

interface CueOperations {
  readonly CUE_TYPES: Readonly<Record<string, LightCueType>>;
  getCues(track: TrackName): readonly LightCue[];
  addCue(track: TrackName, time: number, type: string, value?: string): LightCue | null;
  /** Deletes the nearest one within so many seconds, half a second by default. */
  delCue(track: TrackName, time: number, tolerance?: number): boolean;
  clearCues(track: TrackName): void;
  /** The current track's map, if it is in memory. */
  songMap(): SongMapRecord | null;
  reanalyze(track: TrackName): void;
}

// Sound that comes in, and DMX that goes out

export interface OutputStatus {
  connected: boolean;
  /** In German, for the user. */
  error: string;
  type: LightInterface;
  fps: number;
}

/** Another sound than the player's. */
export interface OutsideSource {
  on: boolean;
  /** In German, for the user. */
  err: string;
  level: number;
}

/** What a search for a way to talk to an adapter has found. */
export interface SiudiProbeResult {
  out: readonly string[];
  in: readonly string[];
  ctrl: readonly string[];
  found: { ep: number; fmt: string } | null;
}

interface ConnectionOperations {
  readonly status: OutputStatus;
  readonly ext: OutsideSource;
  /** Universes of 512 values: all four, and the first alone. */
  readonly frames: Uint8Array;
  readonly frame: Uint8Array;
  /** `choose` answers a port's id, or nothing; without it only a port that was chosen before is taken. */
  connect(
    type: LightInterface,
    options?: Partial<LightSettings['iface']> | null,
    choose?: ((ports: readonly (SerialPortEntry & { rec: boolean })[]) => Promise<string>) | null,
  ): Promise<boolean>;
  disconnect(): Promise<void>;
  siudiProbe(onProgress?: (text: string) => void): Promise<SiudiProbeResult>;
  /** For a report; null while no such adapter was there. */
  usbDiag(): object | null;
  startExt(): Promise<boolean>;
  setAudioSource(source: LightSettings['audioSrc'], device?: string): Promise<boolean>;
  audioInputs(): Promise<{ id: string; name: string }[]>;
  /** What came from the phone or the stream's chat last. */
  readonly remote: object;
}

export interface LightEvents {
  /** The settings are being saved. */
  change: [];
  status: [status: OutputStatus];
  /** Another sound source has started, ended or failed. */
  ext: [];
  /** 40 times a second. */
  frame: [];
  songmap: [track: TrackName];
  drop: [];
  /** Somebody in the stream's chat has changed the light. */
  remote: [command: object];
  cues: [track: TrackName];
  ports: [ports: readonly SerialPortEntry[]];
}

export interface LightShow extends FixtureOperations, ShowOperations, CueOperations, ConnectionOperations {
  readonly cfg: LightSettings;
  save(): void;
  /** Calls back on each event; there is no way to end it. */
  on<Name extends keyof LightEvents>(event: Name, callback: (...data: LightEvents[Name]) => void): void;
  /** The settings as a file; fails when the text is none. */
  exportConfig(): string;
  importConfig(text: string): void;
}

// PC lighting

export interface RgbSettings {
  on: boolean;
  fx: string;
  bright: number;
  bass: number;
  idle: 'glow' | 'off';
  /** Colours a second. */
  rate: number;
  /** `off` names the devices that stay dark. */
  orgb: { on: boolean; host: string; port: number; off: string[] };
  govee: { ip: string; sku: string; off?: boolean }[];
  wled: { ip: string; leds: number; off?: boolean }[];
}

export interface PcLights {
  readonly cfg: RgbSettings;
  save(): void;
  setEnabled(on: boolean): void;
  readonly state: {
    orgb: 'off' | 'wait' | 'ok' | 'err';
    orgbErr: string;
    devices: readonly { idx: number; name: string; leds: number }[];
    sent: number;
  };
  /** 30 points of red, green and blue. */
  readonly px: Float32Array;
  /** Fills `out` with the colours of so many lights, from 0 to 255. */
  sample(count: number, out: Uint8Array): Uint8Array;
  orgbConnect(): Promise<void>;
  _draw(): void;
}

declare global {
  interface Window {
    KavoronLicht?: LightShow;
    KavoronRgb?: PcLights;
    /** The light studio, once it was opened. */
    KavoronLichtUI?: {
      open(): void;
      close(): void;
      readonly _S3: object;
      _set(tab: 'show' | 'fx' | 'room' | 'conn', view?: '3d' | 'top'): void;
      _edit(fixture: string): void;
      _wizard(): void;
    };
  }
}
