/** What the player does on every host: on the page's own audio element, or through a phone app's player. */
import type { EqualizerInfo, TrackName } from '../../shared/records';
import type { Reply } from '../core/request';

export type RepeatMode = 'off' | 'all' | 'one';

export interface PlayerStateRecord {
  ok: boolean;
  playing: boolean;
  /** It plays, but its sound is still on the way. */
  loading?: boolean;
  /** Empty when nothing is loaded. */
  current: TrackName;
  position_ms: number;
  duration_ms: number;
  finished: boolean;
  /** The cover's address. */
  art: string;
}

export interface PlaybackOperations {
  playerState(): Promise<PlayerStateRecord>;
  /** Replaces the queue and plays the entry at the index. */
  setQueue(names: readonly TrackName[], index: number): Promise<Reply>;
  /** Replaces the queue while the current track plays on. */
  updateQueue(names: readonly TrackName[], index: number): Promise<Reply>;
  next(): Promise<Reply>;
  prev(): Promise<Reply>;
  pause(): Promise<Reply>;
  resume(): Promise<Reply>;
  stop(): Promise<Reply>;
  seek(ms: number): Promise<Reply>;
  setRepeatMode(mode: RepeatMode): Promise<Reply>;
  /** Levels go from 0 to 100. */
  setVolume(level: number): Promise<Reply>;
  getVolume(): Promise<Reply<{ level: number }>>;
  /** Only on Android: the loudness from 0 to 1. */
  getAudioLevel?(): Promise<Reply<{ level: number }>>;

  equalizerInfo(): Promise<EqualizerInfo>;
  /** Levels in dB. */
  setEqualizerBand(band: number, level: number): Promise<Reply>;
  setEqualizerPreset(index: number): Promise<Reply>;
  /** The Android app's equalizer has neither of these three. */
  setEqualizerPreamp?(level: number): Promise<Reply>;
  setEqualizerValues?(preamp: number, bands: readonly number[]): Promise<Reply>;
  setEqualizerEnabled?(enabled: boolean): Promise<Reply>;
}
