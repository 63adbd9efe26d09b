/**
 * Everything that a page can ask of the main process, in one table: the preload builds `DesktopBridge` from it,
 * the main process answers it, and the page calls it with these types.
 */

import type {
  ArtNetNode,
  CaptureSource,
  DiscordActivityPayload,
  DmxUniverseMessage,
  EqCommand,
  EqualizerInfo,
  MediaCacheInfo,
  MediaKeyAction,
  MiniControlCommand,
  NowPlayingRecord,
  SerialPortEntry,
  SongPreview,
  TrackName,
  UpdateCheckResult,
  UsbDeviceEntry,
} from './records';
import type { OverlayAudioFrame, OverlayDesign, OverlayEvent } from './stream-overlay';

/** The type parameters live only in the compiler; at run time a member is its kind. */
type Flag = { readonly kind: 'flag' };
/** Answered exactly once; never fails, since the main process answers `neutral` instead. */
type Ask<Args extends unknown[], Answer> = {
  readonly kind: 'ask';
  readonly neutral: Answer;
  readonly args?: Args;
};
type Tell<Args extends unknown[]> = { readonly kind: 'tell'; readonly args?: Args };
/** Calls back on every push; a push that comes before the registration is lost. */
type Listener<Args extends unknown[]> = { readonly kind: 'listener'; readonly args?: Args };

const flag: Flag = { kind: 'flag' };
const ask = <Args extends unknown[], Answer>(neutral: Answer): Ask<Args, Answer> => ({
  kind: 'ask',
  neutral,
});
const tell = <Args extends unknown[] = []>(): Tell<Args> => ({ kind: 'tell' });
const listener = <Args extends unknown[] = []>(): Listener<Args> => ({ kind: 'listener' });

/** What the playing window knows of the record; the main process fills in the rest, and keeps a queue until another comes. */
export type NowPlayingReport = Partial<NowPlayingRecord> & Pick<NowPlayingRecord, 'queueIndex' | 'volume'>;

export const bridgeTable = {
  desktop: flag,
  mediaCache: flag,

  // Windows
  enterMiniPlayer: tell(),
  exitMiniPlayer: tell(),
  minimizeMiniWindow: tell(),
  openEqualizerWindow: tell(),
  closeEqualizerWindow: tell(),
  minimizeWindow: tell(),
  toggleMaximizeWindow: tell(),
  closeWindow: tell(),
  bringForward: tell(),
  onMiniWindowOpened: listener(),

  // Relays between windows
  sendMiniControl: tell<[command: MiniControlCommand]>(),
  onMiniControl: listener<[command: MiniControlCommand]>(),
  reportNowPlaying: tell<[report: NowPlayingReport]>(),
  onNowPlayingSync: listener<[record: NowPlayingRecord]>(),
  sendEqCommand: tell<[command: EqCommand]>(),
  onEqCommand: listener<[command: EqCommand]>(),
  requestEqState: tell(),
  onEqStateRequest: listener(),
  sendEqStateResponse: tell<[info: EqualizerInfo]>(),
  onEqStateResponse: listener<[info: EqualizerInfo]>(),

  // Audio cache
  prefetchTracks: tell<[userId: number, names: TrackName[], token: string]>(),
  songLoads: tell<[isLoading: boolean]>(),
  leaveTrack: tell<[userId: number, name: TrackName]>(),
  mediaCacheInfo: ask<[], MediaCacheInfo>({ count: 0, bytes: 0 }),
  clearMediaCache: ask<[], boolean>(true),

  // Start-up
  splashProgress: tell<[fraction: number, text: string, userName: string]>(),
  appReady: tell(),

  // Update
  checkForUpdatesNow: ask<[], UpdateCheckResult>({ ok: false, error: '' }),
  startUpdateDownload: tell(),
  installUpdateNow: tell(),
  onUpdateAvailable: listener<[version: string, changes: string[]]>(),
  onUpdateDownloadProgress: listener<[percent: number]>(),
  onUpdateReady: listener(),

  // Version and device name
  getAppVersion: ask<[], string>(''),
  getDeviceName: ask<[], string>('Windows-PC'),

  // Discord
  updateDiscordActivity: tell<[activity: DiscordActivityPayload]>(),
  clearDiscordActivity: tell(),

  // Join links and media keys
  onJamJoinCode: listener<[code: string]>(),
  onMediaKey: listener<[action: MediaKeyAction]>(),

  // Light show and PC lighting
  lichtUdp: tell<[message: DmxUniverseMessage]>(),
  lichtUdpClose: tell(),
  /** While it is so, the window stays for a moment when it is closed, and calls `darkenLights`. */
  setLightsConnected: tell<[isConnected: boolean]>(),
  lichtArtnetFind: ask<[], ArtNetNode[]>([]),
  lichtLoopbackArm: ask<[], boolean>(false),
  onLichtSerialPorts: listener<[ports: SerialPortEntry[]]>(),
  lichtSerialChoose: tell<[portId: string]>(),
  onLichtUsbDevices: listener<[devices: UsbDeviceEntry[]]>(),
  lichtUsbChoose: tell<[deviceId: string]>(),
  rgbOrgbConnect: ask<
    [address: { host: string; port: number }],
    { ok: boolean; devices: { idx: number; name: string; leds: number }[]; error?: string }
  >({ ok: false, devices: [] }),
  rgbOrgbLeds: tell<[frame: { idx: number; rgb: Uint8Array }]>(),
  rgbOrgbClose: tell(),
  /** OpenRGB was connected, and is no longer. */
  onRgbOrgbLost: listener(),
  rgbGoveeScan: ask<[], { ip: string; sku: string; id: string }[]>([]),
  rgbUdp: tell<[datagram: { host: string; port: number; data: string | Uint8Array }]>(),
  /** The PC is back from standby. */
  onWake: listener(),

  // On Air
  onairSources: ask<[], CaptureSource[]>([]),
  onairPick: ask<[sourceId: string | null, withSound: boolean], boolean>(true),
  /** While it is so, the window stays for a moment when it is closed, and calls `endBroadcast`. */
  setBroadcasting: tell<[isLive: boolean]>(),

  // Stream overlay
  overlaySetConfig: tell<[design: OverlayDesign]>(),
  /** Empty until a design was stored. */
  overlayGetConfig: ask<[], Partial<OverlayDesign>>({}),
  overlayClientCount: ask<[], number>(0),
  overlayAudio: tell<[frame: OverlayAudioFrame]>(),
  overlayEvent: tell<[event: OverlayEvent]>(),
  onOverlayClients: listener<[count: number]>(),

  // Amazon sign-in and previews
  amazonLogin: ask<[url: string, landing?: string], string | null>(null),
  songPreview: ask<[song: { id: string; artist: string; title: string }], SongPreview>({
    ok: false,
    error: '',
  }),
};

type BridgeTable = typeof bridgeTable;

/** The names of one kind of member, such as all asks. */
type NamesOf<Kind> = { [N in keyof BridgeTable]: BridgeTable[N] extends Kind ? N : never }[keyof BridgeTable];
export type AskName = NamesOf<{ kind: 'ask' }>;
export type TellName = NamesOf<{ kind: 'tell' }>;
export type ListenerName = NamesOf<{ kind: 'listener' }>;

type ArgsOf<Member> = Member extends { readonly args?: infer Args extends unknown[] } ? Args : never;
export type BridgeArgs<N extends AskName | TellName | ListenerName> = ArgsOf<BridgeTable[N]>;
export type BridgeAnswer<N extends AskName> =
  BridgeTable[N] extends Ask<infer _Args, infer Answer> ? Answer : never;

/** What pages find as `window.DesktopBridge`; missing in a browser and in the phone apps. */
export type DesktopBridge = {
  readonly [N in keyof BridgeTable]: N extends AskName
    ? (...args: BridgeArgs<N>) => Promise<BridgeAnswer<N>>
    : N extends TellName
      ? (...args: BridgeArgs<N>) => void
      : N extends ListenerName
        ? (callback: (...args: BridgeArgs<N>) => void) => void
        : true;
};
