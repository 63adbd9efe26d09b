/** Takes playlist links, songs from Spotify's program and exported lists wherever in the window they are dropped. */
import { state } from '../../core/page';
import { create, html } from '../../ui/markup/markup';
import { isInDialog, openDialog } from './import-dialog';
import { readDroppedLinks } from './song-links';

const TYPES = ['text/uri-list', 'text/plain', 'Files'];
const LIST_FILE = /\.(?:json|csv|txt|tsv)$/i;

const isUploadOpen = () => document.getElementById('ucDlg') !== null;
const placeOf = ({ target }: Event) => (target instanceof Element ? target : document.body);
/** What is dropped there becomes part of the text. */
const takesText = (place: Element) => place.closest('input, textarea, [contenteditable]') !== null;
/** Whatever else takes files, such as pictures, says so itself. */
const takesFiles = (place: Element) => place.closest('[data-drop]:not(#importCard)') !== null;

/** Covers and marked text that are dragged within the page are nothing to take over. */
let isOwn = false;

let overlay: HTMLElement | undefined;
const isShown = () => overlay?.classList.contains('show') ?? false;

function show(wanted: boolean): void {
  if (wanted && !overlay) {
    overlay = create(
      html`<div id="imDrop"><div><b><span aria-hidden="true">⤵</span> Loslassen zum Übernehmen</b><small>Playlist-Link, Songs aus Spotify oder Export-Datei</small></div></div>`,
    );
    document.body.append(overlay);
  }
  overlay?.classList.toggle('show', wanted);
}

function textOf(data: DataTransfer): string {
  return data.getData('text/uri-list') || data.getData('text/plain');
}

function takeDrop(event: DragEvent): void {
  show(false);
  const { dataTransfer: data } = event;
  const place = placeOf(event);
  if (isOwn || !state.currentAuthUser || !data || isUploadOpen()) return;
  if (isInDialog(place) && !place.closest('.im-link')) return;
  const file = [...data.files].find(({ name }) => LIST_FILE.test(name));
  const text = file ? undefined : readDroppedLinks(textOf(data));
  if (!file && !text) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  openDialog(file ? { file } : { text: text ?? '' });
}

export function startWindowDrop(): void {
  document.addEventListener('dragstart', () => (isOwn = true));
  for (const end of ['dragend', 'pointerdown']) document.addEventListener(end, () => (isOwn = false), true);

  document.addEventListener('dragenter', (event) => {
    const counts = event.dataTransfer?.types.some((type) => TYPES.includes(type)) ?? false;
    const place = placeOf(event);
    const isFree = !isUploadOpen() && !isInDialog(place) && !takesFiles(place);
    show(counts && !isOwn && state.currentAuthUser !== null && isFree);
  });
  document.addEventListener('dragleave', ({ relatedTarget }) => {
    if (!relatedTarget) show(false);
  });
  document.addEventListener('dragover', (event) => {
    if (isShown() && !takesText(placeOf(event))) event.preventDefault();
  });
  document.addEventListener('drop', takeDrop, true);
  // What nobody has taken would open in the page's place.
  window.addEventListener('drop', (event) => {
    if (!takesText(placeOf(event))) event.preventDefault();
  });
}
