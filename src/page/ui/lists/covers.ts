/**
 * Covers of rows, which are fetched small, and only when they come near the visible area:
 *
 *     createGrowingList(container, (index) => html`<div class="row">${cover(names[index])}…</div>`, throttledLoadCovers);
 */
import type { TrackName } from '../../../shared/records';
import { coverAddress, friendsCover } from '../../core/addresses';
import { perUser } from '../../core/session';
import { noteIcon } from '../markup/icons';
import { html, type Markup, pictureSource, setBackground } from '../markup/markup';
import { askAgainLater } from './failed-pictures';
import { lineIsFree } from './held-pictures';

/** The edge length that is asked for in rows and bars, so that they share the pictures. */
export const COVER_SIZE = 160;
/** The same on tiles and in heads. */
export const TILE_SIZE = 400;
const NEAR = '400px';

/** Pictures that showed before; in a row that is drawn anew they show at once. */
const known = perUser(() => new Set<string>());

/** Lies on the cover of the song that plays. */
export const playingBars = html`<span class="bars"><i></i><i></i><i></i></span>`;

/** For what has no picture: the same text always gets the same hue, in degrees. */
export function hueOf(text: string): number {
  let hue = 0;
  for (const character of text) hue = (hue * 31 + character.charCodeAt(0)) % 360;
  return hue;
}

/** `above` is markup that lies on the picture. */
export function cover(name: TrackName, above?: Markup | false): Markup {
  return html`<span class="cover" data-cover="${name}">${noteIcon}${above}</span>`;
}

/** Fetches a picture, so that it is there when it shows. */
export function hasPicture(address: string): Promise<boolean> {
  const source = pictureSource(address);
  if (!source) return Promise.resolve(false);
  return new Promise((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve(picture.width > 0);
    // One that came in part has a size already.
    picture.onerror = () => resolve(false);
    picture.src = source;
  });
}

/** A list whose rows look like tiles has the attribute. */
const TILES = '.tile, [data-covers="large"]';

function addressFor(place: HTMLElement): string {
  const name = place.dataset['cover'] ?? '';
  return friendsCover(name) ?? coverAddress(name, place.closest(TILES) ? TILE_SIZE : COVER_SIZE);
}

async function load(place: HTMLElement): Promise<void> {
  const shown = known();
  const art = addressFor(place);
  if (!shown.has(art)) await lineIsFree();
  if (!shown.has(art) && !(await hasPicture(art))) {
    askAgainLater(place, () => place.isConnected && observer.observe(place));
    return;
  }
  setBackground(place, art);
  shown.add(art);
}

/** Fetches a row's cover before the row is drawn; false for a track without one. */
export async function prepareCover(name: TrackName): Promise<boolean> {
  const shown = known();
  const art = coverAddress(name, COVER_SIZE);
  const found = await hasPicture(art);
  if (found) shown.add(art);
  return found;
}

const observer = new IntersectionObserver(
  (entries) => {
    for (const { target, isIntersecting } of entries) {
      if (!isIntersecting || !(target instanceof HTMLElement)) continue;
      observer.unobserve(target);
      void load(target);
    }
  },
  { rootMargin: NEAR, scrollMargin: NEAR },
);

/** Looks after the covers in markup that was just put into the document. */
export function throttledLoadCovers(region: Element): void {
  for (const place of region.querySelectorAll<HTMLElement>('[data-cover]')) {
    if (known().has(addressFor(place))) void load(place);
    else observer.observe(place);
  }
}
