/** Shows what playlists hold, as soon as their elements come near the visible area: one is asked for after the other. */
import type { TrackName } from '../../../shared/records';
import { throttledLoadCovers } from '../../ui/lists/covers';
import { setBackground } from '../../ui/markup/markup';
import { heldTracks, readTracks } from '../library/track-lists';
import { recordOf } from './playlist-store';

const NEAR = '200px';

/**
 * An element that stands for one of the user's playlists carries the name in `data-pl`, encoded as for an address. Half a
 * character, which has no such code, stands there as %u and its number.
 */
export const markOf = (name: string): string =>
  name.replace(/(\p{Surrogate})|\P{Surrogate}+/gu, (part, half?: string) =>
    half ? `%u${half.charCodeAt(0).toString(16)}` : encodeURIComponent(part),
  );

/** The playlist that the element, or one around it, stands for. */
export const nameOf = (element: Element): string =>
  (element.closest<HTMLElement>('[data-pl]')?.dataset['pl'] ?? '').replace(
    /%u(....)|(?:[^%]|%[^u])+/g,
    (part, half?: string) =>
      half ? String.fromCharCode(Number.parseInt(half, 16)) : decodeURIComponent(part),
  );

/** Returns what to call with each element that has been drawn or whose tracks have changed. */
export function createPreviews(
  show: (element: HTMLElement, tracks: readonly TrackName[]) => void,
): (element: HTMLElement) => void {
  const near = new Set<HTMLElement>();
  let reading = false;

  async function read(): Promise<void> {
    if (reading) return;
    reading = true;
    for (const element of near) {
      near.delete(element);
      observer.unobserve(element);
      const { ok, tracks } = await readTracks(nameOf(element));
      if (ok) show(element, tracks);
    }
    reading = false;
  }

  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) {
        if (!(target instanceof HTMLElement)) continue;
        if (isIntersecting) near.add(target);
        else near.delete(target);
      }
      void read();
    },
    { rootMargin: NEAR, scrollMargin: NEAR },
  );

  return (element) => {
    const name = nameOf(element);
    const held = heldTracks(name);
    if (held) show(element, held);
    if (held?.length !== recordOf(name)?.count) observer.observe(element);
  };
}

/** Gives a playlist its first track's cover. */
export function showCover(place: HTMLElement | null, tracks: readonly TrackName[]): void {
  const [first] = tracks;
  if (!place || place.dataset['cover'] === first) return;
  setBackground(place, null);
  if (first === undefined) place.removeAttribute('data-cover');
  else place.dataset['cover'] = first;
  if (place.parentElement) throttledLoadCovers(place.parentElement);
}
