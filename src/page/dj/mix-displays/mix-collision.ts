/** In the fullscreen player, the covers of two songs collide when these are mixed, and the new one stays. */
import './mix-collision.css';
import { clamp } from '../../../shared/clamp';
import { splitArtistTitle } from '../../../shared/track-name';
import { isSeen } from '../../core/seen';
import { readSettings } from '../../core/storage';
import { t } from '../../core/text';
import type { MixEvent } from '../../facades/dj';
import { fullscreenShows } from '../../player/fullscreen-frames/fullscreen-frames';
import { byId } from '../../ui/markup/elements';
import { noteIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { showCovers } from './mix-covers';
import { mixTempos } from './mix-tempos';

/** In milliseconds. */
const LENGTH = 3400;
const IMPACT = 1100;
const FADE_IN = 350;
const FADE_OUT = 700;
const FLIGHT_ON = 700;
const FLASH = 450;
const SHAKE = 500;
const RING = 1200;
const RING_GAP = 120;

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

const share = (x: number) => clamp(x);
const easeOut = (x: number) => 1 - (1 - x) ** 3;

let layer: HTMLElement | undefined;
let nextFrame = 0;

export function stopCollision(): void {
  cancelAnimationFrame(nextFrame);
  layer?.remove();
  layer = undefined;
  byId('fsStage').style.opacity = '';
}

function kindText(mix: MixEvent): string {
  if (!mix.smart) return t('ÜBERBLENDEN');
  if (!mix.beatmatch) return 'SMART-MIX';
  const tempos = mixTempos(mix);
  return `BEAT-MIX${tempos && ` · ${tempos}`}`;
}

function draw(mix: MixEvent) {
  const drawn = create(html`<div class="mix-collision" aria-hidden="true">
    <i class="mix-glow"></i>
    <i class="mix-ring"></i><i class="mix-ring"></i><i class="mix-ring"></i>
    <div class="mix-stage">
      <div><i class="cover">${noteIcon}</i><i class="cover">${noteIcon}</i></div>
      <div class="no-i18n">
        <b class="cut">${splitArtistTitle(mix.from).title}</b><b class="cut">${splitArtistTitle(mix.to).title}</b>
      </div>
      <span class="mix-kind"><i></i>${kindText(mix)}</span>
    </div>
    <i class="mix-flash"></i>
  </div>`);
  const find = (selector: string) => [...drawn.querySelectorAll<HTMLElement>(selector)];
  const [glow, stage, kind, flash] = ['.mix-glow', '.mix-stage', '.mix-kind', '.mix-flash'].map(
    (part) => find(part)[0],
  );
  showCovers(drawn, mix);
  const [covers, titles, rings] = [find('.cover'), find('b'), find('.mix-ring')];
  return { drawn, glow, stage, kind, flash, covers, titles, rings };
}

interface Place {
  x?: number;
  y?: number;
  turn?: number;
  scale?: number;
  opacity?: number;
}

function put(part: HTMLElement | undefined, { x = 0, y = 0, turn = 0, scale = 1, opacity = 1 }: Place): void {
  if (!part) return;
  part.style.transform = `translate(${x}px, ${y}px) rotate(${turn}deg) scale(${scale})`;
  part.style.opacity = String(opacity);
}

/** Everything as it is some milliseconds after the beginning. */
function place(parts: ReturnType<typeof draw>, time: number): void {
  const { drawn, glow, stage, kind, flash, covers, titles, rings } = parts;
  const { clientWidth: width, clientHeight: height } = drawn;
  const size = 0.36 * Math.min(width, height);
  const since = time - IMPACT;
  const isBefore = since < 0;
  const approach = share(time / IMPACT) ** 3;
  const after = share(since / FLIGHT_ON);
  const flashing = isBefore ? 0 : share(1 - since / FLASH);
  const [start, meeting] = [0.62 * width, 0.38 * size];
  const distance = start - approach * (start - meeting);
  const oldX = isBefore ? -distance : -meeting - easeOut(after) * 0.6 * width;
  const newX = isBefore ? distance : meeting * (1 - easeOut(after));
  const bounce = 0.18 * Math.sin(Math.min(1, 1.6 * after) * Math.PI) * (1 - after);
  const shakes = !isBefore && since < SHAKE;

  drawn.style.setProperty('--size', `${size}px`);
  const presence = share(time / FADE_IN) * (1 - share((time - LENGTH + FADE_OUT) / FADE_OUT));
  drawn.style.opacity = String(presence);
  // The same cover and titles stand there already.
  byId('fsStage').style.opacity = String(1 - 0.85 * presence);
  put(stage, { x: shakes ? Math.sin((since / 1000) * 70) * 10 * (1 - since / SHAKE) : 0 });
  put(glow, { opacity: 0.35 + 0.4 * flashing });
  put(covers[0], {
    x: oldX,
    y: -after * size * 0.5,
    turn: -8 * approach - 40 * after,
    scale: 0.9 - 0.4 * after,
    opacity: 1 - after,
  });
  put(covers[1], {
    x: newX,
    turn: 8 * (isBefore ? approach : 1 - after),
    scale: isBefore ? 0.9 : 1 + bounce,
  });
  if (covers[1]) covers[1].style.boxShadow = `0 0 ${40 * flashing}px var(--accent)`;
  put(titles[0], { x: 0.8 * oldX, y: -30 * after, opacity: 1 - after });
  put(titles[1], { x: 0.8 * newX });
  put(kind, { scale: 0.8 + 0.2 * after, opacity: after });
  put(flash, { opacity: 0.55 * flashing });
  for (const [index, ring] of rings.entries()) {
    const spread = (since - RING_GAP * index) / RING;
    const shows = spread >= 0 && spread <= 1;
    ring.style.width = `${size + share(spread) * 1.1 * width}px`;
    ring.style.opacity = String(shows ? 0.7 * (1 - spread) : 0);
  }
}

export function showCollision(mix: MixEvent): void {
  stopCollision();
  const isWanted = readSettings('kavoron_fs_viz', { fs_mix_anim: true }).fs_mix_anim;
  if (!fullscreenShows() || !isSeen() || !isWanted || stillness.matches) return;
  const parts = draw(mix);
  layer = parts.drawn;
  byId('fsPlayer').append(layer);
  const startedAt = performance.now();
  const frame = () => {
    const time = performance.now() - startedAt;
    if (time >= LENGTH) return stopCollision();
    place(parts, time);
    nextFrame = requestAnimationFrame(frame);
  };
  frame();
}
