/** A broken picture for a moment: its colours drift apart, and strips of it slip aside. */

type Picture = HTMLImageElement | HTMLVideoElement;

const sizeOf = (picture: Picture) =>
  picture instanceof HTMLVideoElement
    ? { width: picture.videoWidth, height: picture.videoHeight }
    : { width: picture.naturalWidth, height: picture.naturalHeight };

/** `error` is how far it is broken, from 1 to 100; `whole` shows all of the picture instead of filling the canvas. */
export function drawGlitch(
  canvas: HTMLCanvasElement,
  picture: Picture,
  { error, whole }: { error: number; whole: boolean },
): void {
  const context = canvas.getContext('2d');
  const size = sizeOf(picture);
  if (!context || !size.width || !size.height) return;
  const { width, height } = canvas;
  const choose = whole ? Math.min : Math.max;
  const scale = choose(width / size.width, height / size.height);
  const drawn = { width: size.width * scale, height: size.height * scale };
  const draw = (aside: number) =>
    context.drawImage(
      picture,
      (width - drawn.width) / 2 + aside,
      (height - drawn.height) / 2,
      drawn.width,
      drawn.height,
    );
  const tint = (color: string, opacity: number) => {
    context.globalCompositeOperation = 'multiply';
    context.globalAlpha = opacity;
    context.fillStyle = color;
    context.fillRect(0, 0, width, height);
  };

  const offset = 2 + 0.6 * error;
  context.clearRect(0, 0, width, height);
  draw(offset);
  tint('#ff2050', 1);
  context.globalCompositeOperation = 'screen';
  context.globalAlpha = 0.85;
  draw(-offset);
  tint('#20f0ff', 0.5);
  context.globalAlpha = 1;
  context.globalCompositeOperation = 'source-over';

  // The settings may come from another device, and each strip costs time.
  const strips = 3 + Math.floor(Math.min(100, error) / 12);
  for (let strip = 0; strip < strips; strip++) {
    const top = Math.random() * height;
    const thickness = 4 + Math.random() * 0.08 * height;
    const aside = (Math.random() - 0.5) * offset * 6;
    context.drawImage(canvas, 0, top, width, thickness, aside, top, width, thickness);
  }
}
