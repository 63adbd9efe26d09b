/** Counts down to the end of the music, and pauses whatever sounds then. */
import { assign } from '../../../shared/assign';
import { wait } from '../../../shared/wait';
import { page, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import type { SleepChoice, SleepTimerState } from '../../facades/account';
import { currentRun, sharedAudioEl } from '../../people/shared-lists/shared-player';
import * as studio from '../../player/karaoke/karaoke-engine';
import { karaoke } from '../../player/karaoke/karaoke-state';
import { type PlayingState, servedSource } from '../../player/playback/sources';
import { silence } from '../../player/playback/transport';
import { homeEvent } from '../../server/smart-home-events';
import { remoteNow } from '../connect/remote-state';
import { lowerVolume, restoreVolume } from './sleep-fade';

/** In seconds. */
const FADE = 30;
/** So long before the end the pause begins, which is soft itself: later, the next song would be heard. */
const LEAD = 0.25;
const UNKNOWN = 9999;

/** In milliseconds. */
const TICK = 500;
const SHORTEST_TICK = 20;
const SILENCE_BEFORE_RESTORE = 300;

/** The sleep timer as it stands. */
export const ST: SleepTimerState = {
  mode: null,
  end: 0,
  minutes: 0,
  track: '',
  baseVol: null,
  fading: false,
  timer: undefined,
};

let draw = () => {};
/** Calls back at every tick, and when the timer starts or ends. */
export function onCountdown(listener: () => void): void {
  draw = listener;
}

const timeLeft = (duration: number | false, position: number) =>
  duration && Number.isFinite(duration) ? Math.max(0, duration - position) : UNKNOWN;

/** What the user hears: the own queue, what plays in its place or above it, or what another device plays. */
function heard(): { track: string; playing: boolean; left: number } {
  if (karaoke.track) {
    const left = timeLeft(studio.duration(), studio.position());
    return { track: karaoke.track, playing: studio.isPlaying(), left };
  }
  const shared = currentRun();
  const now: PlayingState | undefined = shared ? undefined : (servedSource()?.now?.() ?? remoteNow());
  const audio = shared ? sharedAudioEl : state.audioEl;
  const track = shared ? String(shared.track()?.id ?? '') : (state.currentTrackName ?? '');
  const duration = now ? !now.live && now.duration_ms / 1000 : audio.duration;
  const position = now ? now.position_ms / 1000 : audio.currentTime;
  return {
    track: now ? now.current : track,
    playing: now ? now.playing : !audio.paused && !audio.ended,
    left: timeLeft(duration, position),
  };
}

/** In seconds; 0 while no timer runs. */
export function remaining(): number {
  if (ST.mode === 'song') return heard().left;
  return ST.mode === 'time' ? Math.max(0, (ST.end - Date.now()) / 1000) : 0;
}

function clear(): void {
  clearTimeout(ST.timer);
  assign(ST, { mode: null, end: 0, track: '', timer: undefined });
}

export function start(choice: SleepChoice): void {
  clear();
  restoreVolume(ST);
  if (choice === 'song') assign(ST, { mode: 'song', track: heard().track });
  else assign(ST, { mode: 'time', end: Date.now() + choice * 60_000, minutes: choice });
  tick();
  page.showToast(
    choice === 'song'
      ? t('Schlaf-Timer: Musik stoppt am Ende dieses Songs')
      : tf('Schlaf-Timer: Musik stoppt in {0} Minuten', choice),
  );
  homeEvent('schlaf_start', { minuten: choice === 'song' ? 0 : choice });
}

function end(): void {
  clear();
  restoreVolume(ST);
  draw();
}
// The next one isn't going to sleep.
onUserChange(end);

export function stop(): void {
  const wasRunning = ST.mode !== null;
  end();
  if (wasRunning) page.showToast(t('Schlaf-Timer aus'));
}

function tick(): void {
  const { track, playing } = heard();
  const left = remaining();
  const isNextSong = ST.mode === 'song' && ST.track !== '' && track !== '' && track !== ST.track;
  if (isNextSong || left <= LEAD) {
    void finish();
    return;
  }
  // The user may have gone back in the song.
  if (left > FADE) restoreVolume(ST);
  else if (playing) lowerVolume(ST, left / FADE);
  draw();
  const isWaiting = ST.mode === 'song' && !playing;
  const untilEnd = Math.max(SHORTEST_TICK, (left - LEAD) * 1000);
  ST.timer = setTimeout(tick, isWaiting ? TICK : Math.min(TICK, untilEnd));
}

async function finish(): Promise<void> {
  clear();
  draw();
  try {
    await silence();
  } catch (failure) {
    console.warn('[Kavoron]', failure);
  }
  // The device that was to pause may be out of reach.
  if (!state.audioEl.paused) state.audioEl.pause();
  await wait(SILENCE_BEFORE_RESTORE);
  restoreVolume(ST);
  homeEvent('schlaf_ende', {});
  page.showToast(t('Gute Nacht 🌙'));
}
