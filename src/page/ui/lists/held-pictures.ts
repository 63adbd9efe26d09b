/** While a song loads, no picture is asked for: on a slow line the song would begin seconds later. */

let isHeld = false;
const waiting: (() => void)[] = [];

/** Completes when pictures may be asked for. */
export const lineIsFree = (): Promise<void> =>
  isHeld ? new Promise((resolve) => waiting.push(resolve)) : Promise.resolve();

/** Also takes back what has been asked for and hasn't come. */
function holdImages(): void {
  for (const image of document.querySelectorAll<HTMLImageElement>('img[src][loading=lazy]')) {
    if (image.complete) continue;
    image.dataset['later'] = image.src;
    image.removeAttribute('src');
  }
}

function releaseImages(): void {
  for (const image of document.querySelectorAll<HTMLImageElement>('img[data-later]')) {
    image.src = image.dataset['later'] ?? '';
    delete image.dataset['later'];
  }
}

/** What is drawn meanwhile waits too. */
const newImages = new MutationObserver(holdImages);

export function holdPictures(hold: boolean): void {
  if (hold === isHeld) return;
  isHeld = hold;
  if (hold) {
    holdImages();
    newImages.observe(document.body, { childList: true, subtree: true });
    return;
  }
  newImages.disconnect();
  releaseImages();
  for (const goOn of waiting.splice(0)) goOn();
}
