/** Whether the lamps are reached, and how fast, as the connection pane tells while it is open. */
import { t, tf } from '../../core/text';
import { redrawText } from '../../ui/markup/redraw';
import { lights } from './studio-state';

function stateOfOutput(): string {
  const { status, cfg } = lights();
  if (!status.connected) return `○ ${status.error || t('Nicht verbunden')}`;
  const connected = `● ${t('Verbunden')}`;
  return cfg.iface.type === 'none' ? connected : `${connected} · ${tf('{0} Bilder/s', status.fps)}`;
}

/** To be called now and then, and when the state has changed. */
export function drawOutputLine(): void {
  const line = document.getElementById('liConnSt');
  if (!line) return;
  redrawText(line, stateOfOutput());
  line.className = lights().status.connected ? 'li-good' : 'li-warn';
}
