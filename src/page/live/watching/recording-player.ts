/** Plays the recording of a broadcast, with its songs to jump to. */
import './recording-player.css';
import { route } from '../../core/request';
import { joinFacts, t, tf } from '../../core/text';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { linkIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { openProfile } from '../on-air/dj-profile';
import {
  avatarMarkup,
  closeIcon,
  formatDuration,
  pauseIcon,
  pictureLayer,
  playIcon,
  songLine,
  unlinkIcon,
} from '../on-air/on-air-parts';
import { absoluteAddress, askOnAir } from '../on-air/on-air-request';
import { askRecording, onRecordingChange, recordingActions } from '../on-air/recording-actions';
import { formatDate, type RecordingEntry, type RecordingTrack } from '../on-air/recording-cards';
import {
  audioOnlyButton,
  failed,
  openPlayer,
  type PlayerFrame,
  pressToPlay,
  shrinkButton,
  startVideo,
  waitingFor,
} from './player-frame';
import { playStream, type Stream } from './stream';
import { createWatchTime } from './watch-time';

const REPORT_PACE = 30_000;
const BUFFERED_SECONDS = 40;
/** Seconds: who jumps to a song shall find it marked. */
const AHEAD = 0.5;

const partsMarkup = () => html`<header class="oa-head-bar">
    <button type="button" class="icon-btn" data-click="close" title="${t('Schließen')}">${closeIcon}</button>
    <span class="oa-who"></span>
    <span class="row-text no-i18n"><b class="row-title"></b><span class="row-sub"></span></span>
    <span class="line oa-actions"></span>
    ${audioOnlyButton()}${shrinkButton()}
  </header>
  <aside><h3 class="label">${t('Gespielte Songs')}</h3><div class="oa-tracks"></div></aside>`;

const trackRow = ({ t: at, title, artist }: RecordingTrack, index: number) =>
  html`<button type="button" class="row" data-click="track ${index}">
    <span class="oa-at">${formatDuration(at)}</span>
    <span class="row-text"><span class="row-title">${title}</span><span class="row-sub">${artist}</span></span>
  </button>`;

function actionsMarkup({ id, mine, shared, dj }: RecordingEntry): Markup {
  const share = (text: string) =>
    html`<button type="button" class="btn small secondary" data-click="vshare ${id}">${linkIcon}${t(text)}</button>`;
  return html`
    ${shared ? share('Link teilen') : mine && share('Teilen')}
    ${mine && shared && html`<button type="button" class="icon-btn small" data-click="vunshare ${id}" title="${t('Link zurückziehen')}">${unlinkIcon}</button>`}
    ${!mine && dj && html`<button type="button" class="btn small secondary" data-click="profile">${t('DJ-Profil')}</button>`}`;
}

let open: { id: number; frame: PlayerFrame; refresh(isGone: boolean): void } | undefined;

export const closeRecording = (): void => open?.frame.close();

export function startRecordingPlayer(): void {
  onRecordingChange((id, isGone) => {
    if (open?.id === id) open.refresh(isGone);
  });
}

export function playRecording(id: number): void {
  if (open?.id === id) open.frame.expand();
  else play(id);
}

function play(id: number): void {
  const frame = openPlayer({
    ...{ kind: 'oa-vod', label: 'Aufzeichnung', expandTip: 'Vergrößern' },
    ...{ stage: html`<span class="oa-still"></span>`, parts: partsMarkup() },
    miniButton: html`<button type="button" class="icon-btn" data-click="toggle"></button>`,
    onMode: drawControls,
    actions: {
      vshare: recordingActions.vshare,
      vunshare: recordingActions.vunshare,
      toggle: () => (video.paused ? void startVideo(frame) : video.pause()),
      retry() {
        if (!stream) return void load();
        frame.say(waitingFor('Lädt …'));
        stream.retry();
      },
      track({ index }) {
        video.currentTime = recording?.tracks?.[index]?.t ?? 0;
        void startVideo(frame);
      },
      profile() {
        const dj = recording?.dj;
        frame.close();
        if (dj) openProfile(dj.id);
      },
    },
  });
  const { element, video, closed } = frame;
  const part = <E extends Element = HTMLElement>(selector: string) => element.querySelector(selector) as E;
  const watched = createWatchTime();
  let recording: RecordingEntry | undefined;
  let stream: Stream | undefined;
  let track = -1;
  let isFirstPlay = true;
  /** Whether the user has started something else before the recording was there. */
  let isOvertaken = false;

  const source: PlaybackSource = {
    kind: 'onAir',
    end: frame.close,
    pause() {
      isOvertaken = true;
      video.pause();
      sourceEnded(source);
    },
  };
  startSource(source);

  const report = (json: object) => void askOnAir(route`/api/onair/vod/${id}/ping`, { json, keepalive: true });
  function reportTime(): void {
    const secs = watched.take();
    if (secs) report({ secs });
  }
  const reporting = setInterval(reportTime, REPORT_PACE);

  function drawControls(): void {
    video.controls = !frame.isMini() && video.readyState > 0;
    const button = part('[data-click="toggle"]');
    redraw(button, video.paused ? playIcon : pauseIcon);
    button.title = t(video.paused ? 'Abspielen' : 'Pause');
    const { title = '', dj, thumb, tracks = [] } = recording ?? {};
    const song = tracks[track];
    frame.drawMini({ title, line: song ? songLine(song) : (dj?.name ?? ''), cover: thumb });
  }

  function markTrack(): void {
    const now = recording?.tracks?.findLastIndex(({ t: at }) => at <= video.currentTime + AHEAD) ?? -1;
    if (now === track) return;
    track = now;
    for (const [index, row] of [...part('.oa-tracks').children].entries()) {
      row.classList.toggle('on', index === track);
      if (index === track) row.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
    }
    drawControls();
  }

  function draw({ title, dj, started, duration, views = 0, tracks = [] }: RecordingEntry): void {
    redraw(part('.oa-who'), dj ? avatarMarkup(dj) : html``);
    redrawText(part('header .row-title'), title);
    const facts = joinFacts(
      dj?.name,
      formatDate(started),
      formatDuration(duration),
      tf('{0} Aufrufe', views),
    );
    redrawText(part('header .row-sub'), facts);
    const noTracks = html`<p class="hint">${t('Für dieses Set gibt es keine Songliste.')}</p>`;
    redraw(part('.oa-tracks'), tracks.length > 0 ? html`${tracks.map(trackRow)}` : noTracks);
  }

  function drawActions(vod: RecordingEntry): void {
    const actions = part('.oa-actions');
    const hadKeyboard = actions.contains(document.activeElement);
    redraw(actions, actionsMarkup(vod));
    if (hadKeyboard) actions.querySelector('button')?.focus();
  }

  async function load(): Promise<void> {
    frame.say(waitingFor('Lädt …'));
    const { ok, error, vod } = await askRecording(id);
    if (closed.aborted) return;
    if (!ok || !vod) return frame.say(failed(error ?? t('Fehler')));
    recording = vod;
    draw(vod);
    drawActions(vod);
    drawControls();
    redraw(part('.oa-still'), html`${pictureLayer(vod.thumb)}`);
    video.poster = absoluteAddress(vod.thumb);
    stream = await playStream(video, {
      address: absoluteAddress(vod.hls),
      settings: { maxBufferLength: BUFFERED_SECONDS, maxMaxBufferLength: BUFFERED_SECONDS },
      closed,
      onLost: () => frame.say(failed(t('Server nicht erreichbar'))),
    });
    if (!stream) return;
    if (isOvertaken) frame.say(pressToPlay());
    else await startVideo(frame);
  }

  open = {
    ...{ id, frame },
    async refresh(isGone) {
      if (isGone) return frame.close();
      const { ok, vod } = await askRecording(id);
      if (!ok || !vod || closed.aborted) return;
      recording = { ...recording, ...vod };
      drawActions(recording);
    },
  };
  closed.addEventListener('abort', () => {
    open = undefined;
    clearInterval(reporting);
    reportTime();
    sourceEnded(source);
  });

  video.addEventListener('loadedmetadata', drawControls);
  video.addEventListener('play', () => {
    startSource(source);
    drawControls();
  });
  video.addEventListener('pause', () => {
    sourceEnded(source);
    drawControls();
  });
  video.addEventListener('playing', () => {
    frame.say();
    if (isFirstPlay) report({ first: true });
    isFirstPlay = false;
  });
  video.addEventListener('waiting', () => frame.say(waitingFor('Puffert …')));
  // Before the picture is there.
  video.addEventListener('seeking', markTrack);
  video.addEventListener('timeupdate', () => {
    watched.moveTo(video.currentTime, !video.paused);
    markTrack();
  });
  drawControls();
  void load();
}
