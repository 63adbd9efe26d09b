/** The karaoke tab: four lines of the lyrics that run with the singing, and how loud the voice stays. */
import './karaoke-tab.css';
import { assign } from '../../../shared/assign';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { editIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { fetchLyrics, lyricsOffset } from '../lyrics/song-lyrics';
import { lineAt } from '../lyrics/timed-lyrics';
import { applyGains, engine, position } from './karaoke-engine';
import { karaoke } from './karaoke-state';
import { countdown, sungLines, sungShare } from './sung-lines';

const VOICES = [
  ['Aus', 0],
  ['Leise', 0.2],
  ['Normal', 1],
] as const;

/** The index of the line that stands in the middle; null has the lines drawn anew. */
let drawnLine: number | null = null;

function lyricsBox(): Markup {
  if (karaoke.lines.length > 0) return html`<div class="karaoke-lines" id="stLines"></div>`;
  if (karaoke.plainLyrics)
    return html`<p class="karaoke-plain no-i18n selectable" tabindex="0">${karaoke.plainLyrics}</p>`;
  return karaoke.loadsLyrics
    ? html`<p class="karaoke-no-lyrics"><span class="spinner"></span>Songtext wird gesucht...</p>`
    : html`<div class="karaoke-no-lyrics">
        <p>${karaoke.missedLyrics ? 'Songtext konnte nicht geladen werden' : 'Für diesen Titel ist kein Liedtext verfügbar.'}</p>
        <button type="button" class="btn secondary" data-click="writeLyrics">${editIcon}Eigenen Songtext einfügen</button>
      </div>`;
}

export function drawKaraokeTab(main: HTMLElement): void {
  drawnLine = null;
  render(
    main,
    html`${lyricsBox()}
    <div class="karaoke-voice">
      <span class="label" id="stVoiceLabel">Gesang</span>
      <div class="tabs" role="group" aria-labelledby="stVoiceLabel">
        ${VOICES.map(([text, level]) => html`<button type="button" class="chip" data-click="voice ${level}">${text}</button>`)}
      </div>
      <input type="range" class="range" id="stVoice" min="0" max="100" data-input="voiceSlider" aria-labelledby="stVoiceLabel" />
    </div>`,
  );
  showVoice();
}

function showVoice(): void {
  const level = Math.min(1, engine.levels.vocals);
  byId('stVoice', HTMLInputElement).value = String(Math.round(level * 100));
  for (const [index, button] of document.querySelectorAll('.karaoke-voice .chip').entries()) {
    setPressed(button, Math.abs((VOICES[index]?.[1] ?? 0) - level) < 0.01);
  }
}

export function setVoice(level: number): void {
  engine.levels.vocals = level;
  applyGains();
  showVoice();
}

function drawLines(current: number): void {
  drawnLine = current;
  const text = (index: number) => (karaoke.lines[index] ? karaoke.lines[index].text || '♪' : '');
  render(
    byId('stLines'),
    html`
      <div class="karaoke-before"><p id="stDots"></p><p class="no-i18n">${text(current - 1)}</p></div>
      <p class="karaoke-now no-i18n"><span id="stNow">${text(current)}</span></p>
      <div class="karaoke-after"><p class="no-i18n">${text(current + 1)}</p><p class="no-i18n">${text(current + 2)}</p></div>`,
  );
}

/** Moves the lines to where the song is. */
export function runLyrics(): void {
  if (karaoke.lines.length === 0) return;
  const time = position() * 1000 + karaoke.lyricsOffset;
  const current = lineAt(karaoke.lines, time);
  if (current !== drawnLine) drawLines(current);
  redrawText(byId('stDots'), '●'.repeat(countdown(karaoke.lines, current, time)));
  byId('stNow').style.setProperty('--sung', `${sungShare(karaoke.lines, current, time) * 100}%`);
}

export function forgetLyrics(): void {
  assign(karaoke, { lines: [], plainLyrics: '', loadsLyrics: true, missedLyrics: false });
  karaoke.lyricsOffset = lyricsOffset(karaoke.track);
}

/** Says whether there is something new to show, before the studio has gone on to something else. */
export async function loadLyrics(isCurrent: () => boolean): Promise<boolean> {
  const lyrics = await fetchLyrics(karaoke.track ?? '').catch(() => null);
  if (!isCurrent() || (!lyrics && karaoke.missedLyrics)) return false;
  karaoke.loadsLyrics = false;
  karaoke.missedLyrics = !lyrics;
  karaoke.lines = sungLines(lyrics?.lines ?? []);
  karaoke.plainLyrics = lyrics?.plain ?? '';
  return true;
}
