/** Where the server keeps its data, and the move to a second disk. */
import { joinFacts, t, tf } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import { fmtBytes } from './admin-formats';
import { button, meter } from './admin-parts';

export interface StorageStatus {
  /** Whether there is a second disk. */
  configured: boolean;
  /** False where nothing moves by itself. */
  auto: boolean;
  disks: { label: string; path: string; total: number; used: number; free: number }[];
  move?: {
    /** "waiting", "running", "error", "done"; anything else rests. */
    state: string;
    paused: boolean;
    current?: string;
    users_total?: number;
    users_done?: number;
    vods_total?: number;
    vods_done?: number;
    bytes?: number;
    error?: string;
    left_behind?: number;
  };
}

const shareOf = (part: number, whole: number) => (whole ? Math.round((part / whole) * 100) : 0);

function progressOf(move: NonNullable<StorageStatus['move']>) {
  const all = (move.users_total ?? 0) + (move.vods_total ?? 0);
  const done = (move.users_done ?? 0) + (move.vods_done ?? 0);
  return { counts: `${done}/${all}`, percent: all ? shareOf(done, all) : 100 };
}

function stateOf({ configured, auto, move }: StorageStatus): string {
  if (!configured) {
    return t('Nur eine Festplatte – zweite in kavoron_speicher.json eintragen (siehe LIES_MICH).');
  }
  if (move?.state === 'waiting') return t('Umzug startet gleich …');
  if (move?.state === 'running') {
    const begun = move.paused ? t('Pausiert') : `${t('Zieht um:')} ${move.current || '…'}`;
    return joinFacts(begun, progressOf(move).counts, `${fmtBytes(move.bytes ?? 0)} ${t('kopiert')}`);
  }
  if (move?.state === 'error') return `⚠️ ${t(move.error || 'Fehler')}`;
  if (move?.state === 'done') {
    const left = move.left_behind ?? 0;
    const rest = left > 0 && `${left} ${t('Dateien waren gerade in Benutzung – folgen automatisch')}`;
    return joinFacts(`✓ ${t('Alles auf der neuen Platte')}`, rest);
  }
  return auto ? '' : t('Automatischer Umzug ist aus („umziehen“: false)');
}

export function storageCard(storage: StorageStatus): Markup {
  const { configured, disks = [], move } = storage;
  const isMoving = configured && move?.state === 'running';
  return html`<section class="card stack no-i18n">
    <header class="adm-card-h"><h3 class="label">${t('Speicher')}</h3>${isMoving && button('pause', move.paused ? 'Fortsetzen' : 'Pause')}</header>
    ${disks.map(({ label, path, total, used, free }) => {
      const percent = shareOf(used, total);
      return html`<div class="adm-disk">
        <b>${t(label)}</b><span class="time">${tf('{0} frei', fmtBytes(free))} · ${percent} %</span>
        <small class="cut">${path}</small>${meter(percent)}
      </div>`;
    })}
    ${stateOf(storage) && html`<p class="hint" role="status">${stateOf(storage)}</p>`}
    ${isMoving && meter(progressOf(move).percent, false)}
  </section>`;
}
