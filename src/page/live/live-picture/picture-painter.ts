/** Paints the picture that viewers see: in the picture worker, or on the page where there is none. */
import { type Box, cameraBox, clipText, fitTo, type LayoutChoice, USUAL_LAYOUT, unitOf } from './live-layout';

/** What the picture tells, besides screen and camera. */
export interface PictureLook {
  cfg: LayoutChoice;
  accent: string;
  dj: string;
  /** Of the set; may be empty. */
  title: string;
  /** Stands in place of an empty title. */
  idleTitle: string;
  /** The song that is playing. */
  info: { title: string; artist: string } | null;
}

/** A frame of the screen or the camera. */
export interface Shot {
  image: CanvasImageSource;
  width: number;
  height: number;
}

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

const WHITE = '#ffffff';

export class PicturePainter {
  private g!: Pen;
  private look: PictureLook = {
    cfg: USUAL_LAYOUT,
    accent: '#3ee0ff',
    dj: 'Kavoron',
    title: '',
    idleTitle: 'Live-Set',
    info: null,
  };

  private family = '"Segoe UI", Arial, sans-serif';
  private art: ImageBitmap | null = null;
  /** The cover, blurred to fill the picture; made once for each cover and size. */
  private backdrop: OffscreenCanvas | undefined;

  /**
   * Prefers a font, once it has loaded: a canvas keeps what it has found for a name, so one that is named too early would
   * never show.
   */
  useFont(name: string): void {
    this.family = `${name}, ${this.family}`;
  }

  setLook(look: PictureLook): void {
    this.look = look;
  }

  /** Takes over the playing song's cover. */
  setCover(cover: ImageBitmap | null): void {
    this.art?.close();
    this.art = cover;
    this.backdrop = undefined;
  }

  /** Fills the canvas of the pen. */
  paint(g: Pen, screen: Shot | null, cam: Shot | null): void {
    this.g = g;
    const { width, height } = g.canvas;
    // A picture that failed half-way may have left a clip behind.
    g.reset();
    g.imageSmoothingQuality = 'high';
    g.fillStyle = '#05060a';
    g.fillRect(0, 0, width, height);
    if (screen || cam) this.paintSources(screen, cam);
    else this.paintIdle();
  }

  private paintSources(screen: Shot | null, cam: Shot | null): void {
    const { width, height } = this.g.canvas;
    const whole = { x: 0, y: 0, width, height };
    const { camMirror, liveBadge, npBar } = this.look.cfg;
    if (screen) this.paintShot(screen, fitTo(screen, whole, 'contain'), false);
    if (cam && screen) this.paintCameraBox(cam);
    else if (cam) this.paintShot(cam, fitTo(cam, whole, 'cover'), camMirror);
    if (liveBadge) this.paintBadge();
    if (npBar && this.look.info) this.paintSong(this.look.info);
  }

  private paintShot({ image }: Shot, place: Omit<Box, 'radius'>, isMirrored: boolean): void {
    const { g } = this;
    const { x, y, width, height } = place;
    g.save();
    if (isMirrored) {
      g.translate(2 * x + width, 0);
      g.scale(-1, 1);
    }
    g.drawImage(image, x, y, width, height);
    g.restore();
  }

  private paintCameraBox(cam: Shot): void {
    const { g, look } = this;
    const u = unitOf(g.canvas);
    const box = cameraBox(g.canvas, look.cfg, look.info !== null);
    // A soft shadow lifts the box off bright screens. Strokes take a fraction of the time that a blur does.
    g.strokeStyle = 'rgba(0,0,0,.09)';
    this.outline(box, 2 * u);
    for (const width of [4, 8, 12, 16]) {
      g.lineWidth = width * u;
      g.stroke();
    }
    this.outline(box);
    g.fillStyle = '#000000';
    g.fill();
    this.within(box, () => this.paintShot(cam, fitTo(cam, box, 'cover'), look.cfg.camMirror));
    this.outline(box);
    g.strokeStyle = look.accent;
    g.lineWidth = 3 * u;
    g.stroke();
  }

  private paintBadge(): void {
    const { g } = this;
    const u = unitOf(g.canvas);
    this.setFont(800, 18);
    this.outline({
      x: 22 * u,
      y: 22 * u,
      width: g.measureText('LIVE').width + 44 * u,
      height: 36 * u,
      radius: 9 * u,
    });
    g.fillStyle = '#ff3b5c';
    g.fill();
    g.fillStyle = WHITE;
    g.beginPath();
    g.arc(38 * u, 40 * u, 5 * u, 0, 2 * Math.PI);
    g.fill();
    g.fillText('LIVE', 50 * u, 47 * u);
  }

  private paintSong({ title, artist }: { title: string; artist: string }): void {
    const { g } = this;
    const u = unitOf(g.canvas);
    const height = 64 * u;
    const [x, y] = [22 * u, g.canvas.height - height - 22 * u];
    const widths = [
      [700, 19, title],
      [500, 15, artist],
    ] as const;
    const widest = widths.map(([weight, size, text]) => {
      this.setFont(weight, size);
      return g.measureText(text).width;
    });
    const textWidth = Math.min(g.canvas.width * 0.5, Math.max(...widest));
    this.outline({ x, y, width: height + 44 * u + textWidth, height, radius: 14 * u });
    g.fillStyle = 'rgba(8,10,18,.9)';
    g.fill();
    const side = height - 16 * u;
    this.paintCover({ x: x + 8 * u, y: y + 8 * u, width: side, height: side, radius: 9 * u });
    const textX = x + height + 8 * u;
    this.write(title, { x: textX, y: y + 28 * u, limit: textWidth, weight: 700, size: 19 });
    this.write(artist, {
      x: textX,
      y: y + 50 * u,
      limit: textWidth,
      weight: 500,
      size: 15,
      color: 'rgba(255,255,255,.7)',
    });
  }

  /** Without screen and camera, viewers see the song as a record sleeve. */
  private paintIdle(): void {
    const { g, look } = this;
    const { width, height } = g.canvas;
    const u = unitOf(g.canvas);
    this.paintBackdrop();
    const side = height * 0.5;
    const sleeve = { x: width * 0.12, y: (height - side) / 2, width: side, height: side, radius: 22 * u };
    g.save();
    g.shadowColor = 'rgba(0,0,0,.6)';
    g.shadowBlur = 40 * u;
    this.outline(sleeve);
    // Under a cover, the accent would shine out at the edges.
    g.fillStyle = this.art ? '#000000' : look.accent;
    g.fill();
    g.restore();
    if (this.art) this.paintCover(sleeve);
    else this.paintNote(sleeve);
    const x = sleeve.x + side + 60 * u;
    const limit = width - x - 60 * u;
    const middle = height / 2;
    const color = 'rgba(255,255,255,.75)';
    const title = look.info?.title || look.title || look.idleTitle;
    this.write(`ON AIR · ${look.dj}`.toUpperCase(), {
      x,
      y: middle - 60 * u,
      limit,
      weight: 700,
      size: 17,
      color,
    });
    this.write(title, { x, y: middle + 4 * u, limit, weight: 800, size: 50 });
    this.write(look.info?.artist ?? '', { x, y: middle + 46 * u, limit, weight: 500, size: 26, color });
  }

  private paintNote({ x, y, width, height }: Box): void {
    const { g } = this;
    g.fillStyle = '#04050a';
    g.font = `${0.4 * height}px ${this.family}`;
    g.textAlign = 'center';
    g.fillText('♪', x + width / 2, y + 0.64 * height);
    g.textAlign = 'left';
  }

  private paintBackdrop(): void {
    const { g } = this;
    const { width, height } = g.canvas;
    if (this.art) {
      // Another size may have other proportions.
      if (this.backdrop?.width !== quarter(width)) this.backdrop = blurred(this.art, width, height);
      g.drawImage(this.backdrop, 0, 0, width, height);
      return;
    }
    const glow = g.createRadialGradient(0.2 * width, 0, 0, 0.2 * width, 0, width);
    glow.addColorStop(0, 'rgba(120,80,255,.35)');
    glow.addColorStop(1, 'rgba(120,80,255,0)');
    g.fillStyle = glow;
    g.fillRect(0, 0, width, height);
  }

  private paintCover(box: Box): void {
    const { g, art } = this;
    if (art) {
      this.within(box, () => this.paintShot({ image: art, ...sizeOf(art) }, fitTo(art, box, 'cover'), false));
      return;
    }
    this.outline(box);
    g.fillStyle = this.look.accent;
    g.fill();
  }

  /** The text's left end and baseline; sizes are for a height of 720. */
  private write(
    text: string,
    options: { x: number; y: number; limit: number; weight: number; size: number; color?: string },
  ): void {
    const { x, y, limit, weight, size, color = WHITE } = options;
    const { g } = this;
    this.setFont(weight, size);
    g.fillStyle = color;
    g.fillText(
      clipText(text, limit, (part) => g.measureText(part).width),
      x,
      y,
    );
  }

  private setFont(weight: number, size: number): void {
    this.g.font = `${weight} ${size * unitOf(this.g.canvas)}px ${this.family}`;
  }

  private outline({ x, y, width, height, radius }: Box, grown = 0): void {
    this.g.beginPath();
    this.g.roundRect(x - grown, y - grown, width + 2 * grown, height + 2 * grown, radius + grown);
  }

  private within(box: Box, paint: () => void): void {
    this.g.save();
    this.outline(box);
    this.g.clip();
    paint();
    this.g.restore();
  }
}

const sizeOf = ({ width, height }: ImageBitmap) => ({ width, height });

/** Enough for what is blurred. */
const quarter = (length: number) => Math.round(length / 4);

function blurred(cover: ImageBitmap, pictureWidth: number, pictureHeight: number): OffscreenCanvas {
  const [width, height] = [quarter(pictureWidth), quarter(pictureHeight)];
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d', { alpha: false });
  if (!pen) return canvas;
  pen.filter = 'blur(12px) brightness(.5) saturate(1.3)';
  pen.drawImage(cover, -0.1 * width, -0.5 * height, 1.2 * width, 1.2 * width);
  return canvas;
}
