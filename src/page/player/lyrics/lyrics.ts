/** The lyrics of the current track, in the fullscreen player and in the mini-player's window. */
import './lyrics.css';
import { clamp } from '../../../shared/clamp';
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import { isSeen } from '../../core/seen';
import { onUserChange } from '../../core/session';
import { withDecimalMark } from '../../core/text';
import { IS_MINI_WINDOW } from '../../core/windows';
import { setPressed } from '../../ui/controls/pressed';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, type Markup, render } from '../../ui/markup/markup';
import { fullscreenShows } from '../fullscreen-frames/fullscreen-frames';
import { canSeek, seekTo } from '../playback/transport';
import { fetchLyrics, lyricsOffset, storeLyricsOffset } from './song-lyrics';
import { lineAt, type TimedLine } from './timed-lyrics';

declare module '../../core/page' {
  interface PageOperations {
    /** Takes a track's name or "artist - title"; null clears the lyrics. */
    loadLyricsForTrack(name: TrackName | null): Promise<void>;
  }
  interface PageState {
    /** The name that the lyrics were last asked for; null has them loaded anew. */
    lyricsLoadedFor: TrackName | null;
  }
}
provide(state, { lyricsLoadedFor: null });

/** The two places that show lyrics; the mini-player's exists only where that was built. */
const BOXES = [
  { box: 'fsLyricsInner', column: 'fsLyricsView', line: 'fsLyricLine' },
  { box: 'mpLyricsInner', column: 'mpLyricsArea', line: 'mpLyricLine' },
] as const;

const OFFSET_STEP = 500;
const LARGEST_OFFSET = 30_000;
const ASK_AGAIN = 10_000;

let lines: readonly TimedLine[] = [];
/** A positive offset shows the text earlier. */
let offset = 0;
let activeLine = -1;
let nextChange: ReturnType<typeof setTimeout> | undefined;

function show(contentOf: (lineId: string) => Markup): void {
  for (const { box, line } of BOXES) {
    const element = document.getElementById(box);
    if (element) render(element, contentOf(line));
  }
}

const showMessage = (german: string) => show(() => html`<p class="lyrics-empty">${german}</p>`);

function showOffset(): void {
  const sign = offset === 0 ? '±' : offset > 0 ? '+' : '−';
  const seconds = withDecimalMark((Math.abs(offset) / 1000).toFixed(1));
  const button = document.getElementById('fsLyrSyncVal');
  if (button) button.textContent = `Sync ${sign}${seconds} s`;
}

let nextAttempt: ReturnType<typeof setTimeout> | undefined;

/** The song may last longer than the outage. The message stays until then. */
function loadWhenAnswered(name: TrackName): void {
  const attempt = setTimeout(async () => {
    const isAnswered = await fetchLyrics(name).then(
      () => true,
      () => false,
    );
    // The song may have been left, and have come back since.
    if (nextAttempt !== attempt) return;
    if (isAnswered) void page.loadLyricsForTrack(name);
    else loadWhenAnswered(name);
  }, ASK_AGAIN);
  nextAttempt = attempt;
}

async function loadLyricsForTrack(name: TrackName | null): Promise<void> {
  state.lyricsLoadedFor = name;
  lines = [];
  activeLine = -1;
  clearTimeout(nextChange);
  clearTimeout(nextAttempt);
  nextAttempt = undefined;
  offset = lyricsOffset(name);
  showOffset();
  if (!name) {
    show(() => html``);
    return;
  }
  showMessage('Songtext wird gesucht...');
  const lyrics = await fetchLyrics(name).catch(() => null);
  if (state.lyricsLoadedFor !== name) return;
  if (!lyrics) {
    showMessage('Songtext konnte nicht geladen werden');
    loadWhenAnswered(name);
  } else if (lyrics.lines.length > 0) {
    lines = lyrics.lines;
    show(
      (id) =>
        html`${lines.map(({ text }, index) => html`<p class="lyrics-line no-i18n" id="${id}-${index}" data-click="jump ${index}">${text || '♪'}</p>`)}`,
    );
  } else if (lyrics.plain) {
    const plain = lyrics.plain.split(/\r?\n/);
    show(() => html`${plain.map((text) => html`<p class="lyrics-line no-i18n">${text || '♪'}</p>`)}`);
  } else showMessage('Für diesen Titel ist kein Liedtext verfügbar.');
}
provide(page, { loadLyricsForTrack });
// Some lyrics are their writer's own.
onUserChange(() => void page.loadLyricsForTrack(null));

/** Scrolls the column alone, and softly. */
function centre(line: HTMLElement, column: HTMLElement): void {
  const fromTop = line.getBoundingClientRect().top - column.getBoundingClientRect().top;
  const room = column.clientHeight - line.offsetHeight;
  column.scrollTo({ top: column.scrollTop + fromTop - room / 2 });
}

function highlight(index: number): void {
  activeLine = index;
  for (const line of document.querySelectorAll('.lyrics-line.active')) line.classList.remove('active');
  for (const { column, line } of BOXES) {
    const area = document.getElementById(column);
    const element = document.getElementById(`${line}-${index}`);
    // A column that is hidden has nothing to scroll; it catches up when it shows.
    if (!area || !element || area.clientHeight === 0) continue;
    element.classList.add('active');
    // Another view may have taken the lyrics' place in the column.
    if (element.offsetHeight > 0) centre(element, area);
  }
}

/** Brings the line that is sung back to the middle whenever the place of the lyrics appears or gets another size. */
export function keepLineInSight(place: HTMLElement): void {
  new ResizeObserver(() => highlight(activeLine)).observe(place);
}

/** Marks the line that is sung at this position of the track. */
export function syncLyricsHighlight(position: number): void {
  clearTimeout(nextChange);
  if (lines.length === 0) return;
  const now = position + offset;
  const index = lineAt(lines, now);
  if (index !== activeLine) highlight(index);

  // The player reports its position a few times a second; a new line must not wait for that.
  const next = lines[index + 1];
  if (!next || !state.lastKnownPlaying || !isSeen() || !(IS_MINI_WINDOW || fullscreenShows())) return;
  nextChange = setTimeout(() => syncLyricsHighlight(next.time - offset), next.time - now);
}

async function nudgeLyrics(change: number): Promise<void> {
  offset = change && clamp(offset + change, -LARGEST_OFFSET, LARGEST_OFFSET);
  storeLyricsOffset(state.lyricsLoadedFor, offset);
  showOffset();
  const { ok, position_ms } = await API.playerState();
  if (ok) syncLyricsHighlight(position_ms || 0);
}

export function toggleLyricsView(): void {
  haptic();
  setPressed(byId('fsLyricsToggle'), byId('fsPlayer').classList.toggle('show-lyrics'), 'active');
}

async function jumpTo(index: number): Promise<void> {
  const line = lines[index];
  if (!line || !canSeek()) return;
  await seekTo(Math.max(0, line.time - offset));
  await page.renderNowPlaying();
}

export function startLyrics(): void {
  const bar = byId('fsLyrSync');
  render(
    bar,
    html`
      <button type="button" class="btn quiet small" data-click="later">◀ Text später</button>
      <button type="button" class="btn quiet small" id="fsLyrSyncVal" data-click="reset"></button>
      <button type="button" class="btn quiet small" data-click="earlier">Text früher ▶</button>`,
  );
  handleActions(bar, {
    later: () => void nudgeLyrics(-OFFSET_STEP),
    reset: () => void nudgeLyrics(0),
    earlier: () => void nudgeLyrics(OFFSET_STEP),
  });
  showOffset();
  keepLineInSight(byId('fsLyricsView'));
  handleActions(byId('fsLyricsInner'), { jump: ({ index }) => void jumpTo(index) });
}
