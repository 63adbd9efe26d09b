/** The covers of both songs of a mix. */
import { coverAddress } from '../../core/addresses';
import type { MixEvent } from '../../facades/dj';
import { hasPicture } from '../../ui/lists/covers';
import { setBackground } from '../../ui/markup/markup';

/** Fills a display's two covers, the old song's first; a song without a picture keeps its icon. */
export function showCovers(display: Element, { from, to }: MixEvent, size?: number): void {
  const places = display.querySelectorAll<HTMLElement>('.cover');
  for (const [index, place] of places.entries()) {
    const address = coverAddress(index ? to : from, size);
    void hasPicture(address).then((found) => found && setBackground(place, address));
  }
}
