/** Fits a seasonal picture into the card, so that the logo in it and the texts over it keep clear of each other. */
import type { BaseSeason, Season } from '../shared/season';

export interface Size {
  width: number;
  height: number;
}

/** Where the logo sits in a picture: its centre and half its height, as shares of the picture's size. */
interface Focus {
  x: number;
  y: number;
  half: number;
}

export const FOCUS: Record<Season | BaseSeason, Focus> = {
  spring: { x: 0.493, y: 0.404, half: 0.074 },
  summer: { x: 0.5, y: 0.317, half: 0.095 },
  autumn: { x: 0.542, y: 0.465, half: 0.048 },
  winter: { x: 0.498, y: 0.42, half: 0.043 },
  halloween: { x: 0.507, y: 0.535, half: 0.09 },
  xmas: { x: 0.507, y: 0.649, half: 0.074 },
  ostern: { x: 0.47, y: 0.444, half: 0.056 },
  silvester: { x: 0.493, y: 0.351, half: 0.076 },
};

/** The camera's slow move makes the logo this much larger at most. */
const LARGEST_ZOOM = 1.17;

export interface PictureLayout {
  /** The logo in the card, in pixels. */
  logo: { x: number; y: number; half: number };
  /** The picture's vertical place in percent, where it is taller than the card. */
  down: number | null;
  titleTop: number;
}

export function layOutPicture(card: Size, picture: Size, focus: Focus): PictureLayout {
  const scale = Math.max(card.width / picture.width, card.height / picture.height);
  const width = picture.width * scale;
  const height = picture.height * scale;
  // The logo moves up to 36 % of the card's height, as far as the picture still covers the card.
  const top = Math.max(card.height - height, Math.min(0, 0.36 * card.height - focus.y * height));
  const x = focus.x * width + (card.width - width) / 2;
  const y = focus.y * height + top;
  const half = focus.half * height;

  const below = y + half * LARGEST_ZOOM * 1.12 + 20;
  const above = Math.max(16, y - half * 1.31 - 66);
  return {
    logo: { x, y, half },
    down: height > card.height + 1 ? (top / (card.height - height)) * 100 : null,
    titleTop: below <= card.height - 215 ? below : above,
  };
}
