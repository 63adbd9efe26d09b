/** The tile by which the user chooses a cover, and the pictures that come from there. */
import { page } from '../../../core/page';
import { t } from '../../../core/text';
import { chooseFile } from '../../../ui/controls/choose-file';
import { html, type Markup } from '../../../ui/markup/markup';

export const LARGEST_COVER = 8 * 2 ** 20;

/** Lets the user choose a picture; one that is too large is refused with a notice. */
export function chooseCover(take: (picture: File) => void, largest = Number.POSITIVE_INFINITY): void {
  chooseFile('image/*', (picture) => {
    if (picture.size > largest) page.showToast(t('Bild ist größer als 8 MB'));
    else take(picture);
  });
}

/** `cover` is what shows until another one is chosen. */
export const coverTile = (cover: Markup, caption: string): Markup =>
  html`<button type="button" class="ud-cover" data-click="cover" title="${t('Cover wählen')}">${cover}<span class="hint">${t(caption)}</span></button>`;

/** Puts a chosen picture onto a cover; `until` says how long it may show. */
export function showPicture(cover: Element, picture: File, until: AbortSignal): void {
  cover.querySelector('img')?.remove();
  const layer = new Image();
  layer.alt = '';
  layer.src = URL.createObjectURL(picture);
  until.addEventListener('abort', () => URL.revokeObjectURL(layer.src));
  cover.querySelector('.icon')?.after(layer);
}

/** Fills the tile of a form. */
export function fillTile(form: HTMLElement, picture: File, until: AbortSignal): void {
  const tile = form.querySelector('.ud-cover');
  const cover = tile?.querySelector('.cover');
  const caption = tile?.querySelector('.hint');
  if (cover) showPicture(cover, picture, until);
  if (caption) caption.textContent = t('Cover ändern');
}

export const COVER_LOST = 'Das Cover wurde nicht gespeichert';
