/** The card's own ways in: a link, a pasted list, a file. */
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import { byId } from '../../ui/markup/elements';
import { isBusy, preview, previewFile, say } from './import-preview';
import { type ListFile, readListFile } from './import-requests';
import { forgetRestIfReplaced, listField, listText, pasteLongText, setList, showLines } from './list-field';
import { countSpotifySongs, isRecognisable, onlyLink } from './song-links';

const LARGEST_FILE = 25 * 2 ** 20;
/** Whoever pastes more of Spotify's songs than these has marked all that they like. */
const FEW_SONGS = 50;

const linkField = () => byId('imLink', HTMLInputElement);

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
  const text = listText().trim();
  const name = countSpotifySongs(text) > FEW_SONGS ? 'Lieblingssongs (Spotify)' : 'Von Spotify';
  if (text) void preview({ source: 'text', text, name: t(name) }, byId('imListButton'));
  else askFor(listField(), 'Füg zuerst ein paar Songs ein');
}

const isPaste = (event: Event) => event instanceof InputEvent && event.inputType === 'insertFromPaste';

export function onLinkInput(event: Event): void {
  if (isPaste(event) && /^https?:\/\//i.test(linkField().value.trim())) previewLink();
}

const previewPaste = () => isRecognisable(listText()) && previewList();

export function onPaste(event: ClipboardEvent): void {
  if (event.target === listField() && pasteLongText(event)) previewPaste();
}

export function beforeInput({ target }: InputEvent): void {
  if (target === listField()) forgetRestIfReplaced();
}

export function onListInput(event: Event): void {
  forgetRestIfReplaced();
  showLines();
  if (isPaste(event)) previewPaste();
}

export async function readFile(file: File): Promise<void> {
  if (isBusy()) return;
  if (file.size > LARGEST_FILE) return say(t('Die Datei ist zu groß (max. 25 MB)'));
  if (/\.zip$/i.test(file.name)) {
    return say(t('Bitte das ZIP erst entpacken und dann YourLibrary.json oder Playlist1.json hochladen'));
  }
  const isTheirs = sameUser();
  const read: ListFile | undefined = await readListFile(file).catch(() => undefined);
  if (!isTheirs()) return;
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
    setList(text);
    void preview({ source: 'text', text, name: t('Von Spotify') }, byId('imListButton'));
  }
}

export function emptyInputs(): void {
  linkField().value = '';
  setList('');
}
