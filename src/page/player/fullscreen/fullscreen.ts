/** The fullscreen player: the current song as large as the window, with its cover's colours all around. */
import './fullscreen.css';
import { splitArtistTitle } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { page, provide, state, wrap } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  chevronDownIcon,
  equalizerIcon,
  lyricsIcon,
  miniPlayerIcon,
  noteIcon,
  paletteIcon,
  queueIcon,
  volumeIcon,
} from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { drawPlayButton, playerActions, transportButtons } from '../bars/player-bars';
import { drawProgress } from '../bars/progress';
import { makeSeekable } from '../bars/seek';
import { setupVolumeDrag, syncVolumeSlider } from '../bars/volume';
import { fullscreenShows } from '../fullscreen-frames/fullscreen-frames';
import { startLyrics, syncLyricsHighlight, toggleLyricsView } from '../lyrics/lyrics';
import type { PlayingState } from '../playback/sources';
import { playingState, playPrevInQueue } from '../playback/transport';
import { toggleQueueFromFullscreen } from '../queue/queue-panel';
import { startFullscreenCover, updateFsArtIfNeeded } from './fullscreen-cover';
import { startFullscreenPulse } from './fullscreen-pulse';

declare module '../../core/page' {
  interface PageOperations {
    /** Opens while a track is loaded or the radio plays. */
    openFullscreen(): Promise<void>;
  }
}

/**
 * Does nothing until the first opening, so that closePlayerViews may also close a player that was
 * never open.
 */
let leaveLayer = () => {};

/**
 * Safe to repeat while the player is open: a second layer would replace leaveLayer, and the first
 * could no longer be left.
 */
function show(): void {
  const player = byId('fsPlayer');
  if (!fullscreenShows()) {
    player.classList.add('show');
    // Comes after the class, because the frame loop that listens for it asks fullscreenShows at
    // once and wouldn't start without it.
    player.dispatchEvent(new Event('shown'));
    leaveLayer = openLayer(closeFullscreen, { level: 'page', element: player });
  }
  void syncVolumeSlider();
}

provide(page, {
  async openFullscreen() {
    // Asks for what plays instead of reading the loaded track, so that a radio without a track
    // opens the player too.
    const { current } = await playingState();
    if (!current) return;
    show();
    // Fills the player now instead of at the loop's next turn. It has to follow show(), since
    // drawFullscreen skips a player that is closed.
    await page.renderNowPlaying();
  },
});

/**
 * The way out for the button, the layer, the swipe and closePlayerViews. The frame loop needs no
 * word of it: it finds the class gone at its next frame and stops.
 */
function closeFullscreen(): void {
  byId('fsPlayer').classList.remove('show');
  leaveLayer();
}

/** Draws what the now-playing loop found, while anybody sees it. */
export function drawFullscreen(now: PlayingState): void {
  const { current, position_ms: position, playing, loading } = now;
  if (!fullscreenShows()) return;
  drawPlayButton(byId('fsPlayBtn'), playing, loading);
  drawProgress(now, 'fsSeek', 'fsCur', 'fsDur');
  // May be called on each turn, as it returns at once while the track is the same.
  void updateFsArtIfNeeded(current);
  void syncVolumeSlider();
  // Lyrics are neither loaded nor moved along for a live source.
  if (now.live) return;
  // Until the lyrics of this track are there, they are asked for instead, so the lines of the
  // track before aren't moved by the new position.
  if (state.lyricsLoadedFor === current) syncLyricsHighlight(position);
  else void page.loadLyricsForTrack(current);
}

/** The top bar's title also tells what the radio plays. */
function drawTitle(): void {
  const { artist, title } = splitArtistTitle(byId('dtbTitle').textContent?.trim());
  const song = byId('fsSong');
  // The tooltip holds the whole title where the line is cut short. An empty title shows a dash.
  song.textContent = song.title = title || '–';
  byId('fsArtist').textContent = artist;
}

/**
 * In pixels, and to be exceeded: 70 is not enough, 71 is.
 */
const LEAST_SWIPE_DOWN = 70;
const LEAST_SWIPE_ASIDE = 60;

/** Down closes the player; a swipe on the cover goes to the next or the previous song. */
function setupFsGestures(): void {
  const player = byId('fsPlayer');
  // Where the finger came down; undefined when the gesture belongs to something else, and then its
  // end is ignored.
  let start: Touch | undefined;
  // Both listeners are passive: they don't hold back the browser's own scrolling, and so can't
  // call preventDefault.
  player.addEventListener(
    'touchstart',
    ({ target, touches }) => {
      // These have a use of their own for a finger that moves.
      const isTheirs = target instanceof Element && target.closest('#fsLyricsView, .seek');
      // Set anew at each touch, so an end is not measured from an older start. Of several fingers
      // the first in the list counts.
      start = isTheirs ? undefined : touches[0];
    },
    { passive: true },
  );
  player.addEventListener(
    'touchend',
    ({ changedTouches: [end] }) => {
      if (!start || !end) return;
      const right = end.clientX - start.clientX;
      const down = end.clientY - start.clientY;
      // The larger direction decides: 90 down and 80 aside closes, while 90 down and 100 aside
      // doesn't, and on the cover changes the song.
      if (down > LEAST_SWIPE_DOWN && down > Math.abs(right)) {
        haptic(15);
        closeFullscreen();
      } else if (
        Math.abs(right) > LEAST_SWIPE_ASIDE &&
        Math.abs(right) > Math.abs(down) &&
        start.target instanceof Element &&
        start.target.closest('#fsArt')
      ) {
        // To the left is a negative distance and means the next song, as if turning a page.
        void (right < 0 ? page.playNextInQueue() : playPrevInQueue());
      }
    },
    { passive: true },
  );
}

/**
 * Other modules find their parts by these ids, so renaming one means changing its users too. The
 * class "seek" on the progress and volume bars also keeps a drag there from counting as a swipe.
 */
const screen = html`
  <div class="fs-ambient" id="fsAmbient"></div>
  <canvas id="fsBgViz" hidden></canvas>
  <div class="fs-topbar">
    <div class="fs-tb-left">
      <button type="button" class="icon-btn fs-close" data-click="close" title="Vollbild schließen (Esc)">${chevronDownIcon}</button>
      <span class="badge" id="fsListenersBadge" hidden></span>
    </div>
    <div class="fs-tb-right">
      <button type="button" class="icon-btn fs-queue-toggle" data-click="queue" title="Warteschlange">${queueIcon}</button>
      <button type="button" class="icon-btn fs-eq-toggle" data-click="equalizer" title="Equalizer">${equalizerIcon}</button>
      <button type="button" class="icon-btn" id="fsMiniToggle" data-click="miniPlayer" title="Mini-Player" hidden>${miniPlayerIcon}</button>
      <button type="button" class="icon-btn" data-click="design" title="Darstellung, Visualizer &amp; Wallpaper anpassen">${paletteIcon}</button>
    </div>
  </div>
  <div class="fs-content" id="fsStage">
    <div class="fs-main">
      <div class="fs-cover"><div class="cover fs-art" id="fsArt">${noteIcon}</div></div>
      <div class="fs-meta no-i18n" aria-live="polite" aria-atomic="true"><h2 class="cut" id="fsSong">–</h2><p class="cut" id="fsArtist"></p></div>
      <div class="fs-progress">
        <div class="seek" id="fsSeek"><div class="seek-fill fs-seek-fill" id="fsSeekFill"></div></div>
        <span class="time" id="fsCur">0:00</span><span class="time" id="fsDur">0:00</span>
      </div>
      <div class="fs-controls">${transportButtons({
        shuffle: 'shuffleBtn',
        previous: 'fsPrevBtn',
        play: 'fsPlayBtn',
        next: 'fsNextBtn',
        repeat: 'repeatBtn',
      })}</div>
      <div class="fs-more" id="fsMore">
        <div class="fs-volume-row" title="Lautstärke">
          ${volumeIcon}<div class="seek level" id="fsVolume"><div class="seek-fill" id="fsVolumeFill"></div></div>
        </div>
        <button type="button" class="np-btn icon-btn" id="fsLyricsToggle" data-click="lyrics" aria-pressed="false" title="Songtext">${lyricsIcon}</button>
      </div>
    </div>
    <div class="fs-lyrics" id="fsLyricsView" tabindex="0"><div id="fsLyricsInner"></div></div>
  </div>
  <div class="fs-sync" id="fsLyrSync" title="Songtext zu früh oder zu spät? Hier nachjustieren – wird pro Titel gespeichert."></div>`;

/**
 * To be called once, after the top bar exists, since its title is observed. The markup is rendered
 * first, because the steps after it look up their elements in it.
 */
export function startFullscreen(): void {
  const player = byId('fsPlayer');
  render(player, screen);
  // Keys are the names in data-click; an entry below the spread wins over a shared one of the same
  // name.
  handleActions(player, {
    ...playerActions,
    close: closeFullscreen,
    queue: toggleQueueFromFullscreen,
    // Opens the wallpaper's tab while a wallpaper is on, and the player's tab otherwise, also when
    // there is no wallpaper module.
    design: () => window.KavoronDesignStudio?.open(window.KavoronWallpaper?.get().on ? 'wall' : 'player'),
    lyrics: toggleLyricsView,
  });
  drawPlayButton(byId('fsPlayBtn'), false);
  // The mini player is offered only where the desktop app's bridge exists.
  byId('fsMiniToggle').hidden = !window.DesktopBridge;
  makeSeekable(byId('fsSeek'), byId('fsSeekFill'));
  setupVolumeDrag(byId('fsVolume'));
  setupFsGestures();
  // A new text may replace the text node or change it in place; childList catches the first,
  // characterData with subtree the second.
  new MutationObserver(drawTitle).observe(byId('dtbTitle'), {
    childList: true,
    characterData: true,
    subtree: true,
  });

  startFullscreenCover();
  startFullscreenPulse();
  startLyrics();

  // What the operation did before runs first. Forgetting the cover's track makes the next drawing
  // ask for it again, even if the same song is started.
  const beneath = wrap(page, 'closePlayerViews', () => {
    beneath();
    closeFullscreen();
    state.fsArtTrack = null;
  });
}
