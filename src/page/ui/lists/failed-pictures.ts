/** Pictures that didn't come: what lies below them shows, and they are asked for again. */
import { isSeen } from '../../core/seen';

/** Milliseconds. */
const FIRST_PAUSE = 10_000;
const LONGEST_PAUSE = 5 * 60_000;
/** How long each has waited for its picture the last time. */
const pauses = new WeakMap<object, number>();

/**
 * Asks again for a picture that didn't come, ever less often: browsers don't tell a track without one from a server that
 * is away.
 */
export function askAgainLater(place: object, ask: () => void): void {
  const pause = Math.min(2 * (pauses.get(place) ?? FIRST_PAUSE / 2), LONGEST_PAUSE);
  pauses.set(place, pause);
  setTimeout(() => (isSeen() ? ask() : askAgainLater(place, ask)), pause);
}

/** What lies below a picture shows until it can be had. */
function withdraw(picture: HTMLImageElement): void {
  const place = document.createComment('');
  picture.replaceWith(place);
  askAgainLater(picture, () => {
    if (!place.isConnected) return;
    place.replaceWith(picture);
    const { src } = picture;
    picture.src = src;
  });
}

/** Looks after the pictures of markup that come with `loading="lazy"`. */
export function startPictures(): void {
  // The event doesn't bubble.
  document.addEventListener(
    'error',
    ({ target }) => {
      if (target instanceof HTMLImageElement && target.loading === 'lazy') withdraw(target);
    },
    true,
  );
}
