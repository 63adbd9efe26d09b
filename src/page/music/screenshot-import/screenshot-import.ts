/** Plays the songs whose titles stand in a picture, such as the screenshot of a playlist. */
import './screenshot-import.css';
import { haptic } from '../../core/haptic';
import { API, page } from '../../core/page';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { InstantPlayEntry } from '../../facades/music';
import { uncoverViews } from '../../frame/views/uncover-views';
import { addView, openView } from '../../frame/views/views';
import { setPressed } from '../../ui/controls/pressed';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { checkIcon, imageIcon, playIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { isPageBlocked } from '../../ui/overlays/layers';
import { downloadOptions } from '../downloads/download-options';
import { hideProgress, showProgress, waitForCurrentDownload } from '../downloads/follow-download';
import { canStream } from '../instant/can-stream';
import { playSongs } from '../instant/instant-play';

/** As a data address. */
let picture: string | undefined;
/**
 * The lines of the last scan, in the order of the picture. What `chosen` holds are places in this
 * list, so the two must change together.
 */
let lines: string[] = [];
const chosen = new Set<number>();

/**
 * Counted in characters after trimming: "OK" is too short, "ABC" is kept.
 */
const SHORTEST_LINE = 3;

/**
 * Keeps what may be a title: a line long enough with at least one letter of a–z, ä, ö, ü or ß.
 * From "12:34", "Queen - Innuendo" and "OK", only the middle one stays, since the first has no
 * letter and the last has two characters. Missing text gives an empty list.
 */
export function filterOcrLines(text = ''): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line.length >= SHORTEST_LINE && /[a-zäöüß]/i.test(line));
}

/**
 * Only the first " - " parts artist from title, so "A - B - C" becomes artist "A" and title "B -
 * C". A hyphen without spaces on both sides parts nothing, and a line without the separator is the
 * title as a whole, with no artist.
 */
export function entryOf(line: string): InstantPlayEntry {
  const [artist = '', ...rest] = line.split(' - ');
  const title = rest.join(' - ');
  return title ? { artist, title } : { title: line };
}

/**
 * Goes by the media type that the browser reports, not by the ending of the name.
 */
const isPicture = ({ type }: File) => type.startsWith('image/');

/**
 * Gets `picture` ready for `runOcr`. With no file, as when the file dialog is cancelled, or with
 * one that is no picture, the former picture and the button stay as they are.
 */
async function takePicture(file: File | undefined): Promise<void> {
  if (!file || !isPicture(file)) return;
  const reader = new FileReader();
  reader.readAsDataURL(file);
  // `result` is filled only once loading is done. Listening after the start is early enough,
  // because the reader fires its events in a later task.
  await new Promise((resolve) => reader.addEventListener('load', resolve));
  picture = String(reader.result);
  byId('ocrDropText').textContent = `✓ ${file.name}`;
  // The button is drawn disabled, and a picture that has been read is what first enables it.
  byId('ocrBtn', HTMLButtonElement).disabled = false;
}

/**
 * A screenshot that is pasted on the page or into the search is read at once. Copied text may bring a picture of itself,
 * and stays text.
 */
async function takePasted(event: ClipboardEvent): Promise<void> {
  // All that is needed from the clipboard is taken before the first `await`, because its data can
  // be read only while the event is being handled.
  const { clipboardData: pasted, defaultPrevented: isTaken, target } = event;
  const isForSearch = target instanceof Element && target.closest('#kavSearch') !== null;
  // A layer over the page keeps a paste from changing the view behind it. The search is the
  // exception, so that a screenshot can be pasted into its field.
  if (isPageBlocked() && !isForSearch) return;
  const file = [...(pasted?.files ?? [])].find(isPicture);
  if (!file || isTaken || pasted?.types.includes('text/plain')) return;
  uncoverViews();
  openView('ocr');
  // The scan reads `picture`, so it has to wait until the file has been taken in.
  await takePicture(file);
  await runOcr();
}

const turn = createTurns();

/**
 * Sends the picture off and replaces the list with what comes back. Without a picture it does
 * nothing. A failed scan leaves the former lines and choice in place.
 */
async function runOcr(): Promise<void> {
  if (!picture) return;
  const isCurrent = turn();
  const button = byId('ocrBtn', HTMLButtonElement);
  button.disabled = true;
  button.textContent = t('Erkenne Text...');
  // The button is set back before the reply is looked at, so that it also comes back after a
  // rejected request or a reply whose turn is over.
  const reply = await API.ocrScan(picture).finally(() => {
    button.disabled = false;
    button.textContent = t('Text erkennen');
  });
  // A reply that is no longer current must not overwrite the lines of a newer scan.
  if (!isCurrent()) return;
  if (!reply.ok) {
    await page.showAlert(reply.error || t('OCR fehlgeschlagen'));
    return;
  }
  lines = filterOcrLines(reply.text);
  // Old places would point at other lines in the new list, so the choice is emptied and then
  // filled with every place: three lines give 0, 1 and 2.
  chosen.clear();
  for (const index of lines.keys()) chosen.add(index);
  byId('ocrResultCard').hidden = false;
  drawLines();
  if (lines.length === 0) {
    await page.showAlert(
      t('Kein brauchbarer Text erkannt — anderes Bild oder anderen Ausschnitt versuchen.'),
    );
  }
}

/**
 * Draws every row as pressed, which holds only right after `runOcr` has chosen all lines. Later
 * taps change the row itself in `toggleLine`; drawing again then would show dropped lines as
 * chosen.
 */
function drawLines(): void {
  render(
    byId('ocrLines'),
    lines.length === 0
      ? html`<div class="empty"><p>${t('Kein Text erkannt')}</p></div>`
      : html`${lines.map(
          (line, index) =>
            html`<button type="button" class="row on" aria-pressed="true" data-click="toggle ${index}"><span class="row-text row-title no-i18n">${line}</span>${checkIcon}</button>`,
        )}`,
  );
}

function toggleLine(row: HTMLElement, index: number): void {
  haptic(8);
  // `delete` tells whether the place was in the set: a chosen line is taken out and `on` is false,
  // while one that wasn't there makes `on` true and is added.
  const on = !chosen.delete(index);
  if (on) chosen.add(index);
  setPressed(row, on);
}

async function playChosen(): Promise<void> {
  const songs = lines.filter((_, index) => chosen.has(index));
  if (songs.length === 0) await page.showAlert(t('Keine Titel ausgewählt'));
  else if (canStream()) await playSongs(songs.map(entryOf), 0, { radio: true });
  else await downloadAll(songs);
}

/** Where nothing can be streamed: one download after the other. */
async function downloadAll(songs: readonly string[]): Promise<void> {
  openView('download');
  showProgress();
  // Read once before the loop, so that all songs of the batch get the same format and bitrate,
  // even if the settings are changed meanwhile.
  const { format, bitrate } = downloadOptions();
  for (const song of songs) {
    // A download that didn't start has nothing to wait for, and the next song follows at once.
    const { ok } = await API.startDownload(song, format, bitrate, false);
    if (ok) await waitForCurrentDownload();
  }
  byId('sbProgressPhase').textContent = tf('OCR-Batch fertig ({0} Titel)', songs.length);
  hideProgress(4000);
}

/**
 * Builds the view and ties its actions to the functions above. The markup has to be drawn before
 * `ocrDrop` can be looked up.
 */
export function startScreenshotImport(): void {
  const view = addView('ocr');
  render(
    view,
    html`<div class="card stack">
        <h3 class="label">Screenshot mit Songtiteln</h3>
        <label id="ocrDrop" data-dragover="hover" data-dragleave="leave" data-drop="drop">
          ${imageIcon}<span class="no-i18n" id="ocrDropText">${t('Bild auswählen oder hierher ziehen')}</span>
          <input type="file" id="ocrFile" accept="image/*" data-change="choose" />
        </label>
        <button type="button" class="btn" id="ocrBtn" data-click="read" disabled>Text erkennen</button>
      </div>
      <div class="card stack" id="ocrResultCard" hidden>
        <h3 class="label">Erkannte Titel — antippen zum Auswählen</h3>
        <div id="ocrLines"></div>
        <button type="button" class="btn" data-click="play" data-once>${playIcon}Ausgewählte abspielen</button>
      </div>`,
  );
  const drop = byId('ocrDrop');
  handleActions(view, {
    choose: () => void takePicture(byId('ocrFile', HTMLInputElement).files?.[0]),
    hover({ event }) {
      // Without this the browser doesn't let anything be dropped here.
      event.preventDefault();
      drop.classList.add('over');
    },
    leave: () => drop.classList.remove('over'),
    drop({ event }) {
      // Otherwise the browser would open the dropped picture in place of the page.
      event.preventDefault();
      drop.classList.remove('over');
      if (event instanceof DragEvent) void takePicture(event.dataTransfer?.files[0]);
    },
    read: () => void runOcr(),
    toggle: ({ element, index }) => toggleLine(element, index),
    play: () => void playChosen(),
  });
  // Listens on the whole document, so that a paste works from other views too; `takePasted` then
  // opens this one.
  document.addEventListener('paste', (event) => void takePasted(event));
}
