/** What goes out to the lamps, as the connection pane shows it while it is open. */
import { t, tf } from '../../../core/text';
import { html } from '../../../ui/markup/markup';
import { redrawText } from '../../../ui/markup/redraw';
import { frames, output } from '../../light-show/lamp-output';
import { rig } from '../../light-show/show-rig';

const [WIDTH, HEIGHT] = [368, 70];
/** Of two channels each. */
const BAR = 2;

export const outputMonitor = html`<canvas id="liMon" width="${WIDTH}" height="${HEIGHT}"></canvas>`;

function outputLine(): string {
  const { status } = output;
  if (!status.connected) return `○ ${status.error || t('Nicht verbunden')}`;
  const rate = rig.settings.iface.type !== 'none' && ` · ${tf('{0} Bilder/s', status.fps)}`;
  return `● ${t('Verbunden')}${rate || ''}`;
}

/** To be called now and then, and when the state has changed. */
export function drawOutputLine(): void {
  const line = document.getElementById('liOut');
  if (!line) return;
  redrawText(line, outputLine());
  line.className = output.status.connected ? 'li-good' : 'li-warn';
}

/** The first channels of the first universe as bars. */
export function drawMonitor(): void {
  const monitor = document.getElementById('liMon');
  const context = monitor instanceof HTMLCanvasElement && monitor.getContext('2d');
  if (!context) return;
  context.clearRect(0, 0, WIDTH, HEIGHT);
  context.fillStyle = getComputedStyle(context.canvas).color;
  for (let x = 0; x < WIDTH; x += BAR) {
    const height = (Math.max(frames[x] ?? 0, frames[x + 1] ?? 0) / 255) * (HEIGHT - 2);
    context.fillRect(x, HEIGHT - height, BAR, height);
  }
}
