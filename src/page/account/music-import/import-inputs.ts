/** The card's own ways in: a link, a pasted list, a file. */
import { t, tf } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { isBusy, preview, previewFile, say } from './import-preview';
import { type ListFile, readListFile } from './import-requests';
import { countLines, countSpotifySongs, isRecognisable, onlyLink } from './song-links';

const LARGEST_FILE = 25 * 2 ** 20;
/** With more lines than these the list gets more room. */
const FEW_LINES = 3;
/** Whoever pastes more of Spotify's songs than these has marked all that they like. */
const FEW_SONGS = 50;

const linkField = () => byId('imLink', HTMLInputElement);
const listField = () => byId('imList', HTMLTextAreaElement);

function askFor(field: HTMLElement, text: string): void {
  say(t(text));
  field.focus({ preventScroll: true });
}

export function previewLink(): void {
  const url = linkField().value.trim();
  if (url) void preview({ source: 'link', url }, byId('imLinkButton'));
  else askFor(linkField(), 'Füg zuerst einen Link ein');
}

export function previewList(): void {
  const text = listField().value.trim();
  const name = countSpotifySongs(text) > FEW_SONGS ? 'Lieblingssongs (Spotify)' : 'Von Spotify';
  if (text) void preview({ source: 'text', text, name: t(name) }, byId('imListButton'));
  else askFor(listField(), 'Füg zuerst ein paar Songs ein');
}

const isPaste = (event: Event) => event instanceof InputEvent && event.inputType === 'insertFromPaste';

export function onLinkInput(event: Event): void {
  if (isPaste(event) && /^https?:\/\//i.test(linkField().value.trim())) previewLink();
}

function showLines(): void {
  const lines = countLines(listField().value);
  byId('imLines').textContent = lines > 0 ? tf(lines === 1 ? '{0} Zeile' : '{0} Zeilen', lines) : '';
  listField().classList.toggle('long', lines > FEW_LINES);
}

export function onListInput(event: Event): void {
  showLines();
  if (isPaste(event) && isRecognisable(listField().value)) previewList();
}

export async function readFile(file: File): Promise<void> {
  if (isBusy()) return;
  if (file.size > LARGEST_FILE) return say(t('Die Datei ist zu groß (max. 25 MB)'));
  if (/\.zip$/i.test(file.name)) {
    return say(t('Bitte das ZIP erst entpacken und dann YourLibrary.json oder Playlist1.json hochladen'));
  }
  const read: ListFile | undefined = await readListFile(file).catch(() => undefined);
  if (read) previewFile(read);
  else say(t('Die Datei ließ sich nicht lesen'));
}

/** Previews what was handed over from elsewhere: a link, or a list. */
export function takeText(text: string): void {
  const url = onlyLink(text);
  if (url) {
    linkField().value = url;
    previewLink();
  } else {
    listField().value = text;
    showLines();
    void preview({ source: 'text', text, name: t('Von Spotify') }, byId('imListButton'));
  }
}

export function emptyInputs(): void {
  linkField().value = '';
  listField().value = '';
  showLines();
}
