/**
 * Draws a song's light show as strips, a minute to a line: the song's section, each spot and moving head in the colour
 * and brightness that it shows, how bright all are together, and where the moving heads look.
 */
import type { HeadState } from '../../src/page/facades/lights';
import { encodePng } from '../server/music/png';
import type { Moment } from './whole-show';

type Color = readonly [red: number, green: number, blue: number];

/** One picture every 25 ms is as wide as a pixel. */
const LINE = 1600;
const STRIP = 14;
const CURVE = 40;
const GAP = 10;

const SECTIONS: Readonly<Record<string, Color>> = {
  intro: [70, 90, 110],
  main: [60, 130, 90],
  break: [60, 70, 170],
  build: [190, 150, 40],
  drop: [220, 50, 50],
  outro: [70, 90, 110],
};
/** Without a map: calm, groove and peak. */
const LEVELS: readonly Color[] = [
  [60, 70, 170],
  [60, 130, 90],
  [220, 50, 50],
];
const GREY: Color = [150, 150, 150];

class Picture {
  private readonly pixels: Buffer;

  constructor(
    private readonly width: number,
    private readonly height: number,
  ) {
    this.pixels = Buffer.alloc((width * 3 + 1) * height, 24);
    for (let y = 0; y < height; y++) this.pixels[y * (width * 3 + 1)] = 0;
  }

  fill(x: number, y: number, height: number, color: Color): void {
    for (let row = y; row < y + height; row++) this.pixels.set(color, row * (this.width * 3 + 1) + 1 + 3 * x);
  }

  png(): Buffer {
    return encodePng(this.width, this.height, this.pixels);
  }
}

const shownBy = ({ dim, r, g, b }: HeadState): Color => {
  // As the eye sees it: half the light looks brighter than half.
  const seen = (value: number) => Math.round(255 * Math.min(1, value * dim) ** 0.6);
  return [seen(r), seen(g), seen(b)];
};

const brightnessOf = (heads: readonly HeadState[]) =>
  heads.reduce((sum, { dim, r, g, b }) => sum + (dim * (r + g + b)) / 3, 0) / heads.length;

export function drawChart(show: readonly Moment[]): Buffer {
  const count = show[0]?.heads.length ?? 0;
  const lineHeight = STRIP + count * STRIP + 2 * CURVE + GAP;
  const picture = new Picture(LINE, Math.ceil(show.length / LINE) * lineHeight);
  for (const [step, { music, heads }] of show.entries()) {
    const x = step % LINE;
    let y = Math.floor(step / LINE) * lineHeight;
    const section = music.map ? SECTIONS[music.sec] : LEVELS[music.level];
    picture.fill(x, y, music.beat && music.beatNo % 4 === 0 ? STRIP - 4 : STRIP - 1, section ?? GREY);
    y += STRIP;
    for (const head of heads) {
      picture.fill(x, y, STRIP - 1, shownBy(head));
      y += STRIP;
    }
    const light = Math.round(CURVE * Math.min(1, brightnessOf(heads)));
    picture.fill(x, y + CURVE - light, light, GREY);
    y += CURVE;
    for (const { pan, tilt, _mp } of heads) {
      if (_mp === undefined) continue;
      picture.fill(x, y + Math.round((CURVE - 1) * pan), 1, [90, 200, 255]);
      picture.fill(x, y + Math.round((CURVE - 1) * tilt), 1, [255, 170, 80]);
    }
  }
  return picture.png();
}
