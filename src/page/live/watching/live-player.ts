/** Plays a DJ's broadcast: late by some seconds, but with the song that belongs to its picture, and with its chat. */
import './live-player.css';
import { page } from '../../core/page';
import { startPoll } from '../../core/poll';
import { type Reply, route } from '../../core/request';
import { t } from '../../core/text';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { isSecondClick } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { isOwnId } from '../on-air/directory';
import { follow } from '../on-air/follow-dj';
import { isNarrowPage } from '../on-air/mini-place';
import { songLine } from '../on-air/on-air-parts';
import { askOnAir, songArtAddress } from '../on-air/on-air-request';
import { hasAudience, isBroadcasting } from '../on-air/own-broadcast';
import { viewerId } from '../on-air/viewer-id';
import { barsMarkup, drawHead, drawVolume, type HeadFacts, hideRestingBars, muteButton } from './live-bars';
import { createFace, faceMarkup } from './live-face';
import { startRing } from './live-ring';
import { openSound } from './live-sound';
import { openPlayer, type PlayerFrame, toggleFullscreen } from './player-frame';
import { entryAt, type SongLogEntry } from './song-log';
import { openChat } from './watched-chat';
import { openPicture } from './watched-picture';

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
/** How late the picture probably is where the stream doesn't say. */
const USUAL_DELAY = 7000;
const ENDED = 'Der Live-Stream ist beendet.';

const goodbye = (): Markup => html`<span class="oa-wave">👋</span><p><b>${t(ENDED)}</b></p>
  <p>${t('Danke fürs Zuschauen!')}</p>
  <button type="button" class="btn" data-click="close">${t('Zurück')}</button>`;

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
    id: 'oaWatch',
    kind: 'oa-live',
    label: 'Live-Stream',
    expandTip: 'Groß',
    stage: faceMarkup(),
    parts: barsMarkup(),
    miniButton: muteButton(),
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
      chat: () => chat.toggle(),
      follow: (call) => isSecondClick(call) || void toggleFollow(call.element),
      fullscreen: () => toggleFullscreen(isNarrowPage() && showsVideo() ? video : undefined),
      retry: () => picture.retry(),
    },
  });
  const { element, video, closed } = frame;
  const mine = { djId, frame, hasEnded: false };
  open = mine;

  let data: Partial<WatchReply> | undefined;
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
  const picture = openPicture(frame);
  const chat = openChat(frame, djId);
  const drawFace = createFace(element.querySelector('.oa-scene') as HTMLElement);
  const showsVideo = () => element.classList.contains('vid');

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
      entry = entryAt(data.log, picture.shownAt() ?? Date.now() + skew - USUAL_DELAY);
      const isShown = (entry?.screen || entry?.cam) && picture.isThere() && !frame.isAudioOnly();
      element.classList.toggle('vid', Boolean(isShown));
      if (entry) drawFace(entry, data.dj, data.title);
    }
    drawMini();
  }

  function end(): void {
    mine.hasEnded = true;
    picture.end();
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
    picture.follow(reply.hls, reply.ready);
  }

  async function look(): Promise<void> {
    const askedAt = Date.now();
    const reply = await askOnAir<WatchReply>(route`/api/onair/watch/${djId}?vid=${viewerId()}`);
    if (closed.aborted) return;
    if (reply.server_now) skew = reply.server_now * 1000 - (askedAt + Date.now()) / 2;
    take(reply);
  }

  drawVolume(element, sound);
  drawFace({ playing: true }, undefined, undefined);
  element.addEventListener('pointerdown', sound.wake);
  hideRestingBars(element, closed);
  startRing(element.querySelector('canvas') as HTMLCanvasElement, {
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
