/**
 * Lets the cover of the song that plays, or played last, shine through behind the home view. Blurring a wide area anew in
 * each frame of a change is expensive, so a small picture is blurred once, shown enlarged, and cross-fades with the former.
 */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { changeCover } from '../../player/playback/current-cover';
import { byId } from '../../ui/markup/elements';

const [WIDTH, HEIGHT] = [96, 44];
const FADE = 1200;

/** The picture's middle, out of focus up to the edges, which vanishes downwards. */
function blurred(picture: HTMLImageElement): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  assign(canvas, { width: WIDTH, height: HEIGHT });
  const context = canvas.getContext('2d');
  if (!context) return canvas;
  const { naturalWidth: width, naturalHeight: height } = picture;
  const part = (width * HEIGHT) / WIDTH;
  context.filter = 'blur(5px) saturate(1.5)';
  context.drawImage(picture, 0, (height - part) / 2, width, part, -10, -10, WIDTH + 20, HEIGHT + 20);
  context.filter = 'none';
  const fade = context.createLinearGradient(0, HEIGHT * 0.3, 0, HEIGHT);
  fade.addColorStop(0, '#000000');
  fade.addColorStop(1, 'transparent');
  context.fillStyle = fade;
  context.globalCompositeOperation = 'destination-in';
  context.fillRect(0, 0, WIDTH, HEIGHT);
  return canvas;
}

async function show(art: string | null, isWanted: () => boolean): Promise<void> {
  const picture = new Image();
  if (art) {
    picture.src = art;
    await picture.decode().catch(() => {});
  }
  if (!isWanted()) return;
  const glow = byId('homeGlow');
  for (const former of glow.children) {
    former.classList.add('leaving');
    setTimeout(() => former.remove(), FADE);
  }
  if (picture.naturalWidth > 0) glow.append(blurred(picture));
}

let wanted: TrackName = '';

/** `last` is the song that shines while none plays. */
export function showHomeGlow(last = wanted): void {
  const name = state.currentTrackName ?? last;
  if (name === wanted) return;
  wanted = name;
  const isWanted = () => name === wanted;
  void changeCover(name, isWanted, (art) => void show(art, isWanted));
}
