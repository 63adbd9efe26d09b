/** Where a player stands that has shrunk: its bar drags it, and it comes back where it was left. */
import './mini-place.css';
import { readJson, writeJson } from '../../core/storage';

const KEY = 'kavoron_onair_minipos';

/** Pixels from the page's right and bottom edges. */
interface Place {
  r: number;
  b: number;
}
const BEGINNING: Place = { r: 20, b: 24 };
const MARGIN = 6;

/** A narrow page has a fixed place for it. */
export const isNarrowPage = (): boolean => window.innerWidth <= 760;

function storedPlace(): Place {
  const { r, b } = (readJson(KEY) ?? {}) as Partial<Place>;
  return Number.isFinite(r) && Number.isFinite(b) ? ({ r, b } as Place) : BEGINNING;
}

const within = (value: number, most: number) => Math.max(MARGIN, Math.min(value, most - MARGIN));

/** For a player of the class "oa-player", which is small while it also has the class "mini". */
export function dragMiniPlayer(player: HTMLElement, bar: HTMLElement): void {
  let place = storedPlace();

  function put(wanted: Place): void {
    place = wanted;
    player.style.setProperty('--miniR', `${place.r}px`);
    player.style.setProperty('--miniB', `${place.b}px`);
  }
  put(place);

  bar.addEventListener('pointerdown', (press) => {
    const onButton = press.target instanceof Element && press.target.closest('button');
    if (press.button > 0 || onButton || isNarrowPage()) return;
    // The window may have grown smaller since it was left.
    const { right, bottom } = player.getBoundingClientRect();
    const start = { r: window.innerWidth - right, b: window.innerHeight - bottom };
    const ended = new AbortController();
    const { signal } = ended;
    const move = ({ clientX, clientY }: PointerEvent) =>
      put({
        r: within(start.r + press.clientX - clientX, window.innerWidth - player.offsetWidth),
        b: within(start.b + press.clientY - clientY, window.innerHeight - player.offsetHeight),
      });
    const end = () => {
      ended.abort();
      bar.classList.remove('dragging');
      writeJson(KEY, place);
    };
    bar.setPointerCapture(press.pointerId);
    bar.classList.add('dragging');
    bar.addEventListener('pointermove', move, { signal });
    bar.addEventListener('pointerup', end, { signal });
    bar.addEventListener('pointercancel', end, { signal });
  });
}
