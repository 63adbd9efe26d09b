/** One scene for each season and occasion; all leave the sign's place and the title's room free. */
import { clamp } from '../../src/shared/clamp';
import type { BaseSeason, Season } from '../../src/shared/season';
import { type Brush, type Color, css, mix, type Point } from './brush';

type Scene = (brush: Brush, sign: Point, half: number) => void;

const NIGHT: Color = [6, 9, 24];

function spring(brush: Brush, sign: Point): void {
  const { height, u } = brush;
  const shore = height * 0.57;
  const sun = { x: sign.x + 60 * u, y: shore - 60 * u };
  brush.sky(
    [
      [78, 92, 168],
      [146, 130, 196],
      [236, 168, 190],
      [255, 214, 186],
      [255, 232, 200],
    ],
    shore,
  );
  brush.glow(sun, 700 * u, [255, 190, 150], 0.8);
  brush.clouds({
    top: 0,
    bottom: shore * 0.86,
    lit: [255, 226, 214],
    shade: [150, 128, 190],
    light: sun,
    cover: 0.52,
  });
  const far: Color = [176, 146, 196];
  brush.ridge({
    y: shore - 150 * u,
    rise: 120 * u,
    wave: 420,
    color: [158, 136, 196],
    foot: [250, 206, 200],
    depth: 200 * u,
  });
  brush.mist(shore - 60 * u, 90 * u, [255, 216, 200], 0.6);
  const hills = brush.ridge({
    y: shore - 60 * u,
    rise: 60 * u,
    wave: 330,
    color: [112, 112, 160],
    foot: far,
    depth: 120 * u,
  });
  brush.forest(hills, { count: 130, height: 62 * u, color: [92, 98, 142] });
  brush.mist(shore - 8 * u, 60 * u, [255, 214, 204], 0.75);
  brush.water(shore, { tint: [88, 80, 140], opacity: 0.3 });
  brush.glitter(shore, sun, 260 * u, [255, 224, 190], 260);

  const bank = brush.ridge({
    y: height * 0.86,
    rise: 60 * u,
    wave: 480,
    color: [48, 72, 78],
    foot: [16, 26, 40],
    shape: (x) => 150 * (x - 0.5) ** 2 * 4,
  });
  brush.grass(bank, {
    count: 2600,
    length: 60 * u,
    colors: [
      [58, 98, 84],
      [84, 124, 88],
      [34, 66, 70],
      [118, 146, 96],
    ],
  });
  flowers(
    brush,
    bank,
    [
      [255, 190, 214],
      [255, 240, 250],
      [255, 216, 130],
      [206, 160, 255],
    ],
    260,
  );
  blossoms(brush, sign);
}

function blossoms(brush: Brush, light: Point): void {
  const { width, height, u } = brush;
  const bark: Color = [52, 34, 58];
  const paint = (from: Point, angle: number, length: number, thickness: number) => {
    const twigs = brush.tree(from, angle, length, thickness, bark, 0.3);
    brush.foliage(twigs, {
      perTwig: 4,
      spread: 17 * u,
      size: 7 * u,
      shade: [176, 84, 140],
      lit: [255, 226, 236],
      light,
    });
  };
  paint({ x: -30 * u, y: height * 0.2 }, 0.16, 118 * u, 24 * u);
  paint({ x: width + 30 * u, y: height * 0.06 }, 2.62, 104 * u, 22 * u);
}

function flowers(brush: Brush, top: (x: number) => number, colors: readonly Color[], count: number): void {
  const { u } = brush;
  brush.times(count, () => {
    const x = brush.random(0, brush.width);
    const near = brush.random();
    const y = top(x) + near * (brush.height - top(x)) - 30 * u;
    const color = brush.pick(colors);
    const size = u * (2.5 + 7 * near);
    brush.times(5, (petal) => {
      const angle = petal * 1.257 + near * 5;
      brush.dot(
        { x: x + Math.cos(angle) * size * 0.8, y: y + Math.sin(angle) * size * 0.55 },
        size * 0.62,
        mix(color, [90, 50, 120], brush.random(0, 0.3)),
      );
    });
    brush.dot({ x, y }, size * 0.4, [255, 214, 110]);
  });
}

function summer(brush: Brush, sign: Point, half: number): void {
  const { width, height, u } = brush;
  const shore = height * 0.54;
  brush.sky(
    [
      [38, 26, 92],
      [112, 44, 138],
      [226, 80, 118],
      [255, 144, 86],
      [255, 206, 120],
    ],
    shore,
  );
  brush.stars(120, shore * 0.4);
  brush.glow(sign, 1100 * u, [255, 120, 70], 0.75);
  // The sun sinks behind the sign
  const radius = half * 2.05;
  const sun = { x: sign.x, y: sign.y + half * 0.35 };
  const disc = brush.ctx.createLinearGradient(0, sun.y - radius, 0, sun.y + radius);
  disc.addColorStop(0, css([255, 236, 150]));
  disc.addColorStop(1, css([255, 92, 110]));
  brush.with({ fillStyle: disc, shadowColor: css([255, 150, 90]), shadowBlur: 120 * u }, () => {
    brush.ctx.beginPath();
    brush.ctx.arc(sun.x, sun.y, radius, 0, 7);
    brush.ctx.fill();
  });
  brush.clouds({
    top: 0,
    bottom: shore,
    lit: [255, 190, 130],
    shade: [122, 52, 128],
    light: sign,
    cover: 0.4,
    stretch: 5,
    size: 210,
  });
  brush.ridge({
    y: shore - 22 * u,
    rise: 70 * u,
    wave: 260,
    color: [128, 50, 112],
    foot: [220, 96, 104],
    depth: 60 * u,
    shape: (x) => 90 * Math.abs(x - 0.45) - 30,
  });
  brush.mist(shore, 46 * u, [255, 170, 110], 0.7);
  brush.water(shore, { tint: [70, 24, 96], opacity: 0.32, ripples: 1.3 });
  brush.glitter(shore, sun, 330 * u, [255, 206, 130], 620);
  const beach = brush.ridge({
    y: height * 0.9,
    rise: 24 * u,
    wave: 520,
    color: [46, 18, 58],
    foot: [14, 8, 28],
    shape: (x) => 170 * (x - 0.5) ** 2 * 4,
  });
  palm(brush, { x: width * 0.08, y: beach(width * 0.08) + 20 * u }, 640 * u, 0.17);
  palm(brush, { x: width * 0.01, y: beach(0) + 20 * u }, 480 * u, 0.34);
  palm(brush, { x: width * 0.95, y: beach(width * 0.95) + 20 * u }, 560 * u, -0.2);
  brush.grass(beach, {
    count: 900,
    length: 46 * u,
    colors: [
      [40, 16, 52],
      [64, 24, 66],
      [26, 10, 42],
    ],
  });
}

function palm(brush: Brush, foot: Point, tall: number, lean: number): void {
  const { ctx, u } = brush;
  const dark: Color = [28, 10, 44];
  const crown = { x: foot.x + tall * lean, y: foot.y - tall };
  ctx.fillStyle = css(dark);
  ctx.beginPath();
  ctx.moveTo(foot.x - 15 * u, foot.y);
  ctx.quadraticCurveTo(foot.x + tall * lean * 0.1 - 6 * u, foot.y - tall * 0.6, crown.x - 6 * u, crown.y);
  ctx.lineTo(crown.x + 6 * u, crown.y);
  ctx.quadraticCurveTo(foot.x + tall * lean * 0.1 + 8 * u, foot.y - tall * 0.6, foot.x + 17 * u, foot.y);
  ctx.fill();
  brush.times(13, (index) => {
    const angle = Math.PI + (index / 12) * Math.PI * 1.16 - 0.25 + brush.random(-0.08, 0.08);
    const reach = tall * brush.random(0.3, 0.42);
    const tip = {
      x: crown.x + Math.cos(angle) * reach,
      y: crown.y + Math.sin(angle) * reach * 0.62 + reach * 0.42,
    };
    const high = {
      x: crown.x + Math.cos(angle) * reach * 0.55,
      y: crown.y + Math.sin(angle) * reach * 0.75 - reach * 0.1,
    };
    const lit = mix(dark, [150, 46, 92], brush.random(0, 0.5));
    ctx.strokeStyle = css(lit);
    for (let step = 0; step <= 1; step += 0.03) {
      const rest = 1 - step;
      const x = rest * rest * crown.x + 2 * rest * step * high.x + step * step * tip.x;
      const y = rest * rest * crown.y + 2 * rest * step * high.y + step * step * tip.y;
      const leaf = reach * 0.3 * Math.sin(Math.PI * Math.min(1, step * 0.9 + 0.12)) ** 0.7;
      ctx.lineWidth = u * 2.6;
      ctx.beginPath();
      ctx.moveTo(x, y);
      ctx.quadraticCurveTo(
        x + Math.cos(angle) * leaf * 0.4,
        y + leaf * 0.2,
        x + Math.cos(angle) * leaf * 0.55,
        y + leaf,
      );
      ctx.stroke();
    }
  });
}

function autumn(brush: Brush, sign: Point): void {
  const { width, height, u } = brush;
  const sun = { x: sign.x, y: sign.y - 40 * u };
  brush.sky(
    [
      [104, 78, 92],
      [196, 122, 84],
      [250, 184, 104],
      [255, 220, 150],
    ],
    height * 0.5,
  );
  brush.glow(sun, 1000 * u, [255, 190, 90], 0.85);
  brush.clouds({
    top: 0,
    bottom: height * 0.42,
    lit: [255, 220, 160],
    shade: [142, 88, 92],
    light: sun,
    cover: 0.48,
  });
  const layers: [number, Color, Color, number][] = [
    [0.4, [206, 138, 96], [255, 206, 130], 44],
    [0.46, [178, 98, 66], [250, 178, 100], 70],
    [0.53, [132, 64, 48], [236, 146, 78], 100],
  ];
  for (const [y, color, foot, tall] of layers) {
    const top = brush.ridge({
      y: height * y,
      rise: 90 * u,
      wave: 420,
      color,
      foot,
      depth: 180 * u,
      shape: (x) => 360 * (x - 0.54) ** 2 * 2,
    });
    brush.forest(top, { count: 150, height: tall * 1.2 * u, color });
    for (const leaf of [
      [190, 60, 24],
      [224, 130, 34],
      [150, 84, 40],
    ] as const) {
      roundTrees(
        brush,
        top,
        32,
        tall * 0.42 * u,
        mix(color, leaf, 0.45),
        mix(foot, mix(leaf, [255, 200, 90], 0.6), 0.6),
        sun,
      );
    }
    brush.mist(height * (y + 0.07), 100 * u, [255, 206, 130], 0.5);
  }
  const shore = height * 0.6;
  brush.water(shore, { tint: [70, 34, 34], opacity: 0.34 });
  brush.glitter(shore, sun, 160 * u, [255, 220, 140], 260);
  const bank = brush.ridge({
    y: height * 0.86,
    rise: 50 * u,
    wave: 420,
    color: [74, 34, 24],
    foot: [18, 10, 14],
    shape: (x) => 520 * (x - 0.54) ** 2 * 2.4,
  });
  brush.grass(bank, {
    count: 1500,
    length: 60 * u,
    colors: [
      [110, 56, 28],
      [150, 84, 34],
      [60, 28, 22],
    ],
  });
  const bark: Color = [38, 18, 20];
  for (const [x, angle, tall, lit] of [
    [0, -1.5, 150, [246, 124, 50]],
    [1.01, -1.66, 160, [255, 182, 64]],
  ] as const) {
    const twigs = brush.tree({ x: width * x, y: height * 0.84 }, angle, tall * u, 40 * u, bark, 0.5);
    brush.foliage(twigs, {
      perTwig: 4,
      spread: 24 * u,
      size: 8.5 * u,
      shade: [120, 34, 20],
      lit,
      light: sun,
    });
  }
  brush.times(420, () => {
    const x = brush.random(0, width);
    brush.ctx.fillStyle = css(
      brush.pick<Color>([
        [232, 120, 40],
        [214, 82, 30],
        [240, 170, 60],
      ]),
      0.85,
    );
    brush.ctx.beginPath();
    brush.ctx.ellipse(x, brush.random(bank(x), height), 9 * u, 4 * u, brush.random(0, 3), 0, 7);
    brush.ctx.fill();
  });
}

function roundTrees(
  brush: Brush,
  top: (x: number) => number,
  count: number,
  size: number,
  shade: Color,
  lit: Color,
  light: Point,
): void {
  brush.times(count, () => {
    const x = brush.random(0, brush.width);
    const at = { x, y: top(x) - size * brush.random(0.1, 0.7) };
    const spread = size * brush.random(0.7, 1.1);
    brush.dot(at, spread * 0.8, shade);
    brush.foliage([at], { perTwig: 90, spread, size: size * 0.2, shade, lit, light });
  });
}

function winter(brush: Brush, sign: Point): void {
  const { height, u } = brush;
  const shore = height * 0.56;
  brush.sky(
    [
      [5, 9, 30],
      [12, 28, 72],
      [30, 72, 122],
      [92, 150, 184],
    ],
    shore,
  );
  brush.stars(420, shore * 0.8);
  aurora(brush, shore * 0.62);
  snowyPeaks(brush, shore - 150 * u, 250 * u, [70, 104, 156], [206, 228, 248], sign);
  brush.mist(shore - 90 * u, 100 * u, [136, 184, 216], 0.5);
  const slope = brush.ridge({
    y: shore - 46 * u,
    rise: 50 * u,
    wave: 360,
    color: [120, 156, 196],
    foot: [170, 204, 230],
    depth: 100 * u,
    shape: (x) => 190 * (x - 0.5) ** 2 * 2,
  });
  brush.forest(slope, { count: 170, height: 100 * u, color: [24, 48, 80], snow: [150, 186, 216] });
  brush.mist(shore, 44 * u, [170, 212, 236], 0.6);
  brush.water(shore, { tint: [10, 30, 66], opacity: 0.34, ripples: 0.35 });
  const bank = brush.ridge({
    y: height * 0.85,
    rise: 40 * u,
    wave: 460,
    color: [170, 202, 234],
    foot: [42, 66, 116],
    depth: 200 * u,
    shape: (x) => 420 * (x - 0.5) ** 2 * 2,
  });
  foregroundFirs(brush, bank);
}

function foregroundFirs(brush: Brush, bank: (x: number) => number): void {
  const { width, u } = brush;
  for (const [x, tall] of [
    [0.12, 380],
    [0.88, 420],
    [0.03, 560],
    [0.98, 600],
    [0.2, 230],
    [0.79, 210],
  ] as const) {
    brush.fir({ x: width * x, y: bank(width * x) + 22 * u }, tall * u, [13, 30, 56], [204, 226, 246]);
  }
}

function aurora(brush: Brush, bottom: number): void {
  const { ctx, width, u } = brush;
  const noise = brush.noise(Math.floor(brush.random(0, 1e6)), 4);
  brush.with({ globalCompositeOperation: 'screen', filter: `blur(${5 * u}px)` }, () => {
    for (const [offset, color, high] of [
      [0, [60, 255, 180], 1],
      [0.2, [90, 130, 255], 0.8],
      [-0.22, [190, 90, 255], 0.7],
    ] as const) {
      for (let x = -20; x < width + 20; x += 3 * u) {
        const share = x / width;
        const foot =
          bottom *
          (0.75 +
            offset * 0.6 +
            0.34 * Math.sin(share * 4.2 + offset * 9) * 0.6 +
            (noise(share * 3 + offset * 20, 1) - 0.5) * 0.5);
        const tall = bottom * high * (0.35 + 0.55 * noise(share * 16 + offset * 50, 5));
        const strength =
          1.5 * noise(share * 5 + 30 * offset, 9) ** 2 * (0.4 + noise(share * 60, offset * 40) ** 2);
        const ray = ctx.createLinearGradient(0, foot - tall, 0, foot);
        ray.addColorStop(0, css(color, 0));
        ray.addColorStop(0.5, css(color, strength * 0.55));
        ray.addColorStop(0.82, css(mix(color, [220, 255, 240], 0.25), strength * 1.2));
        ray.addColorStop(1, css(color, 0));
        ctx.fillStyle = ray;
        ctx.fillRect(x, foot - tall, 4 * u, tall);
      }
    }
  });
}

/** Mountains whose faces towards the light shine, and whose others lie in shade. */
function snowyPeaks(brush: Brush, y: number, rise: number, shade: Color, lit: Color, light: Point): void {
  const { ctx, width, u } = brush;
  const noise = brush.noise(Math.floor(brush.random(0, 1e6)), 7);
  const heightAt = (x: number) => {
    const folded = 1 - Math.abs(noise(x / (330 * u), 2) * 2 - 1);
    const fine = 1 - Math.abs(noise(x / (120 * u), 8) * 2 - 1);
    return y - rise * (0.1 + 0.75 * folded ** 2.2 + 0.25 * fine) * (0.75 + Math.abs(x / width - 0.5));
  };
  for (let x = 0; x < width; x += 1) {
    const top = heightAt(x);
    const side = clamp((light.x - x) / (160 * u), -1, 1);
    for (let down = 0; down < rise * 1.6; down += 3) {
      const row = top + down;
      const slope =
        noise((x + down * 0.55) / (52 * u), row / (90 * u)) -
        noise((x + down * 0.55 + 7 * u) / (52 * u), row / (90 * u));
      const facing = side * slope * 9 + (heightAt(x + 5 * u) - top) * -0.02 * side;
      const rock = noise(x / (24 * u), row / (16 * u)) > 0.56 + 0.1 * (1 - down / rise) ? 0.4 : 0;
      const bright = clamp(0.5 + facing) * (1 - rock);
      ctx.fillStyle = css(mix(mix(shade, lit, bright), [140, 184, 216], Math.min(0.85, (down / rise) * 0.7)));
      ctx.fillRect(x, row, 1.6, 3.6);
    }
  }
}

function halloween(brush: Brush, sign: Point, half: number): void {
  const { width, height, u } = brush;
  brush.sky(
    [
      [14, 8, 34],
      [44, 20, 78],
      [110, 42, 104],
      [222, 98, 54],
    ],
    height * 0.72,
  );
  brush.stars(160, height * 0.3);
  const moon = { x: sign.x, y: sign.y - half * 0.1 };
  const radius = half * 1.95;
  brush.glow(moon, radius * 3.6, [255, 140, 50], 0.8);
  const disc = brush.ctx.createRadialGradient(
    moon.x - radius * 0.3,
    moon.y - radius * 0.4,
    radius * 0.1,
    moon.x,
    moon.y,
    radius,
  );
  disc.addColorStop(0, css([255, 240, 190]));
  disc.addColorStop(0.7, css([255, 194, 98]));
  disc.addColorStop(1, css([238, 138, 56]));
  brush.ctx.fillStyle = disc;
  brush.ctx.beginPath();
  brush.ctx.arc(moon.x, moon.y, radius, 0, 7);
  brush.ctx.fill();
  brush.with({}, () => {
    brush.ctx.clip();
    brush.times(26, () =>
      brush.dot(
        { x: moon.x + brush.random(-1, 1) * radius, y: moon.y + brush.random(-1, 1) * radius },
        radius * brush.random(0.04, 0.2),
        [206, 120, 60],
        0.16,
      ),
    );
  });
  brush.clouds({
    top: height * 0.1,
    bottom: height * 0.74,
    lit: [255, 164, 86],
    shade: [58, 24, 82],
    light: moon,
    cover: 0.42,
    stretch: 5,
    size: 190,
    opacity: 0.85,
  });
  brush.ridge({
    y: height * 0.68,
    rise: 60 * u,
    wave: 320,
    color: [92, 34, 84],
    foot: [214, 96, 62],
    depth: 160 * u,
  });
  brush.mist(height * 0.71, 90 * u, [255, 142, 70], 0.5);
  const hill = brush.ridge({
    y: height * 0.74,
    rise: 40 * u,
    wave: 380,
    color: [30, 12, 42],
    foot: [12, 6, 22],
    shape: (x) => 150 * Math.exp(-(((x - 0.8) / 0.16) ** 2)) + 90 * Math.exp(-(((x - 0.1) / 0.2) ** 2)),
  });
  brush.forest(hill, {
    count: 60,
    height: 80 * u,
    color: [24, 9, 36],
    keep: (x) => (Math.abs(x - 0.8) < 0.13 ? 0 : 1),
  });
  house(brush, { x: width * 0.8, y: hill(width * 0.8) + 14 * u }, 190 * u);
  brush.tree({ x: width * -0.01, y: height * 0.82 }, -1.3, 118 * u, 44 * u, [16, 6, 26], 1.2);
  brush.tree({ x: width * 1.03, y: height * 0.86 }, -1.95, 104 * u, 38 * u, [16, 6, 26], 1.2);
  brush.times(15, () =>
    bat(
      brush,
      { x: moon.x + brush.random(-0.46, 0.46) * width, y: moon.y - radius * brush.random(-0.1, 2.1) },
      u * brush.random(12, 34),
    ),
  );
  const ground = brush.ridge({
    y: height * 0.775,
    rise: 24 * u,
    wave: 300,
    color: [18, 8, 28],
    foot: [8, 4, 14],
  });
  for (const [x, size] of [
    [0.3, 34],
    [0.17, 56],
    [0.86, 52],
    [0.72, 32],
    [0.06, 40],
  ] as const) {
    pumpkin(brush, { x: width * x, y: ground(width * x) + size * 0.1 * u }, size * u);
  }
  brush.mist(height * 0.765, 60 * u, [255, 120, 60], 0.16);
}

function house(brush: Brush, { x, y }: Point, size: number): void {
  const { ctx } = brush;
  ctx.fillStyle = css([17, 7, 28]);
  const tower = (left: number, wide: number, tall: number, roof: number) => {
    ctx.fillRect(x + left * size, y - tall * size, wide * size, tall * size);
    ctx.beginPath();
    ctx.moveTo(x + (left - 0.05) * size, y - tall * size);
    ctx.quadraticCurveTo(
      x + (left + wide * 0.4) * size,
      y - (tall + roof * 0.25) * size,
      x + (left + wide / 2) * size,
      y - (tall + roof) * size,
    );
    ctx.quadraticCurveTo(
      x + (left + wide * 0.6) * size,
      y - (tall + roof * 0.25) * size,
      x + (left + wide + 0.05) * size,
      y - tall * size,
    );
    ctx.fill();
  };
  tower(-0.36, 0.72, 0.5, 0.34);
  tower(-0.46, 0.22, 0.78, 0.46);
  tower(0.2, 0.18, 0.66, 0.36);
  for (const [left, up] of [
    [-0.4, 0.62],
    [-0.2, 0.34],
    [0.02, 0.34],
    [0.25, 0.5],
    [-0.4, 0.3],
    [-0.08, 0.62],
  ] as const) {
    const window = { x: x + (left + 0.04) * size, y: y - up * size };
    ctx.fillStyle = css([255, 196, 84]);
    ctx.beginPath();
    ctx.roundRect(window.x - size * 0.035, window.y - size * 0.06, size * 0.07, size * 0.12, [
      size * 0.035,
      size * 0.035,
      0,
      0,
    ]);
    ctx.fill();
    brush.glow(window, size * 0.3, [255, 150, 50], 0.5);
  }
}

function bat(brush: Brush, { x, y }: Point, size: number): void {
  const { ctx } = brush;
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(brush.random(-0.4, 0.4));
  ctx.scale(size, size * brush.random(0.7, 1.1));
  ctx.fillStyle = css([18, 7, 28]);
  ctx.beginPath();
  ctx.moveTo(0, 0.32);
  for (const side of [1, -1]) {
    ctx.quadraticCurveTo(side * 0.22, 0.06, side * 0.5, 0.24);
    ctx.quadraticCurveTo(side * 0.62, -0.02, side * 1, 0.1);
    ctx.quadraticCurveTo(side * 0.72, -0.42, side * 0.3, -0.2);
    ctx.quadraticCurveTo(side * 0.16, -0.12, side * 0.1, -0.26);
    ctx.lineTo(side * 0.04, -0.14);
    ctx.lineTo(0, -0.14);
    if (side === 1) ctx.moveTo(0, 0.32);
  }
  ctx.fill();
  ctx.restore();
}

function pumpkin(brush: Brush, { x, y }: Point, size: number): void {
  const { ctx } = brush;
  brush.glow({ x, y: y - size * 0.4 }, size * 4, [255, 110, 20], 0.5);
  for (const rib of [-0.78, 0.78, -0.42, 0.42, 0]) {
    const skin = ctx.createRadialGradient(
      x,
      y - size * 0.4,
      size * 0.1,
      x + rib * size * 0.6,
      y - size * 0.5,
      size,
    );
    skin.addColorStop(0, css([255, 150, 40]));
    skin.addColorStop(1, css([140, 44, 14]));
    ctx.fillStyle = skin;
    ctx.beginPath();
    ctx.ellipse(x + rib * size * 0.75, y - size * 0.55, size * 0.42, size * 0.66, 0, 0, 7);
    ctx.fill();
  }
  ctx.strokeStyle = css([60, 66, 30]);
  ctx.lineWidth = size * 0.16;
  ctx.beginPath();
  ctx.moveTo(x, y - size * 1.14);
  ctx.quadraticCurveTo(x, y - size * 1.4, x + size * 0.2, y - size * 1.46);
  ctx.stroke();
  ctx.fillStyle = css([255, 240, 140]);
  ctx.beginPath();
  for (const side of [-1, 1]) {
    ctx.moveTo(x + side * size * 0.16, y - size * 0.6);
    ctx.lineTo(x + side * size * 0.56, y - size * 0.62);
    ctx.lineTo(x + side * size * 0.4, y - size * 0.9);
  }
  ctx.moveTo(x - size * 0.7, y - size * 0.44);
  for (let tooth = 0; tooth <= 6; tooth++) {
    ctx.lineTo(x + size * (-0.7 + (tooth / 6) * 1.4), y - size * (tooth % 2 ? 0.26 : 0.4));
  }
  ctx.quadraticCurveTo(x, y + size * 0.12, x - size * 0.7, y - size * 0.44);
  ctx.fill();
}

function xmas(brush: Brush, sign: Point): void {
  const { width, height, u } = brush;
  brush.sky(
    [
      [6, 12, 36],
      [16, 36, 82],
      [52, 84, 136],
      [150, 150, 176],
    ],
    height * 0.66,
  );
  brush.stars(360, height * 0.5);
  snowyPeaks(brush, height * 0.5, 190 * u, [56, 84, 138], [170, 198, 232], { x: width * 0.2, y: 0 });
  brush.mist(height * 0.6, 130 * u, [150, 170, 204], 0.6);
  const hills = brush.ridge({
    y: height * 0.62,
    rise: 50 * u,
    wave: 380,
    color: [110, 140, 186],
    foot: [176, 196, 224],
  });
  brush.forest(hills, { count: 150, height: 96 * u, color: [22, 44, 74], snow: [146, 178, 212] });
  const field = brush.ridge({
    y: height * 0.7,
    rise: 26 * u,
    wave: 420,
    color: [154, 182, 220],
    foot: [40, 62, 112],
    depth: 420 * u,
  });
  for (const [x, size] of [
    [0.13, 120],
    [0.3, 84],
    [0.85, 126],
    [0.7, 80],
  ] as const) {
    cabin(brush, { x: width * x, y: field(width * x) + 26 * u }, size * u);
  }
  const foot = { x: sign.x, y: height * 0.785 };
  const tall = height * 0.605;
  brush.glow({ x: foot.x, y: foot.y - tall * 0.35 }, tall * 0.75, [255, 176, 80], 0.5);
  brush.glow(foot, 420 * u, [255, 190, 110], 0.55, 0.3);
  brush.fir(foot, tall, [14, 46, 50], [112, 152, 164]);
  candles(brush, foot, tall);
  for (const [x, size, color, ribbon] of [
    [-150, 74, [176, 34, 52], [255, 214, 130]],
    [-92, 50, [230, 232, 244], [60, 140, 220]],
    [96, 56, [36, 110, 96], [255, 226, 170]],
    [158, 80, [64, 76, 170], [255, 150, 150]],
  ] as const) {
    gift(brush, { x: foot.x + x * u, y: foot.y + 10 * u }, size * u, color, ribbon);
  }
  const front = brush.ridge({
    y: height * 0.88,
    rise: 26 * u,
    wave: 380,
    color: [128, 156, 204],
    foot: [24, 38, 82],
    depth: 200 * u,
    shape: (x) => 260 * (x - 0.5) ** 2 * 2,
  });
  for (const [x, size] of [
    [0.02, 420],
    [0.99, 450],
  ] as const) {
    brush.fir({ x: width * x, y: front(width * x) + 30 * u }, size * u, [10, 24, 48], [180, 206, 236]);
  }
}

function gift(brush: Brush, { x, y }: Point, size: number, color: Color, ribbon: Color): void {
  const { ctx } = brush;
  const paper = ctx.createLinearGradient(x - size / 2, y - size, x + size / 2, y);
  paper.addColorStop(0, css(mix(color, [255, 255, 255], 0.25)));
  paper.addColorStop(1, css(mix(color, [10, 10, 40], 0.45)));
  ctx.fillStyle = paper;
  ctx.fillRect(x - size / 2, y - size * 0.72, size, size * 0.72);
  ctx.fillRect(x - size * 0.54, y - size * 0.84, size * 1.08, size * 0.18);
  ctx.fillStyle = css(ribbon);
  ctx.fillRect(x - size * 0.07, y - size * 0.84, size * 0.14, size * 0.84);
  ctx.strokeStyle = css(ribbon);
  ctx.lineWidth = size * 0.07;
  for (const side of [-1, 1]) {
    ctx.beginPath();
    ctx.ellipse(x + side * size * 0.15, y - size * 0.93, size * 0.15, size * 0.08, side * -0.4, 0, 7);
    ctx.stroke();
  }
}

/** Lights and baubles along a fir's garlands, and the star on its tip. */
function candles(brush: Brush, foot: Point, tall: number): void {
  const { u } = brush;
  const colors: readonly Color[] = [
    [255, 206, 110],
    [255, 206, 110],
    [255, 90, 80],
    [110, 220, 255],
  ];
  brush.times(11, (row) => {
    const share = (row + 1.2) / 12;
    const half = tall * 0.185 * share ** 0.9;
    const count = Math.round(3 + share * 17);
    brush.times(count, (index) => {
      const across = -1 + (2 * (index + 0.5)) / count;
      const at = {
        x: foot.x + across * half,
        y:
          foot.y -
          tall +
          share * tall * 0.93 +
          (1 - across * across) * tall * 0.028 +
          brush.random(-3, 3) * u,
      };
      const color = brush.pick(colors);
      brush.glow(at, 26 * u, color, 0.85);
      brush.dot(at, 3.4 * u, mix(color, [255, 255, 255], 0.6));
    });
  });
  const tip = { x: foot.x, y: foot.y - tall - 8 * u };
  brush.glow(tip, 210 * u, [255, 214, 120], 0.9);
  brush.ctx.fillStyle = css([255, 244, 200]);
  brush.ctx.beginPath();
  brush.times(10, (corner) => {
    const reach = (corner % 2 ? 11 : 27) * u;
    const angle = -Math.PI / 2 + (corner * Math.PI) / 5;
    brush.ctx.lineTo(tip.x + Math.cos(angle) * reach, tip.y + Math.sin(angle) * reach);
  });
  brush.ctx.fill();
}

function cabin(brush: Brush, { x, y }: Point, size: number): void {
  const { ctx } = brush;
  brush.glow({ x, y: y - size * 0.3 }, size * 2.2, [255, 160, 70], 0.45);
  ctx.fillStyle = css([52, 32, 40]);
  ctx.fillRect(x - size * 0.5, y - size * 0.5, size, size * 0.52);
  ctx.fillRect(x + size * 0.2, y - size * 1.02, size * 0.13, size * 0.4);
  ctx.beginPath();
  ctx.moveTo(x - size * 0.68, y - size * 0.42);
  ctx.quadraticCurveTo(x - size * 0.3, y - size * 0.72, x, y - size * 1.02);
  ctx.quadraticCurveTo(x + size * 0.3, y - size * 0.72, x + size * 0.68, y - size * 0.42);
  ctx.quadraticCurveTo(x, y - size * 0.56, x - size * 0.68, y - size * 0.42);
  ctx.fillStyle = css([206, 222, 244]);
  ctx.fill();
  for (const left of [-0.28, 0, 0.28]) {
    ctx.fillStyle = css([255, 214, 130]);
    ctx.fillRect(x + (left - 0.08) * size, y - size * 0.38, size * 0.16, size * (left ? 0.2 : 0.39));
    brush.glow({ x: x + left * size, y: y - size * 0.28 }, size * 0.5, [255, 170, 70], 0.5);
  }
}

function silvester(brush: Brush, sign: Point, half: number): void {
  const { width, height, u } = brush;
  const shore = height * 0.63;
  brush.sky(
    [
      [4, 5, 20],
      [14, 14, 52],
      [50, 30, 92],
      [120, 60, 110],
    ],
    shore,
  );
  brush.stars(260, shore * 0.7);
  const bursts: [number, number, number, Color][] = [
    [0.16, 0.13, 190, [255, 90, 120]],
    [0.83, 0.11, 210, [110, 200, 255]],
    [0.88, 0.4, 150, [255, 170, 80]],
    [0.1, 0.42, 150, [170, 120, 255]],
  ];
  firework(brush, sign, half * 3.1, [255, 206, 110]);
  for (const [x, y, size, color] of bursts) firework(brush, { x: width * x, y: height * y }, size * u, color);
  skyline(brush, shore, [48, 30, 84], 0.6, 190 * u);
  brush.mist(shore, 110 * u, [190, 100, 130], 0.4);
  skyline(brush, shore, [16, 13, 40], 1, 150 * u);
  tower(brush, { x: width * 0.24, y: shore }, 330 * u);
  brush.water(shore, { tint: NIGHT, opacity: 0.3, ripples: 1.2 });
}

function firework(brush: Brush, { x, y }: Point, radius: number, color: Color): void {
  const { ctx, u } = brush;
  brush.glow({ x, y }, radius * 2.1, color, 0.42);
  brush.with({ globalCompositeOperation: 'screen', lineCap: 'round' }, () =>
    brush.times(120, (index) => {
      const angle = index * 2.39996;
      const reach = radius * brush.random(0.62, 1.06);
      const start = reach * brush.random(0.24, 0.5);
      const sag = reach * 0.13;
      const from = { x: x + Math.cos(angle) * start, y: y + Math.sin(angle) * start };
      const to = { x: x + Math.cos(angle) * reach, y: y + Math.sin(angle) * reach + sag };
      const trail = ctx.createLinearGradient(from.x, from.y, to.x, to.y);
      trail.addColorStop(0, css(color, 0));
      trail.addColorStop(1, css(mix(color, [255, 255, 255], 0.45), 0.95));
      ctx.strokeStyle = trail;
      ctx.lineWidth = u * brush.random(1, 2.6);
      ctx.beginPath();
      ctx.moveTo(from.x, from.y);
      ctx.quadraticCurveTo((from.x + to.x) / 2, (from.y + to.y) / 2 - sag * 0.5, to.x, to.y);
      ctx.stroke();
      brush.dot(to, u * brush.random(1.5, 3.6), mix(color, [255, 255, 255], 0.75));
    }),
  );
}

function skyline(brush: Brush, foot: number, color: Color, lights: number, tall: number): void {
  const { ctx, width, u } = brush;
  for (let x = -10 * u; x < width; ) {
    const wide = u * brush.random(34, 84);
    const high = tall * brush.random(0.25, 1) ** 1.4 * (0.7 + 1.1 * Math.abs(x / width - 0.5));
    ctx.fillStyle = css(mix(color, [0, 0, 0], brush.random(0, 0.3)));
    ctx.fillRect(x, foot - high, wide, high);
    if (brush.random() < 0.3) ctx.fillRect(x + wide * 0.45, foot - high - 34 * u, 2.5 * u, 34 * u);
    else if (brush.random() < 0.4) ctx.fillRect(x + wide * 0.2, foot - high * 1.14, wide * 0.6, high * 0.2);
    for (let row = foot - high + 9 * u; row < foot - 6 * u; row += 10 * u) {
      for (let column = x + 6 * u; column < x + wide - 7 * u; column += 9 * u) {
        if (brush.random() > 0.36 * lights) continue;
        ctx.fillStyle = css(
          brush.pick<Color>([
            [255, 214, 140],
            [255, 190, 100],
            [170, 210, 255],
          ]),
          brush.random(0.35, 1) * lights,
        );
        ctx.fillRect(column, row, 4 * u, 5 * u);
      }
    }
    x += wide + u * brush.random(-4, 8);
  }
}

/** A television tower with its lit ball. */
function tower(brush: Brush, { x, y }: Point, tall: number): void {
  const { ctx } = brush;
  ctx.fillStyle = css([20, 16, 48]);
  ctx.beginPath();
  ctx.moveTo(x - tall * 0.035, y);
  ctx.quadraticCurveTo(x - tall * 0.012, y - tall * 0.3, x - tall * 0.009, y - tall * 0.66);
  ctx.lineTo(x, y - tall);
  ctx.lineTo(x + tall * 0.009, y - tall * 0.66);
  ctx.quadraticCurveTo(x + tall * 0.012, y - tall * 0.3, x + tall * 0.035, y);
  ctx.fill();
  brush.dot({ x, y: y - tall * 0.68 }, tall * 0.045, [38, 32, 78]);
  brush.times(9, (index) =>
    brush.dot({ x: x + (index - 4) * tall * 0.0098, y: y - tall * 0.68 }, tall * 0.004, [255, 220, 150]),
  );
  brush.glow({ x, y: y - tall }, tall * 0.12, [255, 60, 70], 0.9);
}

function ostern(brush: Brush, sign: Point): void {
  const { width, height, u } = brush;
  const sun = { x: width * 0.72, y: height * 0.3 };
  brush.sky(
    [
      [84, 150, 220],
      [142, 196, 236],
      [214, 230, 236],
      [255, 240, 206],
    ],
    height * 0.56,
  );
  brush.glow(sun, 900 * u, [255, 232, 170], 0.7);
  brush.clouds({
    top: 0,
    bottom: height * 0.5,
    lit: [255, 255, 250],
    shade: [150, 176, 214],
    light: sun,
    cover: 0.56,
    size: 260,
  });
  const layers: [number, Color, Color][] = [
    [0.5, [134, 176, 178], [206, 222, 190]],
    [0.55, [104, 160, 120], [184, 212, 140]],
    [0.61, [78, 146, 84], [150, 196, 96]],
  ];
  for (const [y, color, foot] of layers) {
    const top = brush.ridge({
      y: height * y,
      rise: 70 * u,
      wave: 480,
      color: foot,
      foot: color,
      depth: 150 * u,
      octaves: 3,
    });
    roundTrees(brush, top, 26, 26 * u, mix(color, [20, 80, 60], 0.45), mix(foot, [220, 240, 150], 0.3), sun);
    roundTrees(brush, top, 9, 22 * u, mix(color, [214, 110, 160], 0.6), [255, 222, 234], sun);
  }
  const field = brush.ridge({
    y: height * 0.68,
    rise: 20 * u,
    wave: 600,
    color: [96, 164, 72],
    foot: [22, 62, 46],
    octaves: 3,
    depth: 480 * u,
  });
  tulips(brush, field);
  for (const [x, y, size, color, band] of [
    [0.1, 0.73, 74, [255, 140, 170], [255, 244, 214]],
    [0.89, 0.72, 78, [110, 190, 255], [255, 250, 230]],
    [0.24, 0.755, 56, [255, 206, 90], [255, 120, 110]],
    [0.77, 0.755, 58, [170, 140, 255], [255, 226, 150]],
  ] as const) {
    egg(brush, { x: width * x, y: height * y }, size * u, color, band);
  }
  const near = () => height * 0.74;
  brush.grass(near, {
    count: 2200,
    length: 70 * u,
    colors: [
      [44, 112, 52],
      [86, 156, 62],
      [26, 78, 48],
    ],
  });
  blossoms(brush, sign);
}

/** Rows that run towards the horizon, each of one colour. */
function tulips(brush: Brush, top: (x: number) => number): void {
  const { ctx, width, height, u } = brush;
  const colors: readonly Color[] = [
    [255, 86, 110],
    [255, 196, 64],
    [255, 140, 190],
    [250, 244, 236],
    [186, 96, 220],
  ];
  const plants = Array.from({ length: 3600 }, () => {
    const near = brush.random() ** 1.5;
    const row = Math.round(brush.random(-13, 13));
    return { near, row, x: width / 2 + (row + brush.random(-0.26, 0.26)) * width * (0.045 + 0.2 * near) };
  }).sort((a, b) => a.near - b.near);
  for (const { near, row, x } of plants) {
    const y = top(x) + near * (height - top(x)) * 0.8 + 4 * u;
    const size = u * (2.4 + 17 * near);
    const color = mix(
      colors[(row + 15) % colors.length] ?? [255, 255, 255],
      [110, 20, 70],
      brush.random(0, 0.35),
    );
    ctx.strokeStyle = css([40, 110, 56]);
    ctx.lineWidth = size * 0.2;
    ctx.beginPath();
    ctx.moveTo(x, y + size * 2);
    ctx.lineTo(x, y);
    ctx.stroke();
    ctx.fillStyle = css(color);
    ctx.beginPath();
    ctx.moveTo(x - size * 0.5, y - size * 0.9);
    ctx.quadraticCurveTo(x - size * 0.7, y + size * 0.3, x, y + size * 0.3);
    ctx.quadraticCurveTo(x + size * 0.7, y + size * 0.3, x + size * 0.5, y - size * 0.9);
    ctx.lineTo(x + size * 0.22, y - size * 0.5);
    ctx.lineTo(x, y - size);
    ctx.lineTo(x - size * 0.22, y - size * 0.5);
    ctx.fill();
  }
}

function egg(brush: Brush, { x, y }: Point, size: number, color: Color, band: Color): void {
  const { ctx } = brush;
  ctx.save();
  ctx.translate(x, y);
  ctx.rotate(brush.random(-0.35, 0.35));
  ctx.beginPath();
  ctx.moveTo(0, -size * 1.35);
  ctx.bezierCurveTo(size * 0.75, -size * 1.3, size * 1.15, size * 0.8, 0, size * 0.85);
  ctx.bezierCurveTo(-size * 1.15, size * 0.8, -size * 0.75, -size * 1.3, 0, -size * 1.35);
  ctx.clip();
  ctx.fillStyle = css(color);
  ctx.fillRect(-size * 2, -size * 2, size * 4, size * 4);
  ctx.strokeStyle = css(band);
  ctx.lineWidth = size * 0.12;
  for (const row of [-0.62, 0.3]) {
    ctx.beginPath();
    for (let step = -8; step <= 8; step++)
      ctx.lineTo(step * size * 0.15, size * (row + (step % 2 ? 0.09 : -0.09)));
    ctx.stroke();
  }
  for (let step = -3; step <= 3; step++)
    brush.dot({ x: step * size * 0.29, y: -size * 0.16 }, size * 0.09, band);
  const light = ctx.createRadialGradient(size * 0.3, -size * 0.6, size * 0.1, 0, 0, size * 1.4);
  light.addColorStop(0, 'rgb(255 255 255 / 0.6)');
  light.addColorStop(0.4, 'rgb(255 255 255 / 0)');
  light.addColorStop(1, 'rgb(20 10 60 / 0.65)');
  ctx.fillStyle = light;
  ctx.fillRect(-size * 2, -size * 2, size * 4, size * 4);
  ctx.restore();
}

export const scenes: Record<Season | BaseSeason, Scene> = {
  spring,
  summer,
  autumn,
  winter,
  halloween,
  xmas,
  silvester,
  ostern,
};
