/** The play buttons on the covers of songs that the user doesn't have yet. */
import type { PreviewInfo } from '../../facades/music';
import { previewButton } from '../previews/previews';

/** Puts one on each cover, or on each that `places` finds; `infoOf` tells the song by the item's place on the shelf. */
export function addPreviewButtons(
  list: Element,
  infoOf: (index: number) => PreviewInfo | undefined,
  places = '.cover',
): void {
  for (const [index, item] of [...list.children].entries()) {
    const place = item.querySelector(places);
    const info = infoOf(index);
    if (place && info && !place.querySelector('.pv-btn')) place.append(previewButton(info));
  }
}

export function pressPreviewButton(item: Element): void {
  item.querySelector<HTMLElement>('.pv-btn')?.click();
}
