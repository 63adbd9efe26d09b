/** What the seasonal pictures are painted with: light, air, land and plants on a canvas. */
import { clamp } from '../../src/shared/clamp';

/**
 * Channels run from 0 to 255 and may carry fractions until css cuts them off.
 */
export type Color = readonly [red: number, green: number, blue: number];
export interface Point {
  x: number;
  y: number;
}

/**
 * The bitwise "or" drops the fraction rather than rounding, so 127.9 becomes 127.
 */
export const css = ([red, green, blue]: Color, opacity = 1): string =>
  `rgb(${red | 0} ${green | 0} ${blue | 0} / ${opacity})`;

/**
 * A share of 0 gives the first colour and 1 the second. Shares outside that range are not held
 * back here, so callers have to limit them.
 */
export const mix = (from: Color, to: Color, share: number): Color => [
  from[0] + (to[0] - from[0]) * share,
  from[1] + (to[1] - from[1]) * share,
  from[2] + (to[2] - from[2]) * share,
];

/**
 * The methods paint straight onto one canvas, so a scene is built by calling them from the
 * farthest thing to the nearest. They also share one sequence of random numbers: adding, removing
 * or reordering calls that draw from it changes everything painted afterwards.
 */
export class Brush {
  readonly canvas: OffscreenCanvas;
  readonly ctx: OffscreenCanvasRenderingContext2D;
  /** One thousandth of the shorter side, so that a scene fits any size. */
  readonly u: number;
  /**
   * The state of the random sequence, moved on by each call of random.
   */
  private seed: number;

  constructor(
    readonly width: number,
    readonly height: number,
    seed: number,
  ) {
    this.canvas = new OffscreenCanvas(width, height);
    const ctx = this.canvas.getContext('2d');
    if (!ctx) throw new Error('No canvas');
    this.ctx = ctx;
    // On a canvas of 1920 by 1080 this is 1.08 pixels.
    this.u = Math.min(width, height) / 1000;
    this.seed = seed;
  }

  /** The same picture each time. */
  random = (from = 0, to = 1): number => {
    // The state advances by a fixed step and the "or" wraps it to 32 bits, so the same seed and
    // the same order of calls repeat the same numbers. The lines below only mix a copy of it.
    this.seed = (this.seed + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.seed ^ (this.seed >>> 15), 1 | this.seed);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The shift by zero makes the mixed value unsigned, and dividing by 2 to the power of 32 gives
    // 0 up to but not including 1, which is then stretched to the range asked for.
    return from + (((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296) * (to - from);
  };

  pick<T>(choices: readonly T[]): T {
    // As the random share stays below 1, the index stays inside the list. The list must not be
    // empty.
    return choices[Math.floor(this.random(0, choices.length))] as T;
  }

  /**
   * A fractional count is rounded up by the comparison: 2.5 paints three times. Zero or less
   * paints nothing.
   */
  times(count: number, paint: (index: number) => void): void {
    for (let index = 0; index < count; index++) paint(index);
  }

  /** Paints with other settings and leaves them as they were. */
  with(settings: Partial<OffscreenCanvasRenderingContext2D>, paint: () => void): void {
    // Saving covers the transform as well as the settings, so the callback may move and scale
    // freely, as glow does.
    this.ctx.save();
    Object.assign(this.ctx, settings);
    paint();
    this.ctx.restore();
  }

  sky(stops: readonly Color[], bottom = this.height): void {
    const gradient = this.ctx.createLinearGradient(0, 0, 0, bottom);
    stops.forEach((color, index) => {
      // Stops are spread evenly, so at least two colours are needed; a single one would divide
      // zero by zero.
      gradient.addColorStop(index / (stops.length - 1), css(color));
    });
    this.ctx.fillStyle = gradient;
    // Fills the whole canvas even when the gradient ends higher up; below that the last colour
    // simply goes on.
    this.ctx.fillRect(0, 0, this.width, this.height);
  }

  /** A soft light that adds to what it falls on. */
  glow({ x, y }: Point, radius: number, color: Color, opacity: number, squeeze = 1): void {
    this.with({ globalCompositeOperation: 'screen' }, () => {
      const { ctx } = this;
      // Moving the origin to the light first makes the squeeze act around its centre: 0.5 gives a
      // glow half as high as wide, still in place.
      ctx.translate(x, y);
      ctx.scale(1, squeeze);
      const gradient = ctx.createRadialGradient(0, 0, 0, 0, 0, radius);
      // A canvas gradient is linear between stops, so several of them trace the curved fall-off.
      // Halfway out 0.5 to the power of 2.4 leaves about 0.19 of the opacity, and the last stop is
      // 0, so the square that is filled shows no edge.
      for (const at of [0, 0.1, 0.2, 0.35, 0.5, 0.7, 1]) {
        gradient.addColorStop(at, css(color, opacity * (1 - at) ** 2.4));
      }
      ctx.fillStyle = gradient;
      ctx.fillRect(-radius, -radius, 2 * radius, 2 * radius);
    });
  }

  stars(count: number, bottom: number): void {
    this.times(count, () => {
      const size = this.u * this.random(0.5, 1.9) * this.random(0.5, 1);
      // The exponent draws the stars towards the top, and the opacity below fades them out as they
      // near the bottom, where the sky is brighter or land begins.
      const at = { x: this.random(0, this.width), y: bottom * this.random() ** 1.3 };
      this.dot(at, size, [225, 235, 255], this.random(0.25, 1) * (1 - at.y / bottom));
      // Sizes run from 0.25 to just under 1.9 units as a product of two random numbers, so the few
      // above 1.5 stay rare enough to carry a halo.
      if (size > this.u * 1.5) this.glow(at, size * 9, [170, 200, 255], 0.35);
    });
  }

  dot({ x, y }: Point, radius: number, color: Color, opacity = 1): void {
    this.ctx.fillStyle = css(color, opacity);
    this.ctx.beginPath();
    // An end angle of 7 is more than a full turn of about 6.28, so the circle closes.
    this.ctx.arc(x, y, radius, 0, 7);
    this.ctx.fill();
  }

  /** Smooth noise from 0 to 1 over several octaves. */
  noise(seed: number, octaves = 5): (x: number, y: number) => number {
    // Gives a grid corner its fixed value between 0 and 1. Neighbouring cells ask for the same
    // corners and get the same values, which makes the noise continuous. The coordinates have to
    // be whole numbers.
    const lattice = (x: number, y: number) => {
      let hash = Math.imul(x, 374761393) + Math.imul(y, 668265263) + Math.imul(seed, 2147483647);
      hash = Math.imul(hash ^ (hash >>> 13), 1274126177);
      return ((hash ^ (hash >>> 16)) >>> 0) / 4294967296;
    };
    const smooth = (x: number, y: number) => {
      const column = Math.floor(x);
      const row = Math.floor(y);
      // This easing is flat at both ends, so no creases show along the grid lines. A quarter of
      // the way across counts as 0.0625 × 2.5, about 0.16, and halfway stays 0.5.
      const across = (x - column) ** 2 * (3 - 2 * (x - column));
      const down = (y - row) ** 2 * (3 - 2 * (y - row));
      const upper = lattice(column, row) * (1 - across) + lattice(column + 1, row) * across;
      const lower = lattice(column, row + 1) * (1 - across) + lattice(column + 1, row + 1) * across;
      return upper * (1 - down) + lower * down;
    };
    return (x, y) => {
      let sum = 0;
      let weight = 0.5;
      for (let octave = 0; octave < octaves; octave++) {
        // Each octave is twice as fine and half as strong as the one before. The offsets keep the
        // octaves from lining up at the origin.
        sum += weight * smooth(x * 2 ** octave + octave * 17.3, y * 2 ** octave + octave * 9.1);
        weight /= 2;
      }
      // The weights add up to a little less than 1, with five octaves 0.96875, and dividing by
      // that sum restores the full range from 0 to 1.
      return sum / (1 - 2 ** -octaves);
    };
  }

  /**
   * Clouds between two heights, lit from where the light is: what is thicker towards the light lies in shade.
   * `stretch` says how much wider than high they are.
   */
  clouds(options: {
    /**
     * Both heights are in pixels, and bottom must be the larger, since their distance sets the
     * rows of the layer.
     */
    top: number;
    bottom: number;
    lit: Color;
    shade: Color;
    light: Point;
    /**
     * The share of the density range that shows: at 0.5 there is cloud where the noise exceeds
     * 0.5, and a larger value lowers that limit.
     */
    cover?: number;
    stretch?: number;
    opacity?: number;
    /**
     * The scale of the billows in thousandths of the shorter side, not in pixels.
     */
    size?: number;
  }): void {
    const { top, bottom, lit, shade, light, cover = 0.5, stretch = 2.6, opacity = 1, size = 320 } = options;
    // Clouds are computed at half the resolution, a quarter of the pixels, and enlarged at the
    // end. They are soft enough for that, and each pixel costs several noise lookups.
    const scale = 2;
    const columns = Math.ceil(this.width / scale);
    const rows = Math.ceil((bottom - top) / scale);
    const layer = new OffscreenCanvas(columns, rows);
    const context = layer.getContext('2d');
    if (!context) return;
    const image = context.createImageData(columns, rows);
    // The noise seed comes from the shared sequence, so each call gets clouds of its own and the
    // picture still repeats.
    const noise = this.noise(Math.floor(this.random(0, 1e6)), 6);
    const unit = size * this.u;
    const density = (x: number, y: number) => {
      // A second, broader noise, centred on zero, shifts where the first is read. This bends the
      // outlines into curls instead of even blobs.
      const warp = noise(x / unit / stretch / 2 + 40, y / unit / 2) - 0.5;
      return noise(x / unit / stretch + warp * 1.4, y / unit + warp * 0.9);
    };
    for (let row = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++) {
        const x = column * scale;
        const y = top + row * scale;
        // Zero at the top row, full in the middle and falling again, so the clouds thin out
        // instead of being cut off at the edges of the band.
        const edge = Math.sin((Math.PI * row) / rows) ** 0.7;
        const here = density(x, y);
        // With a cover of 0.5 and a density of 0.6, 0.1 × 4.2 gives a thickness of 0.42 before the
        // fading towards the edges.
        const thickness = clamp((here - 1 + cover) * 4.2) * edge;
        // Untouched pixels of a new image are transparent, so skipping is enough and spares the
        // further lookups for the light.
        if (thickness <= 0) continue;
        // The fallback to 1 avoids dividing zero by zero for a pixel exactly where the light is.
        const away = Math.hypot(light.x - x, light.y - y) || 1;
        const step = unit * 0.09;
        // Reads the density a short step nearer to the light. If it is thinner there, this spot
        // faces the light and turns brighter: a difference of 0.04 adds 0.28 to the base of 0.52.
        const towards = density(x + ((light.x - x) / away) * step, y + ((light.y - y) / away) * step);
        const bright = clamp(0.52 + (here - towards) * 7);
        const color = mix(shade, lit, bright);
        const at = 4 * (row * columns + column);
        image.data[at] = color[0];
        image.data[at + 1] = color[1];
        image.data[at + 2] = color[2];
        image.data[at + 3] = 255 * thickness * opacity;
      }
    }
    // Writing pixels replaces what is there, transparency included, so it happens on a layer of
    // its own. Drawing that layer afterwards blends it with the sky.
    context.putImageData(image, 0, 0);
    this.with({ imageSmoothingQuality: 'high' }, () =>
      this.ctx.drawImage(layer, 0, top, columns * scale, rows * scale),
    );
  }

  /** The height of a ridge at every column, and the land beneath it, which fades into the air at its foot. */
  ridge(options: {
    /**
     * The middle height of the ridge in pixels; the line swings around it by up to rise either
     * way, before shape is applied.
     */
    y: number;
    rise: number;
    /**
     * The width of a swing in thousandths of the shorter side; larger values give longer, calmer
     * hills.
     */
    wave: number;
    color: Color;
    foot?: Color;
    depth?: number;
    octaves?: number;
    /**
     * Receives the position across as a share of the width and answers by how many thousandths to
     * lift the ridge there, for a peak or a valley in a chosen place.
     */
    shape?: (across: number) => number;
  }): (x: number) => number {
    const {
      y,
      rise,
      wave,
      color,
      foot = color,
      depth = 300 * this.u,
      octaves = 6,
      shape = () => 0,
    } = options;
    const noise = this.noise(Math.floor(this.random(0, 1e6)), octaves);
    // Noise of 0.5 leaves the ridge at y, 1 lifts it by the full rise and 0 lowers it by as much.
    // The second coordinate is fixed, so this walks along one line of the noise.
    const top = (x: number) =>
      y - rise * (noise(x / (wave * this.u) + 7, 3.7) - 0.5) * 2 - shape(x / this.width) * this.u;
    const gradient = this.ctx.createLinearGradient(0, y - rise, 0, y + depth);
    gradient.addColorStop(0, css(color));
    gradient.addColorStop(1, css(foot));
    this.ctx.fillStyle = gradient;
    this.ctx.beginPath();
    this.ctx.moveTo(-2, this.height + 2);
    // Runs slightly past both sides so that no soft edge of the shape shows at the border.
    for (let x = -2; x <= this.width + 2; x += 1.5) this.ctx.lineTo(x, top(x));
    this.ctx.lineTo(this.width + 2, this.height + 2);
    this.ctx.fill();
    // The function holds its own noise and gives the same height whenever it is asked, so forest
    // and grass can be set exactly on this ridge later.
    return top;
  }

  mist(y: number, thickness: number, color: Color, opacity: number): void {
    const gradient = this.ctx.createLinearGradient(0, y - thickness, 0, y + thickness);
    // The ends keep the colour and only lose opacity, so the band fades without a tint of another
    // hue.
    gradient.addColorStop(0, css(color, 0));
    gradient.addColorStop(0.5, css(color, opacity));
    gradient.addColorStop(1, css(color, 0));
    this.ctx.fillStyle = gradient;
    this.ctx.fillRect(0, y - thickness, this.width, 2 * thickness);
  }

  /** A fir, with snow on it where `snow` is given; only one that stands near shows its branches. */
  fir(foot: Point, height: number, color: Color, snow?: Color): void {
    const { ctx } = this;
    const near = height > 170 * this.u;
    // Smaller trees get fewer rows, about one for every seven units of height but at least six.
    const rows = near ? 34 : Math.max(6, Math.round(height / (7 * this.u)));
    // Half the width at a share of the way down: 0.01 of the height at the tip and 0.2 at the
    // lowest row.
    const half = (share: number) => height * (0.01 + 0.19 * share ** 0.9);
    const rowTop = (share: number) => foot.y - height + share * height * 0.94;

    ctx.fillStyle = css(mix(color, [0, 0, 0], 0.3));
    ctx.beginPath();
    ctx.moveTo(foot.x, foot.y - height);
    for (const side of [1, -1]) {
      for (let step = 0; step <= rows; step++) {
        // The right side is traced from the tip down and the left one from the foot back up, so
        // the outline closes into one shape.
        const share = (side === 1 ? step : rows - step) / rows;
        // Alternating short and long reaches make the jagged edge; the random factor keeps both
        // sides from matching.
        const reach = half(share) * (step % 2 ? 0.72 : 0.95) * this.random(0.85, 1.05);
        ctx.lineTo(foot.x + side * reach, rowTop(share) + reach * 0.3);
      }
    }
    ctx.fill();
    // The trunk starts above the lowest row, at 0.06 of the height over the foot, and ends a
    // little below the foot, so no gap shows at either end.
    ctx.fillRect(foot.x - height * 0.012, foot.y - height * 0.08, height * 0.024, height * 0.1);
    if (!near && !snow) return;

    ctx.lineCap = 'round';
    // Goes from the bottom to the top so that upper branches lie over the lower ones.
    for (let row = rows; row >= 1; row--) {
      const share = row / rows;
      // On a near tree the lowest row gets 25 branches and the middle one 15; a distant one gets
      // just three dabs of snow a row.
      const branches = near ? Math.round(5 + 20 * share) : 3;
      for (let branch = 0; branch < branches; branch++) {
        const across = this.random(-1, 1);
        const reach = half(share) * (0.72 + 0.34 * this.random());
        const tip = {
          x: foot.x + across * reach,
          y: rowTop(share) + height * (0.012 + 0.03 * Math.abs(across)) + this.random(-0.01, 0.012) * height,
        };
        const start = {
          x: foot.x + across * reach * 0.42,
          y: tip.y - height * 0.022 * (0.5 + Math.abs(across)),
        };
        // Thickness is a share of the tree's height. The lift raises the stroke, which puts snow
        // on top of its branch rather than over it.
        const stroke = (ink: Color, thickness: number, lift: number) => {
          ctx.strokeStyle = css(ink, 0.95);
          ctx.lineWidth = thickness * height;
          ctx.beginPath();
          ctx.moveTo(start.x, start.y - lift);
          ctx.quadraticCurveTo((start.x + tip.x) / 2, start.y - lift, tip.x, tip.y - lift);
          ctx.stroke();
        };
        if (near) stroke(mix(color, [110, 170, 160], this.random(0, 0.2)), 0.014, 0);
        // Without snow the random test is not reached, so giving a colour for it also changes the
        // numbers that all later painting receives.
        if (snow && (near ? this.random() < 0.62 : this.random() < 0.8)) {
          stroke(mix(snow, color, this.random(0, 0.45)), near ? 0.0085 : 0.02, height * 0.008);
        }
      }
    }
  }

  forest(
    top: (x: number) => number,
    options: {
      count: number;
      height: number;
      color: Color;
      snow?: Color;
      keep?: (x: number) => number;
    },
  ): void {
    const { count, height, color, snow, keep = () => 1 } = options;
    this.times(count, () => {
      const x = this.random(-20, this.width + 20);
      // The keep function scales the height by position, and trees that end up at 0.12 of the
      // height or less are left out. Returning 0 for a stretch therefore makes a clearing.
      const tall = height * this.random(0.55, 1.15) * keep(x / this.width);
      // The foot is set a little below the ridge line, so trunks are rooted in the land instead of
      // standing on its edge.
      if (tall > height * 0.12) this.fir({ x, y: top(x) + height * 0.08 }, tall, color, snow);
    });
  }

  /** A branching tree; answers where its twigs end, for leaves and blossoms. */
  tree(from: Point, angle: number, length: number, thickness: number, color: Color, bend = 0.5): Point[] {
    const twigs: Point[] = [];
    const { ctx } = this;
    ctx.lineCap = 'round';
    // Draws one branch in five short pieces and then calls itself for the forks at its end.
    const grow = (start: Point, direction: number, reach: number, width: number) => {
      let at = start;
      let heading = direction;
      ctx.strokeStyle = css(color);
      const steps = 5;
      for (let step = 0; step < steps; step++) {
        // The change adds up from piece to piece, which makes a curve rather than a jitter. Angles
        // are in radians and y grows downwards, so a tree that grows up starts at about -π/2.
        heading += this.random(-0.16, 0.16) * (0.6 + bend);
        const next = {
          x: at.x + (Math.cos(heading) * reach) / steps,
          y: at.y + (Math.sin(heading) * reach) / steps,
        };
        // The branch tapers to roughly three quarters of its width by the last piece, but never
        // below a line that can still be seen.
        ctx.lineWidth = Math.max(0.7 * this.u, width * (1 - (0.32 * step) / steps));
        ctx.beginPath();
        ctx.moveTo(at.x, at.y);
        ctx.lineTo(next.x, next.y);
        ctx.stroke();
        at = next;
        // Collects every piece of a thin branch, not just its end, so leaves also grow along it.
        if (width < 9 * this.u) twigs.push(at);
      }
      // This ends the recursion: each fork has less than 0.7 of the width before, so any starting
      // width drops below the limit. The last thin branch is still drawn.
      if (width < 1.6 * this.u) return;
      const forks = this.random() < 0.55 ? 3 : 2;
      for (let fork = 0; fork < forks; fork++) {
        // Centres the forks on the heading: two go half a step to each side, and of three the
        // middle one goes straight on.
        const spread = (fork - (forks - 1) / 2) * this.random(0.7, 1.25) * (1 + bend * 0.3);
        grow(at, heading + spread, reach * this.random(0.66, 0.86), width * this.random(0.56, 0.7));
      }
    };
    grow(from, angle, length, thickness);
    return twigs;
  }

  /** Leaves or blossoms around twigs, the lit ones last and on the side of the light. */
  foliage(
    twigs: readonly Point[],
    options: {
      perTwig: number;
      spread: number;
      size: number;
      shade: Color;
      lit: Color;
      light: Point;
    },
  ): void {
    const { perTwig, spread, size, shade, lit, light } = options;
    const leaves = twigs.flatMap((twig) =>
      Array.from({ length: perTwig }, () => {
        const angle = this.random(0, 7);
        // The square root spreads the leaves evenly over the disc; without it they would crowd
        // around the twig.
        const away = spread * Math.sqrt(this.random());
        const towards = Math.atan2(light.y - twig.y, light.x - twig.x);
        // Ranges from 1 at the rim facing the light to -1 on the far side, which gives a
        // brightness of 0.92 or -0.08 before the random part. The spread must not be zero.
        const facing = (Math.cos(angle - towards) * away) / spread;
        return {
          x: twig.x + Math.cos(angle) * away,
          y: twig.y + Math.sin(angle) * away * 0.8,
          bright: clamp(0.42 + facing * 0.5 + this.random(-0.25, 0.25)),
        };
      }),
    );
    // Dark leaves are painted first, so the lit ones end up on top.
    leaves.sort((a, b) => a.bright - b.bright);
    for (const { x, y, bright } of leaves) {
      this.ctx.fillStyle = css(mix(shade, lit, bright), 0.94);
      this.ctx.beginPath();
      this.ctx.ellipse(
        x,
        y,
        size * this.random(0.6, 1.2),
        size * this.random(0.4, 0.8),
        this.random(0, 3),
        0,
        7,
      );
      this.ctx.fill();
    }
  }

  /** Blades that lean in the wind, the nearer the longer. */
  grass(
    top: (x: number) => number,
    options: { count: number; length: number; colors: readonly Color[] },
  ): void {
    const { count, length, colors } = options;
    const blades = Array.from({ length: count }, () => {
      const x = this.random(0, this.width);
      // The exponent sets somewhat more blades near the ridge, where they are short. Sorting by
      // height paints the nearer ones over those behind.
      return { x, y: top(x) + (this.height - top(x)) * this.random() ** 1.2 };
    }).sort((a, b) => a.y - b.y);
    for (const { x, y } of blades) {
      // Runs from 0 at the ridge to 1 at the lower edge. The minimum of 1 avoids dividing by zero
      // where the land ends at the edge of the canvas.
      const near = (y - top(x)) / Math.max(1, this.height - top(x));
      // Blades are around 0.3 of the length at the ridge and 1.3 in front, before the random
      // factor.
      const tall = length * (0.3 + near) * this.random(0.5, 1.1);
      const lean = tall * this.random(-0.25, 0.5);
      this.ctx.strokeStyle = css(this.pick(colors), 0.85);
      this.ctx.lineWidth = this.u * (0.8 + 2.2 * near);
      this.ctx.beginPath();
      this.ctx.moveTo(x, y);
      this.ctx.quadraticCurveTo(x + lean * 0.2, y - tall * 0.6, x + lean, y - tall);
      this.ctx.stroke();
    }
  }

  /** Still water that mirrors what stands above its shore. */
  water(shore: number, options: { tint: Color; depth?: number; ripples?: number; opacity?: number }): void {
    const { tint, depth = this.height - shore, ripples = 1, opacity = 0.45 } = options;
    const { ctx, width } = this;
    // The mirror image is read from a copy of what has been painted so far, so anything that
    // should be reflected must come before the water.
    const above = new OffscreenCanvas(width, Math.ceil(shore));
    above.getContext('2d')?.drawImage(this.canvas, 0, 0);
    const noise = this.noise(Math.floor(this.random(0, 1e6)), 3);
    for (let row = 0; row < depth; row += 1) {
      const near = row / depth;
      // Nearer rows have longer and stronger waves; the divisor stretches them and the last
      // factors raise their swing.
      const wave = (noise(row / (2.2 + 9 * near), 0.5) - 0.5) * (10 + 130 * near) * this.u * ripples;
      // Reads upwards from the shore as the row goes down, slightly faster than one to one. The
      // limit of 0 repeats the top row where the picture is not high enough.
      const source = Math.max(0, shore - 1 - row * 1.05 + wave);
      // A strip of one pixel is drawn 1.6 high so that neighbouring rows overlap and leave no
      // seams.
      ctx.drawImage(above, 0, source, width, 1, wave * 0.2, shore + row, width, 1.6);
      // The sideways shift of a fifth of the wave uncovers a strip at one side, which is filled by
      // stretching the two outermost pixels. A wave of 10 shifts by 2 and fills 3 on the left.
      if (wave > 0) ctx.drawImage(above, 0, source, 2, 1, 0, shore + row, wave * 0.2 + 1, 1.6);
      else ctx.drawImage(above, width - 2, source, 2, 1, width + wave * 0.2 - 1, shore + row, 2 - wave, 1.6);
    }
    const gradient = ctx.createLinearGradient(0, shore, 0, shore + depth);
    // The tint is weak at the shore and strong in front: the default opacity of 0.45 gives about
    // 0.16 and 0.77.
    gradient.addColorStop(0, css(tint, opacity * 0.35));
    gradient.addColorStop(1, css(tint, Math.min(1, opacity * 1.7)));
    ctx.fillStyle = gradient;
    ctx.fillRect(0, shore, width, depth);
  }

  /** Short flashes of light on the water beneath a light. */
  glitter(shore: number, { x }: Point, reach: number, color: Color, count: number): void {
    this.with({ globalCompositeOperation: 'screen' }, () =>
      this.times(count, () => {
        // The exponent gathers the flashes towards the shore, where they are also smaller and
        // brighter.
        const near = this.random() ** 1.4;
        const spread = reach * (0.35 + near);
        // The sum of three random numbers, centred and scaled to lie between -1 and 1, falls near
        // 0 far more often than near the ends. The flashes thus crowd beneath the light and fade
        // to the sides.
        const away = (this.random() + this.random() + this.random() - 1.5) / 1.5;
        this.ctx.fillStyle = css(color, this.random(0.15, 0.75) * (1 - Math.abs(away)) * (1 - near * 0.6));
        this.ctx.beginPath();
        this.ctx.ellipse(
          x + away * spread,
          shore + near * (this.height - shore),
          this.u * this.random(3, 16) * (0.4 + near),
          this.u * this.random(0.5, 1.5) * (0.6 + near),
          0,
          0,
          7,
        );
        this.ctx.fill();
      }),
    );
  }

  /** Blurred and grown onto itself, so that all that is bright shines. */
  bloom(radius: number, opacity: number): void {
    // A copy of the finished picture is blurred and laid over it. The filter first darkens and
    // then raises the contrast: full white stays at 0.95, a middle 0.5 drops to 0.35 and a dark
    // 0.2 to nothing, so the shadows stay dark.
    const copy = new OffscreenCanvas(this.width, this.height);
    copy.getContext('2d')?.drawImage(this.canvas, 0, 0);
    this.with(
      {
        globalCompositeOperation: 'screen',
        globalAlpha: opacity,
        filter: `blur(${radius * this.u}px) brightness(0.8) contrast(1.5)`,
      },
      () => this.ctx.drawImage(copy, 0, 0),
    );
  }

  /** A darker rim and a fine grain, as a lens and film give. */
  finish(): void {
    // Belongs at the end of a scene: whatever is painted afterwards lies over the rim and has no
    // grain.
    const { ctx, width, height } = this;
    const rim = ctx.createRadialGradient(
      width / 2,
      height * 0.45,
      height * 0.3,
      width / 2,
      height * 0.5,
      height * 0.8,
    );
    rim.addColorStop(0, 'rgb(0 0 0 / 0)');
    rim.addColorStop(1, 'rgb(0 0 10 / 0.5)');
    ctx.fillStyle = rim;
    ctx.fillRect(0, 0, width, height);
    const image = ctx.getImageData(0, 0, width, height);
    for (let at = 0; at < image.data.length; at += 4) {
      // One value serves all three channels of a pixel, so the grain changes its brightness and
      // not its hue. The fourth byte, the opacity, is left alone, and the image data itself holds
      // sums within 0 to 255.
      const grain = this.random(-5, 5);
      for (let channel = at; channel < at + 3; channel++)
        image.data[channel] = (image.data[channel] ?? 0) + grain;
    }
    ctx.putImageData(image, 0, 0);
  }
}
