/** Records that travel between the windows, the main process and the server. */

/** Identifies a track everywhere: "Artist - Title.mp3", or "Artist - Title.ytstream~<video id>" for a stream. */
export type TrackName = string;

export interface NowPlayingRecord {
  title: string | null;
  artist: string | null;
  art_url: string | null;
  playing: boolean;
  /** It plays, but its sound is still on the way. */
  loading: boolean;
  /** It runs without a beginning and an end. */
  live: boolean;
  position_ms: number;
  duration_ms: number;
  queue: TrackName[];
  queueIndex: number;
  volume: number;
  next_title: string | null;
  next_artist: string | null;
  bpm: number | null;
}

/** What the mini-player window asks of the window that plays. */
export type MiniControlCommand =
  | { type: 'playpause' | 'next' | 'prev' }
  | { type: 'seekPct'; pct: number }
  | { type: 'setVolume'; level: number }
  | { type: 'removeFromQueue' | 'moveToNext' | 'playIndex'; index: number };

/** What the equalizer window asks of the window that plays; levels in dB. */
export type EqCommand =
  | { type: 'band'; band: number; level: number }
  | { type: 'preamp'; level: number }
  | { type: 'values'; preamp: number; bands: number[] }
  | { type: 'enabled'; enabled: boolean };

export interface EqualizerPreset {
  name: string;
  preamp: number;
  bands: number[];
}

export interface EqualizerInfo {
  ok: true;
  minLevel: number;
  maxLevel: number;
  preampMinLevel: number;
  preampMaxLevel: number;
  preampLevel: number;
  bands: { band: number; freqHz: number; level: number }[];
  enabled: boolean;
  presets: string[];
}

export interface DiscordActivityPayload {
  details?: string;
  state?: string;
  /** Unix seconds. */
  startTimestamp?: number;
  endTimestamp?: number;
  artUrl?: string;
  listenUrl?: string;
  jamCode?: string;
}

export type UpdateCheckResult =
  | { ok: false; error: string }
  | { ok: true; available: false }
  | { ok: true; available: true; version: string };

export type MediaKeyAction = 'playpause' | 'next' | 'prev' | 'stop';

export interface MediaCacheInfo {
  count: number;
  bytes: number;
}

/** What the light show sends of one universe. */
export interface DmxUniverseMessage {
  proto: 'artnet' | 'sacn';
  /** An IPv4 address; empty for everybody who listens. */
  host: string;
  universe: number;
  data: Uint8Array;
}

export interface ArtNetNode {
  ip: string;
  name: string;
}

export interface SerialPortEntry {
  id: string;
  name: string;
  label: string;
  vendorId: string;
  productId: string;
}

export interface UsbDeviceEntry {
  id: string;
  name: string;
  vendorId: number;
  productId: number;
}

export interface CaptureSource {
  id: string;
  name: string;
  screen: boolean;
  /** A small picture as a data address. */
  thumb: string | null;
}

export type SongPreview =
  { ok: true; url: string; at: number } | { ok: false; at: number } | { ok: false; error: string };
