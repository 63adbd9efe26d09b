/** What the account's pages, and the music on the user's other devices, offer the rest of the page. */
import type { TrackName } from '../../shared/records';
import type { RepeatMode } from '../server/player-operations';
import type { LightShowInfo } from './lights';

/** What a device says of its playback; everything is empty while it plays no queue of its own. */
export interface ConnectState {
  track_name: TrackName;
  position_ms: number;
  /** As the server reckons it at the moment of its answer. */
  position_now_ms?: number;
  duration_ms: number;
  playing: boolean;
  /** From 0 to 1. */
  volume: number;
  queue: readonly TrackName[];
  queue_index: number;
  /** The place of the first of these names in the device's own queue, which may be longer. */
  queue_start?: number | undefined;
  shuffle: boolean;
  repeat: RepeatMode;
  light?: LightShowInfo;
  /** Only of devices with an equalizer that others may set: keys and labels, and the current key. */
  eq_presets?: readonly (readonly [key: string, label: string])[];
  eq?: string;
}

export interface ConnectDevice {
  device_id: string;
  name: string;
  platform: 'windows' | 'linux' | 'macos' | 'android' | 'ios' | 'web' | 'echo';
  is_self?: boolean;
  /** The speaker's own id, where it is an Echo. */
  echo?: string;
  state: ConnectState;
}

export interface Connect {
  /** `controlling` is the device that this one steers; null while it plays for itself. */
  readonly state: { readonly devices: readonly ConnectDevice[]; readonly controlling: ConnectDevice | null };
  /** Moves the music to a device, or back here; `disconnect` leaves it there. */
  transferTo(device: ConnectDevice): void;
  playHere(): void;
  disconnect(): void;
  toggleMenu(force?: boolean): void;
  alexaRefresh?(): Promise<void>;
  /** The silent copy of what the other device plays, for lights and visualizers. */
  shadowInfo(): { el: HTMLAudioElement; track: TrackName; device: string } | null;
}

/** After so many minutes, or with the end of the song that plays. */
export type SleepChoice = number | 'song';

export interface SleepTimerState {
  /** Null while no timer runs. */
  mode: 'time' | 'song' | null;
  /** When the time is up, in Unix milliseconds. */
  end: number;
  /** As last chosen. */
  minutes: number;
  /** The song with which the music ends. */
  track: TrackName;
  /** From 0 to 1: the volume from which the fade began; null while there is none. */
  baseVol: number | null;
  fading: boolean;
  timer: ReturnType<typeof setTimeout> | undefined;
}

declare global {
  interface Window {
    KavoronConnect?: Connect;
    /** Takes playlists and likes over from other services; `text` is a link or a list of titles. */
    KavoronImport?: { open(options?: { text?: string; file?: File }): void; close(): void };
    /** Other apps that may control the music. */
    KavoronLinks?: { reload(): Promise<void> };
    /** Ends the music after some minutes, or with the song. */
    KavoronZeit?: {
      sleep(choice: SleepChoice): void;
      stopSleep(): void;
      /** In seconds; 0 while no timer runs. */
      remaining(): number;
      readonly _ST: Readonly<SleepTimerState>;
    };
  }

  interface WindowEventMap {
    /** Two-factor sign-in was switched on or off, or goes another way. */
    'kavoron-2fa-changed': Event;
  }
}
