/** Where the visualizer is drawn: in the card, around it, or across the picture. */
import { assign } from '../shared/assign';
import { isSilent } from './music-levels';
import { art, backCanvas, card, cardCanvas } from './overlay-parts';
import { isVizAlone, overlay } from './overlay-state';
import { drawSparks } from './sparks';
import { type Area, drawViz } from './visualizer-drawing';

type Drawing = CanvasRenderingContext2D;

/** Beside the card: how high the strip is, and how far away. */
const STRIP = 46;
const STRIP_GAP = 8;
/** Behind the card: how far it looks out on each side, above, and how much higher than the card it is. */
const BEHIND = { side: 26, above: 41.6, higher: 57.2 };

/** The card's own size, without the motion that it is in. */
const cardSize = { width: 0, height: 0 };
new ResizeObserver(() => {
  cardSize.width = card.offsetWidth;
  cardSize.height = card.offsetHeight;
}).observe(card);

const drawn = new Set<HTMLCanvasElement>();

/** A canvas to draw on in the page's pixels; it is wiped only when something was there. */
function prepare(canvas: HTMLCanvasElement, width: number, height: number): Drawing | null {
  const drawing = canvas.getContext('2d');
  const ratio = Math.min(2, window.devicePixelRatio || 1);
  const size = { width: Math.round(width * ratio), height: Math.round(height * ratio) };
  if (canvas.width !== size.width || canvas.height !== size.height) assign(canvas, size);
  else if (drawn.delete(canvas)) {
    drawing?.setTransform(1, 0, 0, 1, 0, 0);
    drawing?.clearRect(0, 0, canvas.width, canvas.height);
  }
  drawing?.setTransform(ratio, 0, 0, ratio, 0, 0);
  return drawing;
}

function draw(drawing: Drawing, area: Area, style: Parameters<typeof drawViz>[2], opacity: number): void {
  drawn.add(drawing.canvas);
  drawViz(drawing, area, style, opacity);
}

function placeVisualizer(back: Drawing, inCard: Drawing): void {
  const { viz, show } = overlay.design;
  const { style, opacity } = viz;
  // In silence there would be a line of dots, drawn again and again.
  if (style === 'off' || isSilent()) return;
  const asBars = style === 'circle' ? 'bars' : style;
  const { innerWidth: width, innerHeight: height } = window;
  if (isVizAlone() || viz.place === 'screen') {
    const tall = height * (isVizAlone() ? 0.6 : 0.28);
    const strength = isVizAlone() ? opacity * 1.6 : opacity;
    draw(back, { x: 0, y: height - tall, width, height: tall }, asBars, strength);
  } else if (viz.place === 'inside' && !(style === 'circle' && show.cover)) {
    const { width, height } = cardSize;
    draw(inCard, { x: 0, y: height * 0.4, width, height: height * 0.6 }, asBars, opacity * 0.6);
  } else if (overlay.isVisible) placeAtCard(back);
}

function placeAtCard(back: Drawing): void {
  const { viz, show, scale, anchor } = overlay.design;
  const { style, opacity } = viz;
  if (style === 'circle' && show.cover) {
    draw(back, art.getBoundingClientRect(), style, opacity);
    return;
  }
  const { left: x, top, bottom, width, height } = card.getBoundingClientRect();
  if (viz.place === 'below') {
    const tall = STRIP * (scale || 1);
    const y = anchor.startsWith('b') ? top - STRIP_GAP - tall : bottom + STRIP_GAP;
    draw(back, { x, y, width, height: tall }, style === 'circle' ? 'bars' : style, opacity);
  } else if (viz.place === 'behind') {
    const { side, above, higher } = BEHIND;
    const area = { x: x - side, y: top - above, width: width + 2 * side, height: height + higher };
    draw(back, area, style === 'circle' ? 'mirror' : style, opacity * 0.9);
  }
}

export function drawCanvases(seconds: number, frames: number): void {
  const back = prepare(backCanvas, window.innerWidth, window.innerHeight);
  const inCard = prepare(cardCanvas, cardSize.width, cardSize.height);
  if (!back || !inCard) return;
  placeVisualizer(back, inCard);
  if (drawSparks(back, seconds, frames)) drawn.add(backCanvas);
}
