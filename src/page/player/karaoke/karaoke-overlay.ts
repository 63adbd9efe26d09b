/** The karaoke studio's window-filling face: the song, two tabs, the banner, and the transport with its keys. */
import './karaoke-overlay.css';
import { splitArtistTitle } from '../../../shared/track-name';
import { coverAddress } from '../../core/addresses';
import { formatTime } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import { type Action, handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, microphoneIcon, slidersIcon } from '../../ui/markup/icons';
import { append, html } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { isPageBlocked } from '../../ui/overlays/layers';
import { openOverlay } from '../../ui/overlays/overlays';
import { drawPlayButton } from '../bars/player-bars';
import { editLyrics } from '../lyrics/own-lyrics';
import { duration, engine, isLoading, isPlaying, loudness, playAll, position, seek } from './karaoke-engine';
import { karaoke } from './karaoke-state';
import { drawKaraokeTab, runLyrics, setVoice } from './karaoke-tab';
import { drawRemixTab, mixerActions, moveMeters } from './remix-tab';
import { drawBanner } from './stems';

const JUMP = 10;
/** Jumps stop this long before the end, so that they never end the song. */
const END_MARGIN = 0.5;

const TABS = [
  ['karaoke', microphoneIcon, 'Karaoke'],
  ['remix', slidersIcon, 'Remix'],
] as const;

const screen = html`<div id="stOv" aria-labelledby="stTitle" hidden>
  <canvas id="stBackdrop" width="64" height="40"></canvas>
  <div id="stLight"></div>
  <div class="karaoke-top">
    <button type="button" class="icon-btn karaoke-close" data-click="close" title="Schließen">${closeIcon}</button>
    <div class="karaoke-song no-i18n"><h2 class="cut" id="stTitle"></h2><p class="cut" id="stArtist"></p></div>
    <div class="tabs">
      ${TABS.map(([tab, icon, text]) => html`<button type="button" class="chip st-tab" data-click="tab ${tab}">${icon}${text}</button>`)}
    </div>
  </div>
  <div id="stBanner" role="status" hidden></div>
  <div id="stMain"></div>
  <div class="karaoke-bottom">
    <div class="karaoke-position">
      <span class="time" id="stCur">0:00</span>
      <input type="range" class="range" id="stSeek" min="0" max="1000" value="0" aria-label="Wiedergabeposition" data-input="drag" data-change="drop" />
      <span class="time" id="stDur">0:00</span>
    </div>
    <div class="karaoke-controls">
      <button type="button" class="icon-btn" data-click="jump -${JUMP}" title="−10 s">−10</button>
      <button type="button" class="play-btn" id="stPlay" data-click="play"></button>
      <button type="button" class="icon-btn" data-click="jump ${JUMP}" title="+10 s">+10</button>
    </div>
    <span id="stMode"></span>
  </div>
</div>`;

export function drawKaraoke(): void {
  for (const [index, button] of document.querySelectorAll('.st-tab').entries()) {
    setPressed(button, TABS[index]?.[0] === karaoke.tab);
  }
  const main = byId('stMain');
  main.dataset['tab'] = karaoke.tab;
  if (karaoke.tab === 'karaoke') drawKaraokeTab(main);
  else drawRemixTab(main);
  drawBanner();
}

function drawPosition(): void {
  const seekBar = byId('stSeek', HTMLInputElement);
  if (!karaoke.seeking) seekBar.value = String(duration() ? Math.round((position() / duration()) * 1000) : 0);
  const shown = karaoke.seeking ? (seekBar.valueAsNumber / 1000) * duration() : position();
  redrawText(byId('stCur'), formatTime(shown * 1000));
  redrawText(byId('stDur'), formatTime(duration() * 1000));
}

let frame = 0;
let light = 0;

/** Flares up with the music, and fades softly. */
function drawLight(): void {
  light = Math.max(loudness(), light * 0.94);
  byId('stLight').style.opacity = light.toFixed(2);
}

function drawFrame(): void {
  frame = requestAnimationFrame(drawFrame);
  drawPlayButton(byId('stPlay'), isPlaying(), isLoading());
  if (!engine.sound) return;
  drawPosition();
  drawLight();
  if (karaoke.tab === 'karaoke') runLyrics();
  else moveMeters();
}

function goTo(seconds: number): void {
  // What still loads has no end yet to stop before.
  if (!duration()) return;
  seek(Math.max(0, Math.min(seconds, duration() - END_MARGIN)));
  drawBanner();
}

const actions: Readonly<Record<string, Action>> = {
  ...mixerActions,
  tab({ argument }) {
    karaoke.tab = argument === 'remix' ? 'remix' : 'karaoke';
    drawKaraoke();
  },
  voice: ({ index }) => setVoice(index),
  voiceSlider({ element }) {
    if (element instanceof HTMLInputElement) setVoice(element.valueAsNumber / 100);
  },
  writeLyrics: () => void editLyrics(karaoke.track ?? undefined),
  jump: ({ index }) => goTo(position() + index),
  drag() {
    karaoke.seeking = true;
  },
  drop({ element }) {
    karaoke.seeking = false;
    if (element instanceof HTMLInputElement) goTo((element.valueAsNumber / 1000) * duration());
  },
  again() {
    seek(0);
    playAll();
    drawBanner();
  },
};

/** The keys work wherever the focus is, but leave text fields and what lies above the studio their own. */
function onKey(event: KeyboardEvent): void {
  const { target, key } = event;
  if (isPageBlocked() || event.altKey || event.ctrlKey || event.metaKey) return;
  if (!(target instanceof Element) || target.matches('input, textarea')) return;
  if (key === ' ') byId('stPlay').click();
  else if (key === 'ArrowLeft') goTo(position() - JUMP);
  else if (key === 'ArrowRight') goTo(position() + JUMP);
  else return;
  event.preventDefault();
  event.stopPropagation();
}

/** The cover out of focus. It is blurred once and shown enlarged, which costs nothing on each frame. */
async function drawBackdrop(track: string): Promise<void> {
  const canvas = byId('stBackdrop', HTMLCanvasElement);
  const context = canvas.getContext('2d');
  const cover = new Image();
  cover.src = coverAddress(track, 160);
  const loaded = await cover.decode().then(
    () => true,
    () => false,
  );
  if (!context || karaoke.track !== track) return;
  context.clearRect(0, 0, canvas.width, canvas.height);
  if (!loaded) return;
  context.filter = 'blur(7px) saturate(1.5)';
  context.drawImage(cover, -12, -24, 88, 88);
}

let leave = () => {};

/** `more` holds the actions of the studio's course, with "close" among them. */
export function showKaraoke(track: string, more: { close: () => void } & Record<string, Action>): void {
  if (!document.getElementById('stOv')) {
    append(document.body, screen);
    handleActions(byId('stOv'), { ...actions, ...more });
    // A drag that ends where it began changes nothing, and so has no other end.
    byId('stSeek').addEventListener('pointerup', () => {
      karaoke.seeking = false;
    });
  }
  const { artist, title } = splitArtistTitle(track);
  byId('stTitle').textContent = title;
  byId('stArtist').textContent = artist;
  void drawBackdrop(track);

  hideKaraoke();
  const overlay = byId('stOv');
  overlay.hidden = false;
  // Another song may be looked for while somebody sings.
  const leaveOverlay = openOverlay(overlay, more.close, { fillsWindow: true, blocksPage: false });
  window.addEventListener('keydown', onKey, true);
  drawFrame();
  leave = () => {
    cancelAnimationFrame(frame);
    window.removeEventListener('keydown', onKey, true);
    overlay.hidden = true;
    leaveOverlay();
  };
}

export function hideKaraoke(): void {
  leave();
  leave = () => {};
}
