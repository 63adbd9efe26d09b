/** What the overlay's parts know together: the design, what plays, and the two colours that everything is drawn in. */
import { DEF, merge, type Rgb } from '../shared/overlay-design';
import type { OverlayDesign, PublicNowPlaying } from '../shared/stream-overlay';

/** What of the record an overlay shows; before the first song some of it is missing. */
export type Song = Partial<PublicNowPlaying>;

const query = new URLSearchParams(location.search);

export const options = {
  /** The stream studio's preview, which plays a made-up song while nothing else does. */
  preview: query.get('preview') === '1',
  /** Everything but the visualizer is hidden. */
  onlyViz: query.get('only') === 'viz',
  /** For software that can't show what is transparent. */
  green: query.get('bg') === 'green',
};

export const overlay = {
  design: merge(DEF, undefined) as OverlayDesign,
  /** The song that the card shows, and when word of it came. */
  shown: null as Song | null,
  receivedAt: 0,
  /** The last one that the program has reported. */
  real: null as Song | null,
  isDemo: false,
  /** The card is neither hidden nor switched off. */
  isVisible: false,
  /** From the cover, once it was read. */
  coverColors: null as readonly [Rgb, Rgb] | null,
  a1: [0, 217, 255] as Rgb,
  a2: [124, 108, 255] as Rgb,
};

export const isVizAlone = () => options.onlyViz || overlay.design.layout === 'viz';

/** Longer than any text: this one stands for the song, to see when another begins. */
export const tagOf = ({ artist, title }: Song) => (title ? `${artist ?? ''}|${title}` : null);
