/**
 * The jam in which the user is. The server keeps its queue and its clock; a poll follows them, and an element of its own
 * plays along.
 */
import { assign } from '../../../shared/assign';
import { createOrder } from '../../core/order';
import { API, page, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { API_BASE, isNoNews, type Reply, route } from '../../core/request';
import { isSeen } from '../../core/seen';
import { authToken, onSignInChange } from '../../core/session';
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { isLoading } from '../../player/playback/recovery';
import {
  isRunning,
  type PlaybackSource,
  type PlayingState,
  sourceEnded,
  startSource,
} from '../../player/playback/sources';
import { awaitMusic, playPrevInQueue, togglePlay } from '../../player/playback/transport';
import { onPlayingChange, tellPlayingChange } from '../../player/playback/what-plays';
import { joinChain } from '../../player/sound/audio-chain';
import { createSyncedSound } from '../../player/sound/synced-sound';
import type { JamAction, JamStateReply, JamTrack } from '../../server/jam-operations';
import { byId } from '../../ui/markup/elements';
import { jamCover, loadJamCover } from './jam-covers';
import { clearJamDiscordPresence, updateJamDiscordPresence } from './jam-discord';
import { currentJamTrack, jamState, resetJamState } from './jam-state';
import { jamShowStatus } from './jam-status';

const PACE = 1000;
/** When a track is over the next question comes as soon, and for so long, since the server's clock may be a bit behind. */
const AFTER_END = { pace: 80, lasts: 500 };

const sound = createSyncedSound();
const { element: jamAudioEl } = sound;
let jamPollTimer: Poll | undefined;
/** Each jam is one, and what lies between them: an answer counts only in the stay in which it was asked for. */
let stay = new AbortController();

function beginStay(): void {
  stay.abort();
  stay = new AbortController();
}

/** Ends what is on its way into the jam once the user leaves it. */
export const untilJamIsLeft = (): AbortSignal => stay.signal;

/** The last answer, as long as it holds. */
let last: { reply: Reply<JamStateReply>; askedAt: number } | undefined;

/** Whether the user hears something else, and the jam goes on without a sound. */
const isSilenced = () => isRunning('upload', 'onAir');

function playingState(): PlayingState {
  const track = currentJamTrack();
  const { currentTime, duration } = jamAudioEl;
  const playing = jamState.playing && !isSilenced();
  return {
    current: track?.name ?? '',
    art: track ? jamCover(track) : '',
    playing,
    loading: playing && track !== undefined && isLoading(jamAudioEl),
    position_ms: currentTime * 1000,
    duration_ms: Number.isFinite(duration) ? duration * 1000 : 0,
  };
}

/** The host steers the jam from everywhere. A guest's press means the own music, which the jam makes room for. */
function press(action: () => JamAction, own: () => Promise<void>): void {
  if (jamState.isHost) void jamControl(action());
  else void leaveJam().then(own);
}

function toggle(): void {
  if (jamState.playing && isSilenced()) startSource(source);
  else press(() => (jamState.playing ? 'pause' : 'play'), togglePlay);
}

const source: PlaybackSource = {
  kind: 'jam',
  end: () => void leaveJam(),
  served: {
    now: playingState,
    toggle,
    next: () =>
      press(
        () => 'next',
        () => page.playNextInQueue(),
      ),
    prev: () => press(() => 'prev', playPrevInQueue),
    setVolume: (level) => {
      jamAudioEl.volume = level / 100;
    },
  },
};

const streamOf = ({ id }: JamTrack) =>
  API_BASE + route`/api/jam/stream?code=${jamState.code}&track_id=${id}&token=${authToken()}`;

/** Has the element do what the jam does, unless something else is heard meanwhile. */
function followJam(): void {
  if (!last) return;
  const { reply, askedAt } = last;
  const track = currentJamTrack();
  const isPlaying = jamState.playing && !isSilenced();
  if (track) sound.follow(streamOf(track), { isPlaying, positionMs: reply.position_ms ?? 0, askedAt });
  else sound.close();
}

function take(reply: Reply<JamStateReply>): void {
  const { playing, currentIndex } = jamState;
  const track = currentJamTrack();
  assign(jamState, {
    hostName: reply.host_name || jamState.hostName,
    participantCount: reply.participant_count ?? 1,
    isHost: reply.is_host ?? false,
    queue: reply.queue ?? [],
    currentIndex: reply.current_index ?? -1,
    playing: reply.playing ?? false,
  });
  if (
    playing !== jamState.playing ||
    currentIndex !== jamState.currentIndex ||
    track?.id !== currentJamTrack()?.id
  ) {
    tellPlayingChange();
  }
}

function drawIfShown(): void {
  if (byId('view-jam').matches('.active') && isSeen()) page.renderJamUi?.();
}

export async function jamPollOnce(): Promise<void> {
  const { code } = jamState;
  const asked = stay;
  const askedAt = performance.now();
  const reply = await API.jamState(code).catch(() => undefined);
  if (!reply || asked !== stay || isNoNews(reply)) return;
  // It has been overtaken.
  if (last && askedAt < last.askedAt) return;
  if (!reply.ok) {
    jamShowStatus(t('Sitzung beendet'));
    await leaveJam(true);
    return;
  }
  last = { reply, askedAt };
  take(reply);
  followJam();
  const track = currentJamTrack();
  if (track) void loadJamCover(track);
  updateJamDiscordPresence(track, jamAudioEl);
  drawIfShown();
}

function untilNextPoll(): number {
  const left = sound.untilEnd() ?? PACE;
  return left < -AFTER_END.lasts ? PACE : Math.min(PACE, Math.max(0, left) + AFTER_END.pace);
}

function enterJam(code: string, isHost: boolean, hostName = ''): void {
  // It makes room first: a jam that runs is left.
  if (jamState.inJam) void leaveJam();
  beginStay();
  assign(jamState, { code, isHost, hostName });
  startSource(source);
  jamAudioEl.volume = state.currentVolumeLevel / 100;
  byId('jamNavDot').hidden = false;
  jamPollTimer = startPoll(jamPollOnce, { every: untilNextPoll });
  drawIfShown();
}

/** Who comes back at once must not be taken out by the news that they had left. */
let leaving: Promise<unknown> = Promise.resolve();

function tellLeaving(code: string): void {
  leaving = API.jamLeave(code).then(drawIfShown, () => {});
}

/** `ask` has the server make the user part of a jam. The text says what went wrong when the server doesn't. */
async function enterBy(
  ask: () => Promise<Reply<{ code: string; host_name: string }>>,
  failure: string,
  wanted?: string,
): Promise<void> {
  const isWanted = awaitMusic();
  const isSameUser = sameUser();
  try {
    const asked = leaving.then(ask);
    // Building the chain takes its time, in which the answer can come.
    joinChain(jamAudioEl);
    const { ok, code = wanted, host_name, error } = await asked;
    if (!isSameUser()) return;
    if (!ok || !code) jamShowStatus(error || t(failure));
    else if (isWanted()) enterJam(code, wanted === undefined, host_name);
    else tellLeaving(code);
  } catch {
    jamShowStatus(t('Verbindungsfehler'));
  }
}

export const createJam = () => enterBy(API.jamCreate, 'Konnte Jam nicht erstellen');

/** The jam that is being joined: a second press would have the first one's answer leave it again. */
let joining = '';

/** The code of the jam in which the user is, or is about to be. */
export const wantedJam = () => joining || jamState.code;

/** Comes with the jam; a failure shows on its view. */
export async function joinJamWithCode(code: string): Promise<void> {
  if (code === jamState.code || code === joining) return;
  joining = code;
  await enterBy(() => API.jamJoin(code), 'Ungültiger Code', code);
  if (joining === code) joining = '';
}

/** A silent one doesn't tell the server. */
export async function leaveJam(silent = false): Promise<void> {
  const { code } = jamState;
  if (!code) return;
  beginStay();
  jamPollTimer?.stop();
  jamPollTimer = undefined;
  last = undefined;
  sound.close();
  resetJamState();
  sourceEnded(source);
  clearJamDiscordPresence();
  byId('jamNavDot').hidden = true;
  drawIfShown();
  // The list of running jams is another one then.
  if (!silent) tellLeaving(code);
}

const commands = createOrder();

/** What only the host may do; the jam answers with its next state. */
export async function jamControl(
  action: JamAction,
  extra?: { index?: number; track_id?: JamTrack['id'] },
): Promise<void> {
  if (!jamState.isHost) return;
  const { code } = jamState;
  await commands.send(() => API.jamControl(code, action, extra)).catch(() => {});
  jamPollTimer?.now();
}

export const jamTogglePlay = () => jamControl(jamState.playing ? 'pause' : 'play');

export function followJams(): void {
  onPlayingChange(() => {
    followJam();
    if (jamState.inJam) drawIfShown();
  });
  for (const type of ['playing', 'waiting', 'durationchange']) {
    jamAudioEl.addEventListener(type, tellPlayingChange);
  }
  // Without the user there is nobody whom the server would let listen.
  onSignInChange(() => void leaveJam(true));
}
