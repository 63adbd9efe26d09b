/** Moves and colours the card to the music. */
import { byId } from '../page/ui/markup/elements';
import { css } from './colors';
import { placement } from './design-applying';
import { music } from './music-levels';
import { artImg, card, cardBg, hole, restyle, w } from './overlay-parts';
import { overlay } from './overlay-state';

const fill = byId('fill');
const label = byId('label');
const bpm = byId('bpm');
const border = byId('border');
const bars = [...byId('eq').children].filter((bar) => bar instanceof HTMLElement);
/** The bands that the small bars follow. */
const BAR_BANDS = [1, 4, 9, 15];

/** A record turns 33 1/3 times a minute. */
const RECORD_SPEED = (33.3 / 60) * 360;

const angles = { cover: 0, light: 0 };

const px = (value: number) => `${Number(value.toFixed(1))}px`;

function colorHeading(): void {
  const { a1, a2 } = overlay;
  restyle(fill, { background: `linear-gradient(90deg, ${css(a1)}, ${css(a2)})` });
  restyle(label, { color: css(a1) });
  restyle(bpm, { background: css(a1, 0.18 + 0.5 * music.kick), color: css(a1) });
  for (const [i, bar] of bars.entries()) {
    const level = Math.min(1, 1.3 * (music.smoothed[BAR_BANDS[i] ?? 0] ?? 0));
    restyle(bar, {
      background: css(i % 2 ? a2 : a1),
      transform: `scaleY(${((3 + 9 * level) / 12).toFixed(2)})`,
    });
  }
}

function moveCard(): void {
  const { fx, scale } = overlay.design;
  const { kick } = music;
  const reach = fx.shake > 0 && kick > 0.15 ? kick * fx.shake * 7 : 0;
  const shake = () => px((Math.random() - 0.5) * reach);
  const size = (scale || 1) * (1 + kick * fx.pulse * 0.06);
  const { x, y } = placement;
  const place = reach ? `calc(${x} + ${shake()}), calc(${y} + ${shake()})` : `${x}, ${y}`;
  restyle(w, { transform: `translate(${place}) scale(${size.toFixed(4)})` });
}

function lightCard(): void {
  const { fx, theme } = overlay.design;
  const { kick, flash } = music;
  const { a1, a2 } = overlay;
  const hasGround = theme.bg !== 'none';
  const strength = kick * fx.glow;
  const glow = Math.min(0.85, 0.12 * fx.glow + 0.7 * strength);
  const shadows = [
    hasGround && '0 14px 36px rgba(0, 0, 0, 0.42)',
    fx.glow > 0 && `0 0 ${px(10 + 42 * strength)} ${px(6 * strength)} ${css(a1, glow)}`,
  ];
  restyle(card, { 'box-shadow': shadows.filter(Boolean).join(', ') || 'none' });
  const light = hasGround ? flash * fx.beatFlash * 0.55 : 0;
  restyle(cardBg, {
    'box-shadow': light > 0.005 ? `inset 0 0 ${px(30 + 60 * flash)} ${css(a2, light)}` : 'none',
  });
  const offset = fx.chroma * kick;
  restyle(artImg, {
    'box-shadow':
      offset > 0.03
        ? `${px(7 * offset)} 0 0 rgba(255, 0, 80, 0.75), ${px(-7 * offset)} 0 0 rgba(0, 220, 255, 0.75)`
        : 'none',
  });
}

function turnCover(seconds: number): void {
  const { layout, fx } = overlay.design;
  if (fx.spin && (layout === 'vinyl' || layout === 'pill')) {
    const speed = RECORD_SPEED * (1 + 0.6 * music.bass) * (layout === 'pill' ? 0.4 : 1);
    if (overlay.shown?.playing) angles.cover = (angles.cover + seconds * speed) % 360;
    const transform = `rotate(${angles.cover.toFixed(1)}deg)`;
    restyle(artImg, { transform });
    restyle(hole, { transform });
  } else {
    restyle(artImg, { transform: `scale(${(1 + music.kick * fx.pulse * 0.05).toFixed(4)})` });
    restyle(hole, { transform: 'none' });
  }
}

function drawBorder(seconds: number): void {
  const { fx, theme } = overlay.design;
  const { a1, a2 } = overlay;
  restyle(border, { display: fx.borderRun || theme.border ? 'block' : 'none' });
  if (fx.borderRun) {
    angles.light = (angles.light + seconds * (90 + 420 * music.bass)) % 360;
    const colors = `${css(a1)}, ${css(a2)}, transparent 40%, transparent 60%, ${css(a1)}`;
    restyle(border, {
      background: `conic-gradient(from ${angles.light.toFixed(1)}deg, ${colors})`,
      padding: px(1.5 + 1.5 * music.kick),
    });
  } else if (theme.border) restyle(border, { background: css(a1, 0.6), padding: '1px' });
}

export function styleCard(seconds: number): void {
  colorHeading();
  moveCard();
  lightCard();
  turnCover(seconds);
  drawBorder(seconds);
}
