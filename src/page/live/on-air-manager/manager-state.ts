/** What the manager's parts know in common. A part with values of its own adds them by `declare module`. */
import { onSignInChange } from '../../core/session';
import { cfg, type OnAirManagerSettings } from './manager-settings';

/** Who the user is as a DJ, and whether the server has room for a broadcast. */
export interface OnAirMeReply {
  id: number;
  user_name: string;
  avatar: string | null;
  followers: number;
  /** The server can encode H.264. */
  encoder: boolean;
  slots_free: number;
  /** The user's running broadcast, from wherever it comes. */
  live: { obs?: boolean } | null;
  profile: DjProfile;
}

export interface DjProfile {
  dj_name: string;
  bio: string;
  website: string;
  website_status: 'pending' | 'approved' | 'rejected' | null;
  /** What the admin says of the website. */
  website_note: string | null;
  /** An admin has barred the account from going live. */
  blocked: boolean;
}

/** The sources that are captured; the player's music is switched by `cfg.musicOn`. */
export type CapturedKind = 'screen' | 'cam' | 'mic' | 'pc' | 'line';

/** Each is the running capture, or null. */
type Captures = Record<CapturedKind, MediaStream | null>;

export interface ManagerState extends Captures {
  cfg: OnAirManagerSettings;
  /** The server's last answer; null before the first. */
  me: ({ ok: boolean; error?: string } & Partial<OnAirMeReply>) | null;

  /** The running studio broadcast, or null. */
  sid: string | number | null;
  /** Whether one is about to run. */
  starting: boolean;
  /** When it began, in Unix milliseconds. */
  started: number;
  viewers: number;
  peak: number;
  /** Viewers can see it. */
  ready: boolean;
  warn: string;
  /** How the stream gets through to the server, in words. */
  upload: string;
  /** Shown above everything; empty for nothing. */
  err: string;

  /** Whether a frame has come since the page last drew its picture; undefined where nobody can tell. */
  fresh: boolean | undefined;
  /** The stage, once the view is built. */
  canvas: HTMLCanvasElement | null;
  g: CanvasRenderingContext2D | null;
  devices: { cams: MediaDeviceInfo[]; mics: MediaDeviceInfo[] };
  /** What the automatic quality has chosen, in words. */
  autoInfo: string;
}

export const manager: ManagerState = {
  cfg,
  me: null,
  sid: null,
  starting: false,
  started: 0,
  viewers: 0,
  peak: 0,
  ready: false,
  warn: '',
  upload: '',
  err: '',
  screen: null,
  cam: null,
  mic: null,
  pc: null,
  line: null,
  fresh: undefined,
  canvas: null,
  g: null,
  devices: { cams: [], mics: [] },
  autoInfo: '',
};

/**
 * Captured sound of the PC holds everything that it plays, the player's music included. So that music is muted
 * meanwhile, and nobody knows which song it is.
 */
export const screenLoopback = (): boolean =>
  manager.pc !== null || (manager.screen?.getAudioTracks().length ?? 0) > 0;

onSignInChange(() => {
  manager.me = null;
  manager.err = '';
});
