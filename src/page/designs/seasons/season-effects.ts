/**
 * What moves across the page in a season: bats, snow, fireworks, petals and bunnies. All of it are animations of the
 * style sheet, so no script runs while they play; snow and petals fall as a few layers instead of one by one.
 */
import './season-effects.css';
import type { Season } from '../../../shared/season';
import { create, html, type Markup, render } from '../../ui/markup/markup';

const { random } = Math;
const between = (from: number, to: number) => from + random() * (to - from);
const times = (count: number, make: (index: number) => Markup) =>
  Array.from({ length: count }, (_, index) => make(index));

/** Style variables and properties, with the numbers short. */
const css = (values: Readonly<Record<string, string | number>>) =>
  Object.entries(values)
    .map(([name, value]) => `${name}:${typeof value === 'number' ? Number(value.toFixed(3)) : value}`)
    .join(';');
const seconds = (value: number) => `${value.toFixed(2)}s`;
/** Begins an animation somewhere in its course. */
const within = (length: number) => seconds(-random() * length);

interface Flight {
  symbol: string;
  name: 'bat' | 'bunny';
  /** In pixels a second, and the seconds out of sight between two crossings. */
  speed: number;
  pause: number;
  /** How much of its first crossing lies behind it. */
  begun?: number | undefined;
  style: Readonly<Record<string, string | number>>;
  /** In which direction the symbol must be mirrored. */
  mirrored: 'left' | 'right';
}

/** Crosses the window, and goes on out of sight until its pause is over. */
function flight({ symbol, name, speed, pause, begun, style, mirrored }: Flight): Markup {
  const direction = random() < 0.5 ? 'right' : 'left';
  const crossing = (innerWidth + 120) / speed;
  const cycle = crossing + pause;
  const travel = {
    ...style,
    '--crossings': cycle / crossing,
    'animation-duration': seconds(cycle),
    'animation-delay': begun === undefined ? within(cycle) : seconds(-begun * crossing),
  };
  const turned = direction === mirrored ? 'turned' : '';
  return html`<i class="season-figure ${name} to-${direction}" style="${css(travel)}"><b class="${turned}" style="animation-delay:${within(2)},${within(0.7)}">${symbol}</b></i>`;
}

const bat = (index: number) =>
  flight({
    symbol: '🦇',
    name: 'bat',
    mirrored: 'left',
    speed: 1.8 * between(40, 100),
    pause: between(2, 12),
    begun: index === 0 ? 0.3 : undefined,
    style: {
      top: `calc(40px + ${(45 * random()).toFixed(1)}vh)`,
      'font-size': `${between(22, 38).toFixed(1)}px`,
    },
  });

const bunny = (index: number) =>
  flight({
    symbol: '🐇',
    name: 'bunny',
    mirrored: 'right',
    speed: between(55, 90),
    pause: between(6, 20),
    begun: index === 0 ? 0.4 : undefined,
    style: { 'font-size': `${between(24, 34).toFixed(1)}px` },
  });

/** Falls by a window's height in each cycle. All that it holds is there twice, so that the fall has no seam. */
function fallingLayer(speed: number, items: readonly { y: number; markup: Markup }[]): Markup {
  const cycle = (innerHeight + 20) / (1.8 * speed);
  const placed = items.flatMap(({ y, markup }) =>
    [y / 2, 50 + y / 2].map((top) => html`<i style="top:${top.toFixed(2)}%">${markup}</i>`),
  );
  return html`<div class="season-fall" style="animation-duration:${seconds(cycle)},3.14s;animation-delay:${within(cycle)},${within(3)}">${placed}</div>`;
}

function flake() {
  const size = 2 * between(0.8, 3);
  const look = {
    left: `${(100 * random()).toFixed(2)}vw`,
    width: `${size.toFixed(1)}px`,
    opacity: between(0.35, 0.85),
  };
  return { y: 100 * random(), markup: html`<b class="flake" style="${css(look)}"></b>` };
}

const PETAL_COLORS = ['#ffc2dc', '#ffe3ef', '#fff6b0', '#d7f5c4', '#f3d1ff'];

function petal() {
  const look = {
    left: `${(100 * random()).toFixed(2)}vw`,
    width: `${between(6, 12).toFixed(1)}px`,
    opacity: between(0.55, 0.95),
    background: PETAL_COLORS[Math.floor(random() * PETAL_COLORS.length)] ?? '',
    'animation-delay': within(3.4),
  };
  return { y: 100 * random(), markup: html`<b class="petal" style="${css(look)}"></b>` };
}

const ROCKET_COLORS = ['#ffc94a', '#ff5f7e', '#7cf2ff', '#b48cff', '#7dff9a', '#ffffff', '#ff9a3c'];

function firework(color: string): Markup {
  const sparks = 16 + Math.floor(6 * random());
  const reach = between(60, 115);
  const cycle = between(5, 11);
  const place = {
    left: `${between(8, 92).toFixed(1)}%`,
    top: `${between(8, 40).toFixed(1)}%`,
    '--color': color,
    '--cycle': seconds(cycle),
    '--begun': within(cycle),
  };
  const spark = (index: number) => {
    const angle = (index / sparks) * 360 + between(0, 8);
    const distance = -reach * between(0.75, 1);
    return html`<i style="transform:rotate(${angle.toFixed(1)}deg) translateY(${distance.toFixed(1)}px)"></i>`;
  };
  // The sparks fly as one: single ones would cost the page time with each of its own frames.
  return html`<div class="season-firework" style="${css(place)}"><b></b><div>${times(sparks, spark)}</div></div>`;
}

const EFFECTS: Readonly<Record<Season, () => readonly Markup[]>> = {
  halloween: () => times(5, bat),
  xmas: () =>
    times(6, (layer) => fallingLayer(14 + ((layer + random()) / 6) * 30, Array.from({ length: 12 }, flake))),
  silvester: () => ROCKET_COLORS.map(firework),
  ostern: () => [
    ...times(4, (layer) =>
      fallingLayer(10 + ((layer + random()) / 4) * 20, Array.from({ length: 7 }, petal)),
    ),
    ...times(2, bunny),
  ],
};

/** Builds them once for each season. */
export function showEffects(season: Season | null): void {
  const former = document.getElementById('seasonFx');
  if (!season) {
    former?.remove();
    return;
  }
  if (former?.dataset['season'] === season) return;
  const layer =
    former ?? create(html`<div class="main-only no-i18n" id="seasonFx" aria-hidden="true"></div>`);
  layer.dataset['season'] = season;
  render(layer, html`${EFFECTS[season]()}`);
  if (!former) document.body.append(layer);
}
