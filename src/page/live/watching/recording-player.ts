/** Plays the recording of a broadcast, with its songs to jump to. */
import './recording-player.css';
import { route } from '../../core/request';
import { t } from '../../core/text';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { openProfile } from '../on-air/dj-profile';
import { pauseIcon, playIcon, songLine } from '../on-air/on-air-parts';
import { absoluteAddress, askOnAir } from '../on-air/on-air-request';
import { hasAudience } from '../on-air/own-broadcast';
import { askRecording, onRecordingChange, recordingActions } from '../on-air/recording-actions';
import type { RecordingEntry } from '../on-air/recording-cards';
import { playStream, type Stream } from './hls-stream';
import { failed, openPlayer, type PlayerFrame, pressToPlay, startVideo, waitingFor } from './player-frame';
import { drawActions, drawRecording, markTrack, partsMarkup, stillMarkup } from './recording-parts';
import { createWatchTime } from './watch-time';

const REPORT_PACE = 30_000;
const BUFFERED_SECONDS = 40;
/** Seconds: who jumps to a song shall find it marked. */
const AHEAD = 0.5;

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
    id: 'oaVod',
    kind: 'oa-vod',
    label: 'Aufzeichnung',
    expandTip: 'Vergrößern',
    stage: stillMarkup(),
    parts: partsMarkup(),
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
  const toggle = element.querySelector('[data-click="toggle"]') as HTMLElement;
  const watched = createWatchTime();
  let recording: RecordingEntry | undefined;
  let stream: Stream | undefined;
  let track = -1;
  /** Before that the video's own controls would only wait too. */
  let hasPicture = false;
  let isFirstPlay = true;
  let isBuffering = false;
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
  /** Whether the user wants to hear it beside the music that their own audience hears. */
  let isHeardLive = false;
  /** Whoever is live goes on with their music, and gets the picture alone until they unmute it. */
  function takeTurn(): void {
    if (hasAudience()) video.muted ||= !isHeardLive;
    else if (!video.muted) startSource(source);
  }
  takeTurn();

  const report = (json: object) => void askOnAir(route`/api/onair/vod/${id}/ping`, { json, keepalive: true });
  function reportTime(): void {
    const secs = watched.take();
    if (secs) report({ secs });
  }
  const reporting = setInterval(reportTime, REPORT_PACE);

  function drawControls(): void {
    video.controls = !frame.isMini() && hasPicture;
    redraw(toggle, video.paused ? playIcon : pauseIcon);
    toggle.title = t(video.paused ? 'Abspielen' : 'Pause');
    const { title = '', dj, thumb, tracks = [] } = recording ?? {};
    const song = tracks[track];
    frame.drawMini({ title, line: song ? songLine(song) : (dj?.name ?? ''), cover: thumb });
  }

  function followSongs(): void {
    const now = recording?.tracks?.findLastIndex(({ t: at }) => at <= video.currentTime + AHEAD) ?? -1;
    if (now === track) return;
    track = now;
    markTrack(element, track);
    drawControls();
  }

  async function load(): Promise<void> {
    frame.say(waitingFor('Lädt …'));
    const { ok, error, vod } = await askRecording(id);
    if (closed.aborted) return;
    if (!ok || !vod) return frame.say(failed(error ?? t('Fehler')));
    recording = vod;
    drawRecording(element, vod);
    drawControls();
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
    id,
    frame,
    async refresh(isGone) {
      if (isGone) return frame.close();
      const { ok, vod } = await askRecording(id);
      if (!ok || !vod || closed.aborted) return;
      recording = { ...recording, ...vod };
      drawActions(element, recording);
    },
  };
  closed.addEventListener('abort', () => {
    open = undefined;
    clearInterval(reporting);
    reportTime();
    sourceEnded(source);
  });

  video.addEventListener('loadeddata', () => {
    hasPicture = true;
    drawControls();
  });
  video.addEventListener('play', () => {
    takeTurn();
    drawControls();
  });
  video.addEventListener('volumechange', () => {
    if (video.muted) return;
    isHeardLive = hasAudience();
    if (!video.paused) takeTurn();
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
  video.addEventListener('waiting', () => {
    isBuffering = true;
    frame.say(waitingFor('Puffert …'));
  });
  // The user may have paused it meanwhile.
  video.addEventListener('canplay', () => {
    if (isBuffering) frame.say();
    isBuffering = false;
  });
  // Before the picture is there.
  video.addEventListener('seeking', followSongs);
  video.addEventListener('timeupdate', () => {
    watched.moveTo(video.currentTime, !video.paused);
    followSongs();
  });
  drawControls();
  void load();
}
