/** The player's two bars: the top bar where the window is wide, the now-playing bar where it is narrow. */
import './player-bars.css';
import { splitArtistTitle, stripExt } from '../../../shared/track-name';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { topBarActions } from '../../frame/top-bar/top-bar';
import { applyMarqueeTitle } from '../../ui/controls/marquee';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  closeIcon,
  nextIcon,
  noteIcon,
  pauseIcon,
  playIcon,
  previousIcon,
  repeatIcon,
  shuffleIcon,
} from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { toggleEqPanel } from '../equalizer/equalizer-panel';
import { updateNpArtIfNeeded } from '../playback/current-cover';
import { type PlayingState, servedSource } from '../playback/sources';
import { playPrevInQueue, stopPlayback, togglePlay } from '../playback/transport';
import { onPlayingChange } from '../playback/what-plays';
import { cycleRepeatMode, toggleShuffle } from '../queue/shuffle-and-repeat';
import { drawProgress } from './progress';
import { makeSeekable } from './seek';
import { prepareFills } from './seek-motion';
import { syncVolumeSlider } from './volume';

/** Shows on a play button what a press does, and whether the sound is still on its way. */
export function drawPlayButton(button: HTMLElement, playing: boolean, loading = false): void {
  button.classList.toggle('waiting', loading);
  button.ariaBusy = String(loading);
  const label = t(playing ? 'Pause' : 'Abspielen');
  if (button.ariaLabel === label) return;
  button.ariaLabel = button.title = label;
  render(button, playing ? pauseIcon : playIcon);
}

function drawTopBarTitle(name: string): void {
  const element = byId('dtbTitle');
  const text = stripExt(name) || '–';
  if (element.textContent === text) return;
  const { artist, title } = splitArtistTitle(text);
  // Read out and copied in the order of the name; seen with the title first.
  render(element, html`${artist && html`<span>${artist}<i> - </i></span>`}<b>${title}</b>`);
  element.title = text;
}

/** The narrow bar shows only while something is loaded; the wide one is as empty then as before the first track. */
export function drawPlayerBars(now: PlayingState): void {
  const { current, playing, loading } = now;
  byId('nowplaying').classList.toggle('show', current !== '');
  byId('dtbPlayer').classList.toggle('idle', current === '');
  applyMarqueeTitle(byId('npTitle'), current);
  drawTopBarTitle(current);
  void updateNpArtIfNeeded(current);
  prepareFills(current ? now.duration_ms : 0, playing && !loading && !now.finished);
  drawProgress(now, 'npSeek');
  drawProgress(now, 'dtbSeek', 'dtbTimeCurrent', 'dtbTimeTotal');
  for (const id of ['npPlayBtn', 'dtbPlayBtn']) drawPlayButton(byId(id), playing, loading);
}

/** A live station has nothing to skip to. */
function showSkipButtons(): void {
  const source = servedSource();
  const buttons = { dtbPrevBtn: 'prev', dtbNextBtn: 'next', fsPrevBtn: 'prev', fsNextBtn: 'next' } as const;
  for (const [id, direction] of Object.entries(buttons)) {
    const button = document.getElementById(id);
    if (button) button.hidden = Boolean(source?.now && !source[direction]);
  }
}

/** The transport's buttons, which each player has under ids of its own. */
export const transportButtons = (
  ids: Record<'shuffle' | 'previous' | 'play' | 'next' | 'repeat', string>,
) => html`
  <button type="button" class="np-btn icon-btn small" id="${ids.shuffle}" data-click="shuffle" aria-pressed="false" title="Shuffle">${shuffleIcon}</button>
  <button type="button" class="np-btn icon-btn" id="${ids.previous}" data-click="previous" title="Vorheriger Titel">${previousIcon}</button>
  <button type="button" class="np-btn play play-btn small neutral" id="${ids.play}" data-click="play"></button>
  <button type="button" class="np-btn icon-btn" id="${ids.next}" data-click="next" title="Weiter">${nextIcon}</button>
  <button type="button" class="np-btn icon-btn small" id="${ids.repeat}" data-click="repeat" aria-pressed="false" title="Wiederholen">${repeatIcon}</button>`;

const topBar = html`
  <div class="dtb-transport">${transportButtons({
    shuffle: 'dtbShuffleBtn',
    previous: 'dtbPrevBtn',
    play: 'dtbPlayBtn',
    next: 'dtbNextBtn',
    repeat: 'dtbRepeatBtn',
  })}</div>
  <div class="dtb-nowplaying no-drag" data-click="fullscreen">
    <button type="button" class="cover" id="dtbArt" title="Vollbild">${noteIcon}</button>
    <div class="dtb-progress">
      <div class="dtb-title-line"><div class="no-i18n" id="dtbTitle" aria-live="polite" aria-atomic="true">–</div></div>
      <span class="time" id="dtbTimeCurrent">0:00</span>
      <div class="seek" id="dtbSeek" data-click="stay"><div class="seek-fill" id="dtbSeekFill"></div></div>
      <span class="time" id="dtbTimeTotal">0:00</span>
    </div>
  </div>`;

const narrowBar = html`
  <button type="button" class="cover" id="npArt" data-click="fullscreen" title="Vollbild">${noteIcon}</button>
  <div class="np-text" data-click="fullscreen">
    <div class="row-title no-i18n" id="npTitle">–</div>
    <div class="seek np-seek" id="npSeek" data-click="stay"><div class="seek-fill" id="npSeekFill"></div></div>
  </div>
  <button type="button" class="play-btn small neutral" id="npPlayBtn" data-click="play"></button>
  <button type="button" class="icon-btn" data-click="stop" title="Beenden">${closeIcon}</button>`;

/** What the same buttons do in the bars and in the fullscreen player. */
export const playerActions = {
  play: () => void togglePlay(),
  previous: () => void playPrevInQueue(),
  next: () => void page.playNextInQueue(),
  shuffle: toggleShuffle,
  repeat: cycleRepeatMode,
  miniPlayer: () => window.DesktopBridge?.enterMiniPlayer(),
  equalizer: toggleEqPanel,
};

/** Adds a tag beside the title in the top bar. */
export function addTitleTag(tag: HTMLElement): void {
  byId('dtbTitle').after(tag);
}

export function startPlayerBars(): void {
  const actions = {
    ...playerActions,
    stop: () => void stopPlayback(),
    fullscreen: () => void page.openFullscreen(),
    // A click that seeks doesn't reach the area around the bar.
    stay: () => {},
  };
  const bars = [
    ['dtbPlayer', topBar],
    ['nowplaying', narrowBar],
  ] as const;
  for (const [id, markup] of bars) {
    render(byId(id), markup);
    handleActions(byId(id), actions);
  }
  for (const id of ['npPlayBtn', 'dtbPlayBtn']) drawPlayButton(byId(id), false);
  byId('dtbPlayer').classList.add('idle');
  byId('dtbPlayer').append(topBarActions);
  makeSeekable(byId('npSeek'), byId('npSeekFill'));
  makeSeekable(byId('dtbSeek'), byId('dtbSeekFill'));
  void syncVolumeSlider();
  onPlayingChange(() => {
    showSkipButtons();
    void syncVolumeSlider();
  });
}
