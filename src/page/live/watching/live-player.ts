/** Plays a DJ's broadcast: late by some seconds, but with the song that belongs to its picture, and with its chat. */
import './live-player.css';
import { page } from '../../core/page';
import { startPoll } from '../../core/poll';
import { type Reply, route } from '../../core/request';
import { readText, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { setPressed } from '../../ui/controls/pressed';
import { isSecondClick } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { isOwnId } from '../on-air/directory';
import { follow } from '../on-air/follow-dj';
import { type LiveChat, makeChat } from '../on-air/live-chat';
import { isNarrowPage } from '../on-air/mini-place';
import { songLine } from '../on-air/on-air-parts';
import { absoluteAddress, askOnAir, songArtAddress } from '../on-air/on-air-request';
import { hasAudience, isBroadcasting } from '../on-air/own-broadcast';
import { viewerId } from '../on-air/viewer-id';
import { playStream, type Stream } from './hls-stream';
import { barsMarkup, drawHead, drawVolume, type HeadFacts, hideRestingBars, muteButton } from './live-bars';
import { createFace, faceMarkup } from './live-face';
import { startRing } from './live-ring';
import { openSound } from './live-sound';
import {
  failed,
  openPlayer,
  type PlayerFrame,
  pressToPlay,
  startVideo,
  toggleFullscreen,
  waitingFor,
} from './player-frame';
import { entryAt, type SongLogEntry } from './song-log';

interface WatchReply extends HeadFacts {
  live: boolean;
  /** False in a broadcast's first moments. */
  ready: boolean;
  hls: string;
  /** Unix seconds. */
  server_now: number;
  log?: SongLogEntry[];
}

const POLL_PACE = 4000;
const SYNC_PACE = 250;
/** So many looks in a row find a picture that stands still; then the DJ has perhaps begun another broadcast. */
const PATIENCE = 4;
/** How late the picture probably is where the stream doesn't say. */
const USUAL_DELAY = 7000;
const CHAT_KEY = 'kavoron_onair_chat';
const CONNECTING = 'Verbinde mit dem Live-Stream …';
const ENDED = 'Der Live-Stream ist beendet.';

const LIVE_SETTINGS = {
  liveSyncDurationCount: 3,
  liveMaxLatencyDurationCount: 8,
  maxLiveSyncPlaybackRate: 1.15,
  backBufferLength: 20,
};

const goodbye = (): Markup => html`<span class="oa-wave">👋</span><p><b>${t(ENDED)}</b></p>
  <p>${t('Danke fürs Zuschauen!')}</p>
  <button type="button" class="btn" data-click="close">${t('Zurück')}</button>`;

let chatParts: { panel: HTMLElement; chat: LiveChat } | undefined;

/** One chat serves all broadcasts, one after the other. */
function chatPanel() {
  if (!chatParts) {
    const panel = document.createElement('aside');
    chatParts = { panel, chat: makeChat(panel) };
  }
  return chatParts;
}

let open: { djId: number; frame: PlayerFrame; hasEnded: boolean } | undefined;

export const watchedDj = (): number | undefined => open?.djId;

export const closeBroadcast = (): void => open?.frame.close();

export function watchBroadcast(djId: number): void {
  if (isBroadcasting() && isOwnId(djId)) {
    page.showToast(t('Das bist du – deine Vorschau siehst du im On Air Manager'));
    return;
  }
  if (open?.djId === djId && !open.hasEnded) open.frame.expand();
  else watch(djId);
}

function watch(djId: number): void {
  const frame = openPlayer({
    ...{ id: 'oaWatch', kind: 'oa-live', label: 'Live-Stream', expandTip: 'Groß' },
    ...{ stage: faceMarkup(), parts: barsMarkup(), miniButton: muteButton() },
    onMode: () => sync(),
    actions: {
      mute() {
        sound.toggleMute();
        showVolume();
      },
      volume({ element: slider }) {
        sound.setVolume((slider as HTMLInputElement).valueAsNumber);
        showVolume();
      },
      chat: () => showChat(!element.classList.contains('with-chat')),
      follow: (call) => isSecondClick(call) || void toggleFollow(call.element),
      fullscreen: () => toggleFullscreen(isNarrowPage() && showsVideo() ? video : undefined),
      retry() {
        frame.say(waitingFor(CONNECTING));
        stream?.restart(absoluteAddress(data?.hls));
      },
    },
  });
  const { element, video, closed } = frame;
  const mine = { djId, frame, hasEnded: false };
  open = mine;
  const part = <E extends HTMLElement>(selector: string) => element.querySelector(selector) as E;

  let data: Partial<WatchReply> | undefined;
  let stream: Stream | undefined;
  let isAttached = false;
  let still = { at: 0, looks: 0 };
  /** The server's clock before ours, in milliseconds. */
  let skew = 0;
  let entry: SongLogEntry | undefined;

  const source: PlaybackSource = {
    kind: 'onAir',
    end(starter) {
      if (mine.hasEnded) return video.pause();
      frame.close();
      if (starter) page.showToast(t('Live-Stream geschlossen – du hörst jetzt deine Musik'));
    },
  };
  closed.addEventListener('abort', () => {
    open = undefined;
    sourceEnded(source);
  });
  /** Whoever is live themselves goes on with their music, which their audience hears. */
  function takeTurn(): void {
    if (!hasAudience() && !mine.hasEnded) startSource(source);
  }
  takeTurn();

  const sound = openSound(video, closed, hasAudience());
  function showVolume(): void {
    drawVolume(element, sound);
    if (!sound.isMuted()) takeTurn();
  }
  const drawFace = createFace(part('.oa-scene'));
  const { panel, chat } = chatPanel();
  part('.oa-top').after(panel);
  closed.addEventListener('abort', chat.stop);
  const showsVideo = () => element.classList.contains('vid');

  function showChat(on: boolean): void {
    element.classList.toggle('with-chat', on);
    setPressed(part('[data-click="chat"]'), on);
    writeText(CHAT_KEY, on ? '1' : '0');
  }

  async function toggleFollow(button: HTMLElement): Promise<void> {
    button.classList.add('busy');
    const followed = await follow(djId, !data?.dj?.following);
    button.classList.remove('busy');
    if (closed.aborted || !data?.dj || !followed) return;
    data.dj.following = followed.following ?? false;
    drawHead(element, data);
    // An answer on its way may tell of the time before.
    poll.now();
  }

  function drawMini(): void {
    const { dj, title } = data ?? {};
    const song = entry?.track;
    frame.drawMini({
      title: dj?.name ?? t('Live'),
      line: song ? songLine(song) : title || t('Live-Set'),
      cover: song ? songArtAddress(djId, song.file) : dj?.avatar,
    });
  }

  /** Shows what belongs to the moment that is on the screen. */
  function sync(): void {
    if (data?.log?.length) {
      entry = entryAt(data.log, stream?.shownAt() ?? Date.now() + skew - USUAL_DELAY);
      const hasPicture = entry?.screen || entry?.cam;
      const isReady = isAttached && video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
      element.classList.toggle('vid', Boolean(hasPicture && isReady && !frame.isAudioOnly()));
      if (entry) drawFace(entry, data.dj, data.title);
    }
    drawMini();
  }

  async function attach(): Promise<void> {
    if (!data?.hls) return;
    isAttached = true;
    stream = await playStream(video, {
      ...{ address: absoluteAddress(data.hls), settings: LIVE_SETTINGS, closed },
      onLost: () => mine.hasEnded || frame.say(failed(t('Server nicht erreichbar'))),
    });
    if (mine.hasEnded) stream?.stopLoading();
    else if (stream) await startVideo(frame);
  }

  /** The library waits for the end of a broadcast that has become another one, however long that takes. */
  function keepMoving(): void {
    const { currentTime: at, paused } = video;
    const address = absoluteAddress(data?.hls);
    const isStuck = !paused && at === still.at && !stream?.isSpent(address);
    still = { at, looks: isStuck ? still.looks + 1 : 0 };
    if (still.looks < PATIENCE) return;
    still.looks = 0;
    stream?.restart(address);
  }

  function end(): void {
    mine.hasEnded = true;
    stream?.stopLoading();
    poll.stop();
    if (frame.isMini()) {
      frame.close();
      page.showToast(t(ENDED));
      return;
    }
    element.classList.add('ended');
    chat.idle(ENDED);
    frame.say(goodbye());
  }

  function take(reply: Reply<WatchReply>): void {
    if (!reply.ok) {
      if (!data) frame.say(html`<p>${reply.error ?? t('Server nicht erreichbar')}</p>`);
      return;
    }
    if (!reply.live) {
      end();
      return;
    }
    data = reply;
    drawHead(element, data);
    drawMini();
    if (isAttached) keepMoving();
    else if (reply.ready) void attach();
    else frame.say(waitingFor('Der DJ startet gerade …'));
  }

  async function look(): Promise<void> {
    const askedAt = Date.now();
    const reply = await askOnAir<WatchReply>(route`/api/onair/watch/${djId}?vid=${viewerId()}`);
    if (closed.aborted) return;
    if (reply.server_now) skew = reply.server_now * 1000 - (askedAt + Date.now()) / 2;
    take(reply);
  }

  drawVolume(element, sound);
  showChat((readText(CHAT_KEY) ?? (isNarrowPage() ? '0' : '1')) === '1');
  drawFace({ playing: true }, undefined, undefined);
  frame.say(waitingFor(CONNECTING));
  chat.start(djId);

  video.addEventListener('playing', () => mine.hasEnded || frame.say());
  video.addEventListener('waiting', () => {
    if (isAttached && !mine.hasEnded) frame.say(waitingFor('Puffert …'));
  });
  // The window outside the program has a button for it.
  video.addEventListener('pause', () => mine.hasEnded || closed.aborted || frame.say(pressToPlay()));
  element.addEventListener('pointerdown', sound.wake);
  hideRestingBars(element, closed);
  startRing(part('canvas'), {
    spectrum: sound.spectrum,
    shows: () => !showsVideo() && !(frame.isMini() && frame.isAudioOnly()),
    closed,
  });
  const syncing = setInterval(sync, SYNC_PACE);
  const poll = startPoll(look, { every: POLL_PACE });
  closed.addEventListener('abort', () => {
    clearInterval(syncing);
    poll.stop();
  });
}
