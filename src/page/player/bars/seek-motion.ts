/**
 * Lets the fills of the seek bars run by themselves. Whoever shows progress writes its percentage as the fill's inline
 * width; while music plays the fill then runs on to the end of the track, and later writes only correct it when it is
 * noticeably off. It moves when the next device pixel is due, a few times a second at most songs' lengths: an animation
 * of the browser would keep it busy at every frame.
 */

import { isSeen, onSeenChange } from '../../core/seen';
import { formatTime, isGerman } from '../../core/text';

/** Milliseconds of the track that a run may be off. */
const TOLERANCE = 600;
const SHORTEST_RUN = 50;
/** Milliseconds of one frame, for short sounds on long bars. */
const SHORTEST_STEP = 16;

let duration = 0;
let playing = false;

interface Run {
  from: number;
  startedAt: number;
  duration: number;
}

/** One seek bar's fill. Positions are percentages of the track. */
export class SeekFill {
  /** The width at which the fill last stood still, or its run started. */
  private base = '0%';
  private written = 0;
  private run: Run | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private held = false;
  /** The bar's, in pixels. Reading it with each write would have the page laid out in the middle of a change. */
  private width = 0;

  constructor(
    private readonly element: HTMLElement,
    private readonly track: HTMLElement,
  ) {
    // Where this can't be had the fill shows each width as it is written.
    Reflect.defineProperty(element.style, 'width', {
      configurable: true,
      get: () => this.base,
      set: (width: string) => this.write(String(width)),
    });
    this.tell(0);
  }

  /** Where the fill's end is right now. */
  get position(): number {
    if (!this.run) return this.written;
    const { from, startedAt, duration } = this.run;
    return Math.min(100, from + ((performance.now() - startedAt) / duration) * 100);
  }

  /** Follows the pointer, and nobody else, until it is let go. */
  hold(position: number): void {
    this.held = true;
    this.standAt(position);
  }

  letGo(): void {
    this.held = false;
  }

  freeze(): void {
    if (!this.held) this.standAt(this.position);
  }

  /** Says how wide the bar is. */
  fit(width: number): void {
    this.width = width;
    this.advance();
  }

  /** Goes on with the run, at the pace that the bar's width asks for; a bar that nobody sees can rest. */
  readonly advance = (): void => {
    clearTimeout(this.timer);
    if (!this.run || !isSeen() || this.width === 0) return;
    const { position } = this;
    this.element.style.setProperty('width', `${position}%`);
    if (position === 100) return;
    const step = this.run.duration / (this.width * (devicePixelRatio || 1));
    this.timer = setTimeout(this.advance, Math.max(SHORTEST_STEP, step));
  };

  private write(width: string): void {
    if (this.held) return;
    const position = width.trim().endsWith('%') ? Number.parseFloat(width) : Number.NaN;
    if (!Number.isFinite(position)) {
      this.stop(width);
      return;
    }
    const isOnTime =
      playing &&
      this.run?.duration === duration &&
      (Math.abs(this.position - position) / 100) * duration < TOLERANCE;
    if (isOnTime) {
      // Who has the keyboard there would have every second read out.
      if (document.activeElement !== this.track) this.tell(position);
      return;
    }
    this.standAt(position);
    if (!playing || ((100 - position) / 100) * duration < SHORTEST_RUN) return;
    this.run = { from: position, startedAt: performance.now(), duration };
    this.advance();
  }

  private tell(position: number): void {
    const time = formatTime((position / 100) * duration);
    // As a text for dictionaries, it would match every other one with this word in it.
    const between = isGerman() ? ' von ' : ' / ';
    this.track.ariaValueNow = String(Math.round(position));
    this.track.ariaValueText = duration ? time + between + formatTime(duration) : null;
  }

  private standAt(position: number): void {
    this.tell(position);
    this.written = position;
    this.stop(`${position}%`);
  }

  private stop(width: string): void {
    clearTimeout(this.timer);
    this.run = undefined;
    this.base = width;
    this.element.style.setProperty('width', width);
  }
}

const fills = new Map<Element, SeekFill>();
const resizes = new ResizeObserver((entries) => {
  for (const { target, contentRect } of entries) fills.get(target)?.fit(contentRect.width);
});

onSeenChange(() => {
  for (const fill of fills.values()) fill.advance();
});

export function animateFill(element: HTMLElement, track: HTMLElement): SeekFill {
  const fill = new SeekFill(element, track);
  fills.set(track, fill);
  resizes.observe(track);
  return fill;
}

/** The duration of what the bars show, in milliseconds; 0 while there is none. */
export const shownDuration = () => duration;

/** Says how long it is what the bars show, and whether it plays, before their widths are written. */
export function prepareFills(durationMs: number, isPlaying: boolean): void {
  const known = Number(durationMs) || 0;
  if (known === duration && Boolean(isPlaying) === playing) return;
  duration = known;
  playing = Boolean(isPlaying);
  // The next write starts the runs again.
  if (!playing) for (const fill of fills.values()) fill.freeze();
}

window.KavoronSeek = { meta: prepareFills };
