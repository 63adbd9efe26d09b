/** How the server is: people, downloads, storage, load and errors at a glance. */
import { joinFacts, t, tf } from '../../core/text';
import { once } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { api } from '../administrators/admin-session';
import { tellOutcome } from './admin-dialog';
import { type AdminDate, bareName, fmtBytes, fmtDate, fmtDur } from './admin-formats';
import { row, section, tile } from './admin-parts';
import { openDownloads } from './downloads-dialog';
import { reportTab } from './report-tab';
import { type StorageStatus, storageCard } from './storage-card';

interface AdminDashboard {
  users: { total: number; new_7d: number; active_24h: number };
  downloads_24h: number | null;
  jobs: {
    filename?: string;
    playlist?: string;
    user: string;
    phase?: string;
    queue_position: number;
    progress?: number;
  }[];
  download_queue: number;
  library: { bytes: number; files: number };
  db_bytes: number;
  disk?: { total: number; used: number; free: number };
  /** A percentage; null where the server can't measure it. */
  cpu: number | null;
  threads: number;
  ram?: { percent: number; total: number };
  proc_ram: number;
  uptime_s: number;
  python: string;
  os: string;
  /** Requests in each minute of the last hour. */
  req_history: number[];
  /** Of the last requests: how many there were, how many came without a visitor's address, and from where. */
  ip_check?: { total: number; localhost: number; peer: string };
  storage?: StorageStatus;
  sub_jobs?: { queued: number; assigned: number };
  subservers: {
    name: string;
    owner: string;
    online: boolean;
    jobs_completed: number;
    speed_mbps: number;
    last_seen: AdminDate;
  }[];
  errors: { ts: AdminDate; status: number; path: string; error?: string; trace?: string }[];
}

function tiles(report: Partial<AdminDashboard>): Markup {
  const {
    users,
    jobs = [],
    download_queue: queue = 0,
    library,
    disk,
    cpu,
    ram,
    req_history: history = [],
  } = report;
  const running = [tf('{0} laufen gerade', jobs.length), ...(queue > 0 ? [tf('{0} warten', queue)] : [])];
  const full = disk && Math.round((disk.used / disk.total) * 100);
  const average = Math.round(history.reduce((sum, count) => sum + count, 0) / 60);
  return html`<div class="adm-tiles">
    ${tile({
      label: 'Nutzer',
      value: users?.total ?? '–',
      sub: tf('+{0} in 7 Tagen · {1} aktiv (24 Std)', users?.new_7d ?? 0, users?.active_24h ?? 0),
    })}
    ${tile({
      label: 'Downloads (24 Std)',
      value: report.downloads_24h ?? '–',
      sub: running.join(' · '),
      click: { action: 'downloads', tip: 'Wer hat was geladen?' },
    })}
    ${tile({
      label: 'Bibliotheken',
      value: fmtBytes(library?.bytes),
      sub: tf('{0} Titel · DB {1}', library?.files ?? 0, fmtBytes(report.db_bytes)),
    })}
    ${tile({
      label: 'Festplatte',
      value: disk ? tf('{0} frei', fmtBytes(disk.free)) : '–',
      percent: full,
      ...(disk && { sub: tf('{0} % belegt von {1}', full ?? 0, fmtBytes(disk.total)) }),
    })}
    ${
      typeof cpu === 'number'
        ? tile({ label: 'CPU', value: `${cpu} %`, sub: tf('{0} Threads', report.threads ?? 0), percent: cpu })
        : tile({ label: 'CPU / RAM', value: '–', sub: 'pip install psutil' })
    }
    ${
      ram &&
      tile({
        label: 'Arbeitsspeicher',
        value: `${ram.percent} %`,
        percent: ram.percent,
        sub: tf('Kavoron: {0} · gesamt {1}', fmtBytes(report.proc_ram), fmtBytes(ram.total)),
      })
    }
    ${tile({
      label: 'Läuft seit',
      value: fmtDur(report.uptime_s ?? 0),
      sub: `Python ${report.python ?? '–'} · ${report.os ?? '–'}`,
    })}
    ${tile({ label: 'Anfragen', value: tf('{0}/min', history.at(-1) ?? 0), sub: tf('{0}/min im Schnitt (1 Std)', average) })}
  </div>`;
}

/** So many requests are enough to judge by. */
const JUDGED = 20;

function addressWarning({ total, localhost, peer }: NonNullable<AdminDashboard['ip_check']>): Markup | false {
  if (total <= JUDGED || localhost / total <= 0.5) return false;
  const share = Math.round((100 * localhost) / total);
  return html`<section class="card adm-warning no-i18n">
    <h3>${t('Echte IP-Adressen kommen nicht an')}</h3>
    <p>${tf('{0} % der letzten Anfragen kommen ohne echte Besucher-IP an', share)}${peer && ` (${tf('von {0}', peer)})`}. ${t('Dann laufen sie nicht über Caddy oder der Proxy schickt kein')} <code>X-Forwarded-For</code>. ${t('Im Caddyfile')} <code>reverse_proxy 127.0.0.1:7432</code> ${t('eintragen. Läuft der Proxy auf einem anderen Rechner im Internet, dessen IP in')} <code>KAVORON_PROXY_IPS</code> ${t('setzen.')}</p>
  </section>`;
}

const WIDTH = 600;
const HEIGHT = 70;

function sparkline(history: readonly number[]): Markup {
  const most = Math.max(5, ...history);
  const steps = Math.max(1, history.length - 1);
  const points = history
    .map((count, index) => `${((index / steps) * WIDTH).toFixed(1)},${(66 - (count / most) * 60).toFixed(1)}`)
    .join(' ');
  return html`<section class="card">
    <header class="adm-card-h"><h3 class="label">Anfragen pro Minute · letzte Stunde</h3><span class="time">max. ${most}</span></header>
    <svg class="adm-spark" viewBox="0 0 ${WIDTH} ${HEIGHT}" preserveAspectRatio="none" aria-hidden="true">
      <polygon points="0,${HEIGHT} ${points} ${WIDTH},${HEIGHT}" /><polyline points="${points}" />
    </svg>
  </section>`;
}

function jobRow({
  filename,
  playlist,
  user,
  phase,
  queue_position: place,
  progress = 0,
}: AdminDashboard['jobs'][number]) {
  const state = phase ? t(phase) : place > 0 ? tf('wartet (Platz {0})', place) : '';
  return row({
    dot: 'on',
    title: (filename && bareName(filename)) || playlist || '…',
    lines: [joinFacts(user, state)],
    buttons: [html`<span class="time">${progress} %</span>`],
  });
}

function serverRow(server: AdminDashboard['subservers'][number]) {
  const { name, owner, online, jobs_completed: jobs, speed_mbps: speed, last_seen: seen } = server;
  const facts = [owner, tf('{0} Aufträge', jobs)];
  if (speed > 0) facts.push(`${Math.round(speed)} Mbit/s`);
  if (!online) facts.push(tf('zuletzt {0}', fmtDate(seen)));
  return row({ dot: online ? 'on' : '', title: name, lines: [joinFacts(...facts)] });
}

export const dashboardTab = reportTab<AdminDashboard>({
  key: 'dash',
  label: 'Übersicht',
  path: '/api/adminx/dashboard',
  isLive: true,
  waiting: 'Lade Übersicht …',

  build(load) {
    let isPaused = false;
    return {
      draw(report) {
        const { storage, jobs = [], subservers = [], sub_jobs: waiting, errors = [] } = report;
        isPaused = storage?.move?.paused ?? false;
        const isBusy = waiting && waiting.queued + waiting.assigned > 0;
        return [
          tiles(report),
          report.ip_check !== undefined && addressWarning(report.ip_check),
          storage !== undefined && storageCard(storage),
          sparkline(report.req_history ?? []),
          section({ title: 'Laufende Downloads', rows: jobs.map(jobRow), empty: 'Gerade keine.' }),
          section({
            title: 'Sub-Server',
            rows: subservers.map(serverRow),
            empty: 'Keine Sub-Server.',
            ...(isBusy && { aside: tf('{0} wartend · {1} in Arbeit', waiting.queued, waiting.assigned) }),
          }),
          section({
            title: 'Server-Fehler (seit Start)',
            empty: 'Keine Fehler 👍',
            rows: errors.map(
              ({ ts, status, path, error, trace }) => html`<li class="adm-r adm-error no-i18n">
                <b>${fmtDate(ts)} · ${status} · ${path}</b>
                ${error && html`<pre class="adm-log">${[error, trace].filter(Boolean).join('\n')}</pre>`}
              </li>`,
            ),
          }),
        ];
      },
      actions: {
        downloads: () => void openDownloads(),
        pause: (call) =>
          once(call, async () => {
            const reply = await api('/api/adminx/storage', { json: { pause: !isPaused } });
            if (reply.ok) await load();
            else tellOutcome(reply, '');
          }),
      },
    };
  },
});
