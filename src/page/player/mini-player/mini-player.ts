/** The mini-player's window: it shows what the main window plays, and every button asks that to do something. */
import './mini-player.css';
import type { NowPlayingRecord } from '../../../shared/records';
import { page, state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  closeIcon,
  lyricsIcon,
  maximizeIcon,
  minimizeIcon,
  nextIcon,
  noteIcon,
  previousIcon,
  queueIcon,
} from '../../ui/markup/icons';
import { html, render, setBackground } from '../../ui/markup/markup';
import { drawPlayButton } from '../bars/player-bars';
import { makeSeekable } from '../bars/seek';
import { changePicture } from '../playback/current-cover';
import { playPrevInQueue, togglePlay } from '../playback/transport';
import { renderMiniProgress, seekMainWindow, takeRecord } from './mini-progress';
import { renderMiniQueue, startMiniQueue } from './mini-queue';
import { showMiniLyrics, showMiniQueue, startMiniViews } from './mini-views';
import { setupMiniVolumeDrag, showReportedVolume, toggleMiniVolumePopover } from './mini-volume';

const PACE = 500;

let art: string | null = null;

function showCover(address: string | null): void {
  if (address === art) return;
  art = address;
  const show = (found: string | null) => {
    for (const id of ['mpAmbient', 'mpArt', 'mpBigArt']) setBackground(byId(id), found);
  };
  void changePicture(address, () => art === address, show);
}

function updateMiniPlayerFromSync(record: NowPlayingRecord): void {
  const { title, artist, art_url, playing, loading, volume } = record;
  takeRecord(record);
  state.lastKnownPlaying = playing;
  byId('mpTitle').textContent = byId('mpTitle').title = title || '–';
  byId('mpArtist').textContent = artist ?? '';
  drawPlayButton(byId('mpPlayBtn'), playing, loading);
  byId('miniPlayerBar').classList.toggle('mp-playing', playing);
  showCover(art_url);

  const label = title && (artist ? `${artist} - ${title}` : title);
  if (label !== state.lyricsLoadedFor) void page.loadLyricsForTrack(label).then(renderMiniProgress);
  renderMiniQueue();
  showReportedVolume(volume);
  renderMiniProgress();
}

export function startMiniPlayer(): void {
  const bar = byId('miniPlayerBar');
  render(
    bar,
    html`
      <div id="mpAmbient"></div>
      <div class="mp-titlebar">
        <b class="no-i18n">KAVORON</b>
        <button type="button" class="icon-btn small push" data-click="minimize" title="Minimieren">${minimizeIcon}</button>
        <button type="button" class="icon-btn small" data-click="leave" title="Zurück zur vollen Ansicht">${maximizeIcon}</button>
        <button type="button" class="icon-btn small" data-click="leave" title="Schließen">${closeIcon}</button>
      </div>
      <div class="mp-header">
        <span class="cover" id="mpArt">${noteIcon}</span>
        <div class="mp-text no-i18n"><div class="cut" id="mpTitle">–</div><div class="cut" id="mpArtist"></div></div>
      </div>
      <div class="mp-lyrics-area" id="mpLyricsArea" tabindex="0">
        <div class="cover mp-bigart" id="mpBigArt" data-dblclick="leave" title="Doppelklick: zurück zur vollen Ansicht">${noteIcon}</div>
        <div id="mpLyricsInner"></div>
        <div id="mpQueueInner"></div>
      </div>
      <div class="mp-progress">
        <div class="seek mp-seek" id="mpSeek"><div class="seek-fill" id="mpSeekFill"></div></div>
        <span class="time" id="mpTimeCurrent">0:00</span><span class="time" id="mpTimeTotal">0:00</span>
      </div>
      <div class="mp-controls">
        <button type="button" class="icon-btn" id="mpMuteBtn" data-click="volume" title="Lautstärke"><span id="mpVolumeIcon"></span></button>
        <button type="button" class="icon-btn" data-click="previous" title="Vorheriger Titel">${previousIcon}</button>
        <button type="button" class="np-btn play play-btn neutral" id="mpPlayBtn" data-click="play"></button>
        <button type="button" class="icon-btn" data-click="next" title="Weiter">${nextIcon}</button>
        <button type="button" class="icon-btn" id="mpLyricsToggleBtn" data-click="lyrics" title="Songtext an/aus (aus = großes Cover)">${lyricsIcon}</button>
        <button type="button" class="icon-btn" id="mpQueueToggleBtn" data-click="queue" title="Warteschlange">${queueIcon}</button>
        <div id="mpVolumePopover"><div class="seek" id="mpVolumeSlider"><div class="seek-fill" id="mpVolumeSliderFill"></div></div></div>
      </div>
      <div class="menu" id="mpQueueRowMenu"></div>`,
  );
  handleActions(bar, {
    minimize: () => window.DesktopBridge?.minimizeMiniWindow(),
    leave: () => window.DesktopBridge?.exitMiniPlayer(),
    volume: toggleMiniVolumePopover,
    previous: () => void playPrevInQueue(),
    play: () => void togglePlay(),
    next: () => void page.playNextInQueue(),
    lyrics: showMiniLyrics,
    queue: showMiniQueue,
  });
  drawPlayButton(byId('mpPlayBtn'), false);
  makeSeekable(byId('mpSeek'), byId('mpSeekFill'), seekMainWindow);
  setupMiniVolumeDrag();
  startMiniQueue();
  startMiniViews();
  window.DesktopBridge?.onNowPlayingSync(updateMiniPlayerFromSync);
  startPoll(renderMiniProgress, { every: PACE, hidden: 'pause' });
}
