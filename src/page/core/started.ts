/** Moments of the start for which work can wait. Afterwards it runs at once. Work that fails doesn't keep the rest. */

function createMoment() {
  let waiting: (() => void)[] | null = [];
  return {
    when(work: () => void): void {
      if (waiting) waiting.push(work);
      else work();
    },
    comes(): void {
      const works = waiting ?? [];
      waiting = null;
      for (const work of works) {
        try {
          work();
        } catch (failure) {
          reportError(failure);
        }
      }
    },
    /** Has work wait until the moment comes once more. */
    comesAgain(): void {
      waiting ??= [];
    },
  };
}

/** What the first picture needs has started. */
export const { when: whenFirstStarted, comes: firstStarted } = createMoment();

/** The start-up loading is over: what the first picture doesn't need no longer delays it. */
export const { when: whenLoaded, comes: startLoaded, comesAgain: loadingGoesOn } = createMoment();

/** All modules have started, so that work finds all operations with all their layers. */
export const { when: whenStarted, comes: allStarted } = createMoment();

/** Uses what a later module offers as soon as it is there: `whenOffered('KavoronChat', (chat) => chat.list())`. */
export function whenOffered<Name extends keyof Window>(
  name: Name,
  use: (offer: NonNullable<Window[Name]>) => void,
): void {
  whenStarted(() => {
    const offer = window[name];
    if (offer) use(offer);
  });
}
