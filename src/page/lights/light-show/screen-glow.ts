/** The window's rim glows with the lamps, for those who have none or sit in front of the screen. */
import './screen-glow.css';
import { paletteOf } from '../light-core/palettes';
import { rig } from './show-rig';

const ID = 'liGlow';

/** The sum of what the lamps show, and the brightest of them; undefined without lamps. */
function lampGlow() {
  const sum = { r: 0, g: 0, b: 0, dim: 0 };
  let lamps = 0;
  for (const { id, k, off } of rig.settings.fixtures) {
    if (off || k === 'fog' || k === 'laser') continue;
    for (const { dim, r, g, b } of rig.heads.get(id) ?? []) {
      lamps++;
      sum.r += r * dim;
      sum.g += g * dim;
      sum.b += b * dim;
      sum.dim = Math.max(sum.dim, dim);
    }
  }
  return lamps > 0 ? sum : undefined;
}

/** Without lamps the bars take turns with the palette's colours, and the beat pulses. */
function beatGlow() {
  const { playing, beatNo, phase } = rig.music;
  const colors = paletteOf(rig);
  const [r, g, b] = colors.at(Math.floor(beatNo / 4) % colors.length) ?? [0, 0, 0];
  const dim = playing ? 0.4 + 0.6 * (1 - phase) ** 1.6 : 0.3;
  return { r, g, b, dim };
}

export function drawGlow(): void {
  const { on, show, glow } = rig.settings;
  const isStudioOpen = document.body.classList.contains('li-open');
  let rim = document.getElementById(ID);
  if (!on || !show || !glow || rig.manual.blackout || isStudioOpen) {
    rim?.remove();
    return;
  }
  if (!rim) {
    rim = document.createElement('div');
    rim.id = ID;
    document.body.append(rim);
  }
  const { r, g, b, dim } = lampGlow() ?? beatGlow();
  const full = 255 / Math.max(r, g, b, 0.001);
  const color = [r, g, b].map((value) => Math.trunc(value * full)).join(' ');
  const opacity = (0.12 + 0.5 * dim).toFixed(2);
  const [blur, spread] = [Math.round(40 + 70 * dim), Math.round(2 + 8 * dim)];
  rim.style.boxShadow = `inset 0 0 ${blur}px ${spread}px rgb(${color} / ${opacity})`;
}
