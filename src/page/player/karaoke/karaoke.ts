/** The karaoke tab: four lines of the lyrics that run with the singing, and how loud the voice stays. */
import './karaoke.css';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { editIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { fetchLyrics, lyricsOffset } from '../lyrics/song-lyrics';
import { lineAt } from '../lyrics/timed-lyrics';
import { applyGains, engine, position } from './studio-engine';
import { studio } from './studio-view';
import { countdown, sungLines, sungShare } from './sung-lines';

const VOICES = [
  ['Aus', 0],
  ['Leise', 0.2],
  ['Normal', 1],
] as const;

/** The index of the line that stands in the middle; null has the lines drawn anew. */
let drawnLine: number | null = null;

function lyricsBox(): Markup {
  if (studio.lines.length > 0) return html`<div class="st-lines" id="stLines"></div>`;
  if (studio.plainLyrics)
    return html`<p class="st-plain no-i18n selectable" tabindex="0">${studio.plainLyrics}</p>`;
  return studio.loadsLyrics
    ? html`<p class="st-no-lyrics"><span class="spinner"></span>Songtext wird gesucht...</p>`
    : html`<div class="st-no-lyrics">
        <p>Für diesen Titel ist kein Liedtext verfügbar.</p>
        <button type="button" class="btn secondary" data-click="writeLyrics">${editIcon}Eigenen Songtext einfügen</button>
      </div>`;
}

export function drawKaraoke(main: HTMLElement): void {
  drawnLine = null;
  render(
    main,
    html`${lyricsBox()}
    <div class="st-voice">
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
  for (const [index, button] of document.querySelectorAll('.st-voice .chip').entries()) {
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
  const text = (index: number) => (studio.lines[index] ? studio.lines[index].text || '♪' : '');
  render(
    byId('stLines'),
    html`
      <div class="st-before"><p class="st-dots" id="stDots"></p><p class="no-i18n">${text(current - 1)}</p></div>
      <p class="st-now no-i18n"><span id="stNow">${text(current)}</span></p>
      <div class="st-after"><p class="no-i18n">${text(current + 1)}</p><p class="no-i18n">${text(current + 2)}</p></div>`,
  );
}

/** Moves the lines to where the song is. */
export function runLyrics(): void {
  if (studio.lines.length === 0) return;
  const time = position() * 1000 + studio.lyricsOffset;
  const current = lineAt(studio.lines, time);
  if (current !== drawnLine) drawLines(current);
  redrawText(byId('stDots'), '●'.repeat(countdown(studio.lines, current, time)));
  byId('stNow').style.setProperty('--sung', `${sungShare(studio.lines, current, time) * 100}%`);
}

/** Says whether the lyrics came before the studio went on to something else. */
export async function loadLyrics(isCurrent: () => boolean): Promise<boolean> {
  const track = studio.track ?? '';
  Object.assign(studio, { lines: [], plainLyrics: '', loadsLyrics: true });
  studio.lyricsOffset = lyricsOffset(track);
  const lyrics = await fetchLyrics(track).catch(() => null);
  if (!isCurrent()) return false;
  studio.loadsLyrics = false;
  studio.lines = sungLines(lyrics?.lines ?? []);
  studio.plainLyrics = lyrics?.plain ?? '';
  return true;
}
