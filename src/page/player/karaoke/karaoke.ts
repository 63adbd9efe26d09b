/** The karaoke tab: four lines of the lyrics that run with the singing, and how loud the voice stays. */
import './karaoke.css';
import { route } from '../../core/request';
import { readText } from '../../core/storage';
import { requestQuietly } from '../../server/replies';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { editIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { applyGains, engine, position } from './studio-engine';
import { view } from './studio-view';
import { countdown, lineAt, parseSungLines, sungShare } from './sung-lines';

const VOICES = [
  ['Aus', 0],
  ['Leise', 0.2],
  ['Normal', 1],
] as const;

/** The index of the line that stands in the middle; null has the lines drawn anew. */
let drawnLine: number | null = null;

function lyricsBox(): Markup {
  if (view.lines.length > 0) return html`<div class="st-lines" id="stLines"></div>`;
  if (view.plainLyrics)
    return html`<p class="st-plain no-i18n selectable" tabindex="0">${view.plainLyrics}</p>`;
  return view.loadsLyrics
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
  const text = (index: number) => (view.lines[index] ? view.lines[index].text || '♪' : '');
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
  if (view.lines.length === 0) return;
  const time = position() + view.lyricsOffset / 1000;
  const current = lineAt(view.lines, time);
  if (current !== drawnLine) drawLines(current);
  const dots = '●'.repeat(countdown(view.lines, current, time));
  if (byId('stDots').textContent !== dots) byId('stDots').textContent = dots;
  byId('stNow').style.setProperty('--sung', `${sungShare(view.lines, current, time) * 100}%`);
}

interface LyricsReply {
  found: boolean;
  syncedLyrics: string | null;
  plainLyrics: string | null;
}

/** Says whether the lyrics came before the studio went on to something else. */
export async function loadLyrics(isCurrent: () => boolean): Promise<boolean> {
  const track = view.track ?? '';
  Object.assign(view, { lines: [], plainLyrics: '', loadsLyrics: true });
  view.lyricsOffset = Number(readText(`kavoron_lyr_off_${track}`)) || 0;
  const reply = await requestQuietly<LyricsReply>(route`/api/lyrics?track=${track}`);
  if (!isCurrent()) return false;
  view.loadsLyrics = false;
  if (reply.ok && reply.found) {
    view.lines = parseSungLines(reply.syncedLyrics ?? '');
    if (view.lines.length === 0) view.plainLyrics = reply.plainLyrics ?? '';
  }
  return true;
}
