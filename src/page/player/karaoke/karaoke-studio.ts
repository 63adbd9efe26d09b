/** The karaoke and remix studio: it takes a track over from the player, and gives the position back in the end. */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { isTrackName } from '../../../shared/track-name';
import { wait } from '../../../shared/wait';
import { isIOS } from '../../core/host';
import { API, page, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { isNoNews, type Reply } from '../../core/request';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { KaraokeOptions } from '../../facades/player';
import { type PlaybackSource, sourceEnded, startOwnQueue, startSource } from '../playback/sources';
import { sameChoice } from '../playback/transport';
import { currentSong, playsElsewhere } from '../playback/what-plays';
import {
  engine,
  isPlaying,
  pause,
  playAll,
  position,
  seek,
  startSimple,
  startStems,
  stopEngine,
} from './karaoke-engine';
import { drawKaraoke, hideKaraoke, showKaraoke } from './karaoke-overlay';
import { karaoke, type StemsStatus } from './karaoke-state';
import { forgetLyrics, loadLyrics } from './karaoke-tab';
import { drawBanner, hasStems, loadStems, requestStems, waitsForStems } from './stems';

const STEMS_PACE = 4000;
const LYRICS_PACE = 10_000;
/** The time in which the player loads the next song. */
const NEXT_SONG = 700;

const turn = createTurns();
/** Says whether the studio still shows what it showed at the last opening. */
let isCurrent = () => false;
/** Whether the song plays as soon as its sound is chosen. */
let playsAtFirst = false;
/** The player was asked to pause, and may be fading out. */
let pausing: Promise<unknown> | null = null;
let stemsPoll: Poll | undefined;
let lyricsPoll: Poll | undefined;

/** Its buttons lie in the studio; those of the keyboard and of the mini-player serve it too. */
const source: PlaybackSource = {
  kind: 'karaoke',
  end: () => closeKaraoke(false),
  pause() {
    pause();
    // Nor does anything begin later: not the song that loads, nor the player when the studio closes.
    playsAtFirst = karaoke.wasPlaying = false;
    drawBanner();
  },
  served: {
    toggle: () => void togglePlay(),
    next: () => void goOn(API.next),
    prev: () => void goOn(API.prev),
    seek: (ms) => seek(ms / 1000),
  },
};

async function pausePlayer(): Promise<void> {
  if (!currentSong().playing) return;
  karaoke.wasPlaying = true;
  pausing = API.pause().catch(() => {});
  await pausing;
  pausing = null;
}

/** Plays the stems, or without them the file with its centre cancelled. */
async function startSound(seconds: number, play: boolean): Promise<void> {
  const track = karaoke.track ?? '';
  let [start, plays] = [seconds, play];
  try {
    if (hasStems()) return await startStems(track, seconds, play);
  } catch {
    [start, plays] = [position(), isPlaying()];
  }
  try {
    await startSimple(track, start, plays);
  } catch {
    stopEngine();
    page.showToast(t('Song konnte nicht geladen werden'));
  }
}

/** Takes an answer about the stems, and goes on with them from the same position once they are there. */
async function takeStems(answer: Promise<Reply<StemsStatus>>): Promise<void> {
  const isOpen = isCurrent;
  const stems = await answer;
  // The song is taken apart whether the server tells of it or not.
  if (!isOpen() || (isNoNews(stems) && waitsForStems())) return;
  karaoke.stems = stems;
  if (hasStems()) {
    await startSound(position(), isPlaying());
    if (!isOpen()) return;
    const plays = engine.sound?.mode === 'stems';
    page.showToast(
      t(
        plays
          ? 'Spuren sind fertig – jetzt mit sauberem Karaoke und Remix'
          : 'Spuren konnten nicht geladen werden',
      ),
    );
  }
  if (hasStems() || karaoke.tab === 'remix') drawKaraoke();
  else drawBanner();
}

/** Where the player is, if the studio has its track; it plays any other from the beginning. */
const firstPosition = () => (karaoke.fromCurrent ? currentSong().position : 0);

/** Tries once more to load the song when that has failed. */
async function togglePlay(): Promise<void> {
  if (!engine.sound) await startSound(firstPosition(), true);
  else if (isPlaying()) pause();
  else playAll();
  drawBanner();
}

const overlayActions = {
  close: () => closeKaraoke(),
  play: () => void togglePlay(),
  split: () => void takeStems(requestStems(karaoke.track ?? '')),
  retry: () => void takeStems(loadStems(karaoke.track ?? '')),
};

export async function openKaraoke(
  track: TrackName | null = state.currentTrackName,
  { play, keepTab = false }: KaraokeOptions = {},
): Promise<void> {
  if (isIOS) {
    page.showToast(t('Karaoke & Remix gibt es in der iPhone-App direkt im Player'));
    return;
  }
  if (!isTrackName(track)) {
    page.showToast(t('Karaoke & Remix geht mit Songs aus deiner Bibliothek'));
    return;
  }
  leaveTrack();
  const isOpen = turn();
  isCurrent = isOpen;
  const fromCurrent = track === state.currentTrackName;
  playsAtFirst = play ?? (!fromCurrent || currentSong().playing);
  assign(karaoke, { track, fromCurrent, wasPlaying: false, stems: null, seeking: false });
  const start = firstPosition();
  void pausePlayer();
  startSource(source);
  if (!keepTab) {
    karaoke.tab = 'karaoke';
    engine.levels = { vocals: 0, drums: 1, bass: 1, other: 1 };
    engine.muted.clear();
    engine.solo = null;
  }
  engine.onEnded = () => void onEnd();

  showKaraoke(track, overlayActions);
  refreshKaraokeLyrics(track);
  stemsPoll = startPoll(() => waitsForStems() && takeStems(loadStems(track)), {
    every: STEMS_PACE,
    hidden: 'pause',
  });

  const stems = await loadStems(track);
  if (!isOpen()) return;
  karaoke.stems = stems;
  // The user may have begun to sing by then.
  if (!engine.sound) await startSound(start, playsAtFirst);
  else if (hasStems()) await startSound(position(), isPlaying());
  if (isOpen()) drawKaraoke();
}

async function askForLyrics(): Promise<void> {
  if (!karaoke.loadsLyrics && !karaoke.missedLyrics) return;
  if ((await loadLyrics(isCurrent)) && karaoke.tab === 'karaoke') drawKaraoke();
}

/** Shows the lyrics as the server has them now, if the studio is open on their track. */
export function refreshKaraokeLyrics(track: TrackName): void {
  if (track !== karaoke.track) return;
  forgetLyrics();
  drawKaraoke();
  lyricsPoll?.stop();
  lyricsPoll = startPoll(askForLyrics, { every: LYRICS_PACE, hidden: 'pause' });
}

function leaveTrack(): void {
  stemsPoll?.stop();
  lyricsPoll?.stop();
  stopEngine();
}

/** Gives the player its track back where the studio left it, unless told not to, or it has another one by now. */
export function closeKaraoke(resume = true): void {
  const { track, fromCurrent, wasPlaying } = karaoke;
  if (!track) return;
  const reached = engine.sound && Math.floor(position() * 1000);
  const plays = isPlaying() || wasPlaying;
  turn();
  leaveTrack();
  hideKaraoke();
  karaoke.track = null;
  sourceEnded(source);
  if (resume && fromCurrent && state.currentTrackName === track) void handBack(reached, plays);
}

async function handBack(reached: number | null, plays: boolean): Promise<void> {
  if (pausing) await pausing;
  if (reached !== null) void API.seek(reached);
  if (plays) void API.resume();
}

/** At the end of the player's own track the studio goes on with the queue's next song. */
async function onEnd(): Promise<void> {
  if (karaoke.fromCurrent) return goOn(API.next);
  pause();
  drawBanner();
}

/** Takes over another song of the player's queue, unless the user has gone on to something else by then. */
async function goOn(skip: typeof API.next): Promise<void> {
  closeKaraoke(false);
  // What waits beneath, such as a station, would end with the skip.
  startOwnQueue();
  const isWanted = sameChoice();
  await skip().catch(() => {});
  await wait(NEXT_SONG);
  // Whoever has paused the player meanwhile wants silence here too. Of another device the news may be old.
  const play = playsElsewhere() || (await API.playerState()).playing;
  if (isWanted() && isTrackName(state.currentTrackName))
    await openKaraoke(undefined, { play, keepTab: true });
}
