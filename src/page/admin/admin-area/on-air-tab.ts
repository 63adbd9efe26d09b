/** The administrators' view of the live broadcasts: DJs' websites, who is live, recordings, and who may not go live. */
import { route } from '../../core/request';
import { isolated, joinFacts, t, tf, withDecimalMark } from '../../core/text';
import { type ActionCall, isSecondClick, once } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { api } from '../administrators/admin-session';
import { modal, tellOutcome } from './admin-dialog';
import { type AdminDate, fmtDate, fmtTime } from './admin-formats';
import { button, row, section } from './admin-parts';
import { reportTab } from './report-tab';

interface DjWebsiteEntry {
  id: number | string;
  /** Under which the DJ plays, and the account's own. */
  name: string;
  user_name: string;
  email: string;
  website: string;
  at: AdminDate;
  status: 'pending' | 'approved' | 'rejected';
  /** Why it was rejected. */
  note?: string;
  blocked: boolean;
}
interface LiveStreamEntry {
  id: number | string;
  name: string;
  title?: string;
  viewers?: number;
  started: number;
  obs: boolean;
  screen: boolean;
  cam: boolean;
}
interface RecordingEntry {
  id: number | string;
  name: string;
  title?: string;
  started: AdminDate;
  /** In seconds, and in bytes. */
  duration?: number;
  size?: number;
  views?: number;
  keep: boolean;
  shared: boolean;
}
interface ObsReceiverStatus {
  state: string;
  port: number;
  dir: string;
  log?: string[];
}
interface OnAirAdminReport {
  items: DjWebsiteEntry[];
  live: LiveStreamEntry[];
  max_live: number;
  encoder: string;
  vods?: RecordingEntry[];
  vod_bytes?: number;
  vod_days: number;
  vod_max_gb?: number;
  obs?: ObsReceiverStatus;
}

const RECEIVER_PAGE = 'https://github.com/bluenviron/mediamtx';
const RECEIVER_STATES: Readonly<Record<string, string>> = {
  running: '✓ läuft',
  starting: 'startet …',
  missing: 'nicht eingerichtet',
  busy: 'Port belegt',
  crashed: 'abgestürzt – startet neu',
  error: 'Fehler',
  off: 'aus',
};

const gigabytes = (bytes = 0, digits = 2) => withDecimalMark((bytes / 1e9).toFixed(digits));

/** DJs write what they like: only an address of the web becomes a link. */
function websiteLink(website: string): Markup | string {
  const address =
    /^[a-z][a-z\d+.-]*:/i.test(website) && !/^[^/]+:\d/.test(website) ? website : `https://${website}`;
  const shown = website.replace(/^https?:\/\//i, '');
  return /^https?:\/\//i.test(address) && URL.canParse(address)
    ? html`<a href="${address}" target="_blank" rel="noreferrer noopener">${shown}</a>`
    : website;
}

const receiverCard = ({
  state,
  port,
  dir,
  log = [],
}: ObsReceiverStatus): Markup => html`<section class="card stack">
  <header class="adm-card-h"><h3 class="label">${t('OBS-Empfang')}</h3><span>${t(Object.hasOwn(RECEIVER_STATES, state) ? (RECEIVER_STATES[state] ?? state) : state)}</span></header>
  <p class="hint no-i18n">${
    state === 'running'
      ? html`${t('DJs senden aus OBS an')} <b>${t('rtmp://<deine Domain>/live')}</b> ${tf('(Port {0}). Kavoron prüft den Stream-Schlüssel und packt den Strom nur um – kein Umrechnen.', String(port))}`
      : html`${t('MediaMTX herunterladen')} (<a href="${RECEIVER_PAGE}" target="_blank" rel="noreferrer noopener">${RECEIVER_PAGE.replace('https://', '')}</a> → Releases → windows_amd64.zip) ${t('und')} <b>mediamtx.exe</b> ${t('nach')} <b>${dir}</b> ${tf('legen – Kavoron startet es dann selbst. Port {0} (TCP) in der Windows-Firewall und beim Hoster/Router freigeben.', String(port))}`
  }</p>
  ${log.length > 0 && html`<details><summary>${t('Protokoll')}</summary><pre class="adm-log">${log.join('\n')}</pre></details>`}
</section>`;

const ask = (title: string, okText: string, text: string, name: string, more?: Markup) =>
  modal({
    title: t(title),
    okText,
    danger: true,
    html: html`<p class="no-i18n">${tf(text, name)}</p>${more}`,
  });

type Listed = DjWebsiteEntry | LiveStreamEntry | RecordingEntry;
/** What a button does: the question, if there is one, and the request for an answer of "OK". */
const ACTIONS: Readonly<
  Record<string, (item: Listed) => Promise<{ path: string; json?: object } | undefined>>
> = {
  approve: async ({ id }) => ({ path: route`/api/adminx/onair/website/${id}`, json: { action: 'approve' } }),
  reject: async ({ id, name }) => {
    const text = 'Die Webseite von {0} wird nicht angezeigt. Optional ein Hinweis für den DJ:';
    const field = html`<input class="field" name="note" maxlength="200" placeholder="${t('z. B. Bitte nur die eigene DJ-Seite eintragen')}" />`;
    const values = await ask('Webseite ablehnen?', 'Ablehnen', text, name, field);
    return (
      (values && {
        path: route`/api/adminx/onair/website/${id}`,
        json: { action: 'reject', note: values['note'] },
      }) ??
      undefined
    );
  },
  stop: async ({ id, name }) => {
    const text = 'Der Stream von {0} wird sofort beendet. Er kann danach wieder live gehen.';
    const isSure = await ask('Live-Stream beenden?', 'Ja', text, name);
    return isSure ? { path: route`/api/adminx/onair/stop/${id}` } : undefined;
  },
  block: async ({ id, name }) => {
    const text =
      '{0} kann danach nicht mehr live gehen, bis du die Sperre aufhebst. Ein laufender Stream wird beendet.';
    const isSure = await ask('Für On Air sperren?', 'Ja', text, name);
    return isSure ? { path: route`/api/adminx/onair/block/${id}`, json: { on: true } } : undefined;
  },
  unblock: async ({ id }) => ({ path: route`/api/adminx/onair/block/${id}`, json: { on: false } }),
  vdel: async (item) => {
    const text = '„{0}“ wird endgültig gelöscht – auch ein geteilter Link funktioniert dann nicht mehr.';
    const title = ('title' in item && item.title) || t('Live-Set');
    const isSure = await ask('Aufzeichnung löschen?', 'Löschen', text, title);
    return isSure ? { path: route`/api/adminx/onair/vod/${item.id}/delete` } : undefined;
  },
};

export const onAirTab = reportTab<OnAirAdminReport>({
  key: 'onair',
  label: 'On Air',
  path: '/api/adminx/onair',
  missing: 'Der Server kennt On Air noch nicht – bitte kavoron_onair hochladen und den Server neu starten.',

  build(load) {
    /** What the buttons' places mean. */
    let listed: Listed[] = [];

    const act = (action: string, label: string, item: Listed, danger = false) => {
      listed.push(item);
      return button(`${action} ${listed.length - 1}`, label, { danger });
    };

    const liveRow = (stream: LiveStreamEntry) => {
      const { name, title, viewers = 0, started, obs, screen, cam } = stream;
      const facts = [tf('{0} Zuschauer', viewers), tf('seit {0} Uhr', fmtTime(started))];
      if (obs) facts.push(t('über OBS'));
      if (!obs && screen) facts.push(t('Bildschirm'));
      if (!obs && cam) facts.push(t('Kamera'));
      return row({
        dot: 'on',
        title: joinFacts(name, title),
        lines: [facts.join(' · ')],
        buttons: [act('stop', 'Beenden', stream, true), act('block', 'Sperren', stream, true)],
      });
    };

    const recordingRow = (recording: RecordingEntry) => {
      const { name, title, started, duration = 0, size, views = 0, keep, shared } = recording;
      const facts = [
        fmtDate(started),
        tf('{0} Min.', Math.round(duration / 60)),
        tf('{0} GB', gigabytes(size)),
      ];
      facts.push(tf('{0} Aufrufe', views));
      if (keep) facts.push(`📌 ${t('behalten')}`);
      if (shared) facts.push(`🔗 ${t('öffentlich')}`);
      return row({
        title: joinFacts(name, title || t('Live-Set')),
        lines: [facts.join(' · ')],
        buttons: [act('vdel', 'Löschen', recording, true)],
      });
    };

    const checkedRow = (dj: DjWebsiteEntry) => {
      const isApproved = dj.status === 'approved';
      const outcome = isApproved
        ? `✓ ${t('freigegeben')}`
        : `✕ ${t('abgelehnt')}${dj.note ? ` – ${isolated(dj.note)}` : ''}`;
      return row({
        title: html`${isolated(dj.name)} · ${websiteLink(dj.website)}`,
        lines: [`${outcome} · ${fmtDate(dj.at)}`],
        buttons: [
          isApproved ? act('reject', 'Zurückziehen', dj, true) : act('approve', 'Doch freigeben', dj),
        ],
      });
    };

    function draw(report: Partial<OnAirAdminReport>): readonly (Markup | false)[] {
      listed = [];
      const { items = [], live = [], vods, obs } = report;
      const toCheck = items.filter(({ status }) => status === 'pending');
      const checked = items.filter(({ status, website }) => status !== 'pending' && website);
      const blocked = items.filter((dj) => dj.blocked);
      const encoder = report.encoder || t('fehlt (ffmpeg mit H.264 nötig)');
      const kept = [
        tf('Belegt: {0} GB', gigabytes(report.vod_bytes, 1)),
        tf('Sets bleiben {0} Tage (außer „behalten“)', report.vod_days ?? 0),
        ...(report.vod_max_gb ? [tf('höchstens {0} GB', report.vod_max_gb)] : []),
        t('Ordner kavoron_onair_vod'),
      ];
      return [
        section({
          title: 'Webseiten prüfen',
          aside: toCheck.length,
          empty: 'Keine Webseiten zu prüfen.',
          hint: t(
            'DJs tragen ihre Webseite im On Air Manager ein. Sie erscheint im DJ-Profil erst, wenn du sie hier freigibst. Bitte vorher öffnen und prüfen.',
          ),
          rows: toCheck.map((dj) =>
            row({
              dot: '',
              title: html`${isolated(dj.name)} · ${websiteLink(dj.website)}`,
              lines: [joinFacts(dj.user_name, dj.email, fmtDate(dj.at))],
              buttons: [act('approve', 'Freigeben', dj), act('reject', 'Ablehnen', dj, true)],
            }),
          ),
        }),
        section({
          title: 'Gerade live',
          aside: live.length,
          empty: 'Niemand ist live.',
          rows: live.map(liveRow),
          hint: `${tf('Höchstens {0} DJs gleichzeitig', report.max_live ?? 0)} · ${tf('Encoder: {0}', encoder)}`,
        }),
        vods !== undefined &&
          section({
            title: 'Aufzeichnungen',
            aside: vods.length,
            empty: 'Noch keine Aufzeichnungen.',
            hint: kept.join(' · '),
            rows: vods.map(recordingRow),
          }),
        obs !== undefined && receiverCard(obs),
        section({
          title: 'Bereits geprüft',
          aside: checked.length,
          empty: 'Noch nichts geprüft.',
          rows: checked.map(checkedRow),
        }),
        blocked.length > 0 &&
          section({
            title: 'Gesperrt für On Air',
            aside: blocked.length,
            rows: blocked.map((dj) =>
              row({ title: dj.name, lines: [dj.email], buttons: [act('unblock', 'Entsperren', dj)] }),
            ),
          }),
      ];
    }

    const run = (action: string) => (call: ActionCall) =>
      once(call, async () => {
        // By the second click the next one may lie there.
        const item = isSecondClick(call) ? undefined : listed[call.index];
        const request = item && (await ACTIONS[action]?.(item));
        if (!request) return;
        const { path, ...body } = request;
        const reply = await api(path, { method: 'POST', ...body });
        tellOutcome(reply, 'Erledigt');
        if (!reply.unanswered) await load();
      });
    return {
      draw,
      actions: Object.fromEntries(Object.keys(ACTIONS).map((action) => [action, run(action)])),
    };
  },
});
