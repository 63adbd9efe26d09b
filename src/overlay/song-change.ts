/** Puts songs on the card: softly from one to the next, and at once while nobody sees it. */
import { isolated } from '../page/core/text';
import { askAgainLater } from '../page/ui/lists/failed-pictures';
import { byId } from '../page/ui/markup/elements';
import { redrawText } from '../page/ui/markup/redraw';
import { readCover } from './cover-colors';
import { updateColorsStatic } from './design-applying';
import { card, w } from './overlay-parts';
import { overlay, type Song, tagOf } from './overlay-state';
import { renderSr } from './request-boxes';
import { fitSoon, lines } from './running-lines';
import { spawnBurst } from './sparks';

/** In milliseconds: the old song's way out, and the new one's way in with some time to spare. */
const OUT = 380;
const IN = 700;
const BURST = 26;

const next = byId('next');
const bpm = byId('bpm');

/** How long the card shows in the pop-up mode, and since when it waits for the music to go on. */
export const times = { shownUntil: 0, pausedSince: 0 };

let shownTag: string | null = null;
let isSwapping = false;
let arrival: ReturnType<typeof setTimeout> | undefined;
/** The address of a cover that didn't come; the card does without it meanwhile. */
let missingCover: string | undefined;

export const isShown = (song: Song) => tagOf(song) === shownTag;

function showText(line: HTMLElement, text: string): void {
  if (line.firstElementChild?.textContent === text) return;
  const span = document.createElement('span');
  span.textContent = text;
  line.replaceChildren(span);
  line.classList.remove('run');
}

/** The next song and the tempo, which may be known only later. */
function fillDetails({ next_title, next_artist, bpm: tempo }: Song): void {
  const text = next_title
    ? [next_artist, next_title]
        .map((name) => isolated(name ?? ''))
        .filter(Boolean)
        .join(' – ')
    : '';
  const name = next.querySelector('b');
  if (name) redrawText(name, text);
  next.classList.toggle('none', !text);
  redrawText(bpm, tempo ? `${Math.round(tempo)} BPM` : '');
  bpm.classList.toggle('none', !tempo);
}

function showCover(): void {
  const address = overlay.shown?.art_url;
  if (address && address !== missingCover) {
    card.style.setProperty('--cover', `url("${new URL(address, location.href).href}")`);
  } else card.style.removeProperty('--cover');
}

function fillCard(): void {
  const song = overlay.shown;
  if (!song) return;
  showText(lines.title, song.title || '–');
  showText(lines.artist, song.artist || '');
  showCover();
  fillDetails(song);
  fitSoon();
  renderSr();
}

/** After the design has changed. A song that is on its way out stays what it is. */
export function refillCard(): void {
  if (!isSwapping) fillCard();
}

async function takeCover(song: Song): Promise<void> {
  const { art_url: address } = song;
  const isCurrent = () => overlay.shown?.art_url === address;
  if (!address || !isCurrent()) return;
  const colors = await readCover(address);
  if (!isCurrent()) return;
  missingCover = colors === undefined ? address : undefined;
  if (missingCover) askAgainLater(song, () => void takeCover(song));
  if (!isSwapping) showCover();
  overlay.coverColors = colors ?? null;
  updateColorsStatic();
  renderSr();
}

function comeIn(): void {
  card.classList.remove('out', 'in');
  // Measuring makes the animation start anew.
  void card.offsetWidth;
  card.classList.add('in');
  clearTimeout(arrival);
  arrival = setTimeout(() => card.classList.remove('in'), IN);
}

function swap(): void {
  if (isSwapping) return;
  isSwapping = true;
  clearTimeout(arrival);
  card.classList.remove('in');
  card.classList.add('out');
  setTimeout(() => {
    isSwapping = false;
    // Another song may have come meanwhile.
    fillCard();
    comeIn();
  }, OUT);
}

/** Begins the time for which the pop-up mode shows the card. */
export function popUp(): void {
  const { popup } = overlay.design.anim;
  if (popup > 0) times.shownUntil = performance.now() + popup * 1000;
}

/** Takes in how things stand; `isNew` plays the change of songs even for the same one. */
export function onNp(song: Song, isNew = !isShown(song)): void {
  const tag = tagOf(song);
  const now = performance.now();
  overlay.shown = song;
  overlay.receivedAt = now;
  if (isNew && tag) {
    const isFirst = shownTag === null;
    shownTag = tag;
    void takeCover(song);
    popUp();
    if (isFirst || w.classList.contains('hidden')) {
      fillCard();
      comeIn();
    } else swap();
    spawnBurst(BURST);
  } else if (tag) {
    if (song.playing && times.pausedSince > 0) popUp();
    if (!isSwapping) fillDetails(song);
  }
  if (!tag) shownTag = null;
  if (song.playing) times.pausedSince = 0;
  else times.pausedSince ||= now;
}
