/**
 * The player's heartbeat: asks what plays, draws it on every player bar, notices a change of track, and has it all
 * reported. Runs overlap, so what decides on reports changes before the first wait that follows it.
 */
import type { TrackName } from '../../../shared/records';
import { API, page, provide, state } from '../../core/page';
import { isSeen, onSeenChange } from '../../core/seen';
import { onSignInChange, onUserChange } from '../../core/session';
import { readJson, writeJson, writeText } from '../../core/storage';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { drawPlayerBars } from '../bars/player-bars';
import { drawFullscreen } from '../fullscreen/fullscreen';
import {
  endSources,
  isRunning,
  type PlayingState,
  type ServedSource,
  servedSource,
} from '../playback/sources';
import { finishTrack, silence, startNowPlayingLoop, stopPlayback } from '../playback/transport';
import { notePlayer, onPlayingChange } from '../playback/what-plays';
import { updateDiscordPresence, yieldDiscordPresence } from './discord';
import { reportNowPlayingToServer } from './reports';

declare module '../../core/page' {
  interface PageState {
    /** Whether music played when the loop last looked. */
    lastKnownPlaying: boolean;
    /** How far the track was when the loop last looked: its play, once another track has followed. */
    lastPlaySnapshot: { name: TrackName | null; position_ms: number; duration_ms: number };
    lastNowPlayingTrackForHistory: TrackName | null;
  }
  interface PageOperations {
    renderNowPlaying(): Promise<void>;
  }
}
provide(state, {
  lastKnownPlaying: false,
  lastPlaySnapshot: { name: null, position_ms: 0, duration_ms: 0 },
  lastNowPlayingTrackForHistory: null,
});

const RECENT_KEY = 'kavoron_recent_plays';
const RECENT_LENGTH = 12;
const DRAW_DELAY = 100;

export function recentPlays(): TrackName[] {
  const stored = readJson(RECENT_KEY);
  return Array.isArray(stored) ? stored.filter((name) => typeof name === 'string') : [];
}

export const forgetRecentPlays = () => writeText(RECENT_KEY, null);

const listeners: (() => void)[] = [];

/** Calls back when another track has joined those that were heard last. */
export function onRecentPlay(listener: () => void): void {
  listeners.push(listener);
}

function recordRecentlyPlayed(name: TrackName): void {
  const others = recentPlays().filter((played) => played !== name);
  writeJson(RECENT_KEY, [name, ...others].slice(0, RECENT_LENGTH));
}

function showPlaying(now: PlayingState): void {
  state.lastKnownPlaying = now.playing;
  if (!isSeen()) return;
  drawPlayerBars(now);
  drawFullscreen(now);
}

/** Draws another source than the own queue, which counts as no play of the user's; false when there is none. */
function drawOtherSource(): boolean {
  const now = servedSource()?.now?.();
  if (!now) return false;
  notePlayer('', false);
  void reportNowPlayingToServer(now);
  // Discord would go on naming the song that has paused. A jam tells of its own.
  if (isRunning('jam')) yieldDiscordPresence();
  else void updateDiscordPresence();
  showPlaying(now);
  return true;
}

async function renderNowPlaying(): Promise<void> {
  // The small windows show what the main one reports.
  if (!IS_MAIN_WINDOW || drawOtherSource()) return;
  const now = await API.playerState();
  if (drawOtherSource()) return;
  notePlayer(now.current, now.playing);
  void reportNowPlayingToServer(now);
  void updateDiscordPresence(now);
  // What a friend plays counts as no play of the user's, who may not even have the song.
  if (now.current && !isRunning('along')) {
    if (now.current !== state.lastNowPlayingTrackForHistory) changeTrack(now.current);
    state.lastPlaySnapshot = {
      name: now.current,
      position_ms: now.position_ms || 0,
      duration_ms: now.duration_ms || 0,
    };
  }
  showPlaying(now);
  // The next song may take its time to sound, and the loop goes on meanwhile.
  if (now.current && now.finished) void finishTrack();
}

function changeTrack(name: TrackName): void {
  const { name: former, position_ms, duration_ms } = state.lastPlaySnapshot;
  if (former) void API.reportPlay?.(former, position_ms, duration_ms);
  state.lastNowPlayingTrackForHistory = name;
  recordRecentlyPlayed(name);
  for (const listener of listeners) listener();
  page.renderQueuePanel();
}

provide(page, { renderNowPlaying });

/** The former user's music ends, and isn't reported as the new one's. */
function forgetFormerUser(): void {
  state.lastPlaySnapshot = { name: null, position_ms: 0, duration_ms: 0 };
  state.lastNowPlayingTrackForHistory = null;
  forgetRecentPlays();
  endSources();
  if (state.currentTrackName) void stopPlayback();
  // Otherwise a press on play would bring it back.
  state.audioEl.removeAttribute('src');
  state.audioEl.load();
  void page.renderNowPlaying();
}

export function startNowPlaying(): void {
  onUserChange(forgetFormerUser);
  onSignInChange((user) => {
    if (user) return;
    // Nobody could stop the music behind the sign-in screen. What ends with the user anyway has ended by then.
    queueMicrotask(() => void silence());
    void updateDiscordPresence();
  });
  const { audioEl } = state;
  const draw = () => void page.renderNowPlaying();
  audioEl.addEventListener('timeupdate', () => {
    // A new track's first one comes before its sound is even asked for, which drawing would only delay.
    if (audioEl.readyState > 0 && isSeen()) draw();
  });
  onSeenChange(draw);
  for (const type of ['playing', 'pause', 'ended']) audioEl.addEventListener(type, draw);
  // What takes its time to sound shows before it does.
  for (const type of ['loadstart', 'waiting']) {
    audioEl.addEventListener(type, () => setTimeout(draw, DRAW_DELAY));
  }

  let served: ServedSource | undefined;
  onPlayingChange(() => {
    if (!served && !servedSource()) return;
    served = servedSource();
    if (served && !state.npTimer) startNowPlayingLoop();
    else draw();
  });
}
