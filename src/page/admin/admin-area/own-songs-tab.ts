/** The songs that users have published, as administrators see them: reports, storage, and who may upload. */
import { page } from '../../core/page';
import { route } from '../../core/request';
import { grouped, isolated, joinFacts, t, tf, withDecimalMark } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { playUploads } from '../../music/uploads/upload-playback';
import { type ActionCall, isSecondClick, once } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { api } from '../administrators/admin-session';
import { modal, tellOutcome } from './admin-dialog';
import { fmtDate, typedNumber } from './admin-formats';
import { button, row, section } from './admin-parts';
import { reportTab } from './report-tab';

interface AdminUpload extends Omit<UploadRecord, 'status'> {
  status: UploadRecord['status'] | 'removed';
  reports?: number;
  report_list?: { reason: string; note?: string; by?: string }[];
  orig_name?: string;
}
interface UploadLimitEntry {
  user_id: number;
  name?: string;
  blocked: boolean;
  /** Null for the usual storage. */
  quota_mb: number | null;
}
interface UploadAdminReport {
  items: AdminUpload[];
  /** So many people's reports hide a song. */
  hide_after: number;
  bytes: number;
  count: number;
  quota_mb: number;
  max_mb: number;
  dir: string;
  limits: UploadLimitEntry[];
}

const REASONS: Readonly<Record<string, string>> = {
  copyright: 'fremder Song',
  inappropriate: 'anstößig',
  spam: 'Spam',
  other: 'Sonstiges',
};
const MOST_REMOVED = 30;

const titleOf = ({ artist, title }: AdminUpload) => [artist, title].filter(Boolean).map(isolated).join(' – ');
const origin = ({ uploader, created }: AdminUpload) => joinFacts(uploader.name, fmtDate(created));

function factsOf(song: AdminUpload): string {
  const { duration, size = 0, plays, likes, orig_name: file } = song;
  const facts = [
    tf('{0} Min.', Math.round(duration / 6) / 10),
    tf('{0} MB', withDecimalMark((size / 2 ** 20).toFixed(1))),
    `▶ ${grouped(plays)}`,
    `♥ ${grouped(likes)}`,
  ];
  return `${origin(song)} · ${joinFacts(...facts, file)}`;
}

function reportsOf({ status, reports = 0, report_list: list = [] }: AdminUpload): Markup {
  const told = list.map(({ reason, note, by }) => {
    const label = Object.hasOwn(REASONS, reason) ? t(REASONS[reason] ?? '') : reason;
    return `${label}${note ? ` („${isolated(note)}“)` : ''} – ${isolated(by || '?')}`;
  });
  const hidden = status === 'hidden' ? `${t('ausgeblendet')} · ` : '';
  return html`<span class="adm-warn" dir="auto">${hidden}${tf('{0} Meldung(en):', reports)} ${told.join(' · ')}</span>`;
}

export const ownSongsTab = reportTab<UploadAdminReport>({
  key: 'songs',
  label: 'Eigene Songs',
  path: '/api/adminx/uploads',
  missing:
    'Der Server kennt eigene Songs noch nicht – bitte kavoron_uploads hochladen und den Server neu starten.',

  build(load) {
    let songs: readonly AdminUpload[] = [];
    let limits: readonly UploadLimitEntry[] = [];
    let usualQuota = 0;

    const songRow = (song: AdminUpload) => {
      const place = songs.indexOf(song);
      const isReported = song.status === 'hidden' || (song.reports ?? 0) > 0;
      return row({
        dot: song.status === 'hidden' ? '' : 'on',
        title: titleOf(song),
        lines: [
          html`<button type="button" class="adm-link" data-click="listen ${place}">▶ ${t('anhören')}</button> · ${factsOf(song)}`,
          isReported && reportsOf(song),
        ],
        buttons: [
          isReported && button(`restore ${place}`, 'Freigeben'),
          button(`remove ${place}`, 'Entfernen', { danger: true }),
          isReported && button(`block ${place}`, 'Uploader sperren', { danger: true }),
        ],
      });
    };

    const limitRow = (limit: UploadLimitEntry, index: number) => {
      const { user_id: id, name, blocked, quota_mb: quota } = limit;
      const facts = [
        blocked && `⛔ ${t('darf nicht hochladen')}`,
        quota !== null && tf('{0} MB Speicher', quota),
      ];
      return row({
        title: name || `#${id}`,
        lines: [joinFacts(...facts)],
        buttons: [button(`limit ${index}`, 'Ändern')],
      });
    };

    function draw(report: Partial<UploadAdminReport>): readonly (Markup | false)[] {
      songs = report.items ?? [];
      limits = report.limits ?? [];
      usualQuota = report.quota_mb ?? 0;
      const isReported = ({ status, reports = 0 }: AdminUpload) =>
        status === 'hidden' || (status === 'public' && reports > 0);
      const reported = songs.filter(isReported);
      const online = songs.filter((song) => song.status === 'public' && !isReported(song));
      const removed = songs.filter(({ status }) => status === 'removed').slice(0, MOST_REMOVED);
      const storage = [
        tf(
          'Belegt: {0} GB in {1} Songs',
          withDecimalMark(((report.bytes ?? 0) / 1e9).toFixed(2)),
          report.count ?? 0,
        ),
        tf('{0} MB pro Nutzer, höchstens {1} MB pro Datei', usualQuota, report.max_mb ?? 0),
        tf('Ordner {0}', report.dir?.split(/[\\/]/).at(-1) ?? ''),
      ];
      return [
        section({
          title: 'Gemeldet',
          aside: reported.length,
          empty: 'Nichts gemeldet. 👍',
          hint: tf(
            'Nach {0} Meldungen verschiedener Nutzer wird ein Song automatisch ausgeblendet, bis du entscheidest. „Freigeben“ löscht die Meldungen.',
            report.hide_after ?? 0,
          ),
          rows: reported.map(songRow),
        }),
        section({
          title: 'Online',
          aside: online.length,
          empty: 'Noch keine eigenen Songs.',
          hint: storage.join(' · '),
          rows: online.map(songRow),
        }),
        section({
          title: 'Speicher & Sperren',
          aside: limits.length,
          empty: 'Alle Nutzer haben den Standard.',
          hint: t(
            'Speicher pro Nutzer erhöhen oder jemanden vom Hochladen sperren: in der Liste „Ändern“ oder bei einem gemeldeten Song „Uploader sperren“.',
          ),
          rows: limits.map(limitRow),
        }),
        removed.length > 0 &&
          section({
            title: 'Entfernt',
            aside: removed.length,
            rows: removed.map((song) => row({ title: titleOf(song), lines: [origin(song)] })),
          }),
      ];
    }

    async function finish(path: string, json?: object): Promise<void> {
      const reply = await api(path, { method: 'POST', ...(json && { json }) });
      tellOutcome(reply, 'Erledigt');
      if (!reply.unanswered) await load();
    }

    async function setLimit(user: { id: number; name?: string }, blocks: boolean): Promise<void> {
      const known = limits.find(({ user_id: id }) => String(id) === String(user.id));
      const title = t(blocks ? 'Uploader sperren' : 'Speicher & Sperre');
      const values = await modal({
        title: [title, user.name].filter(Boolean).join(' – '),
        okText: 'Speichern',
        danger: blocks,
        html: html`<label class="option"><input type="checkbox" class="check" name="blocked" ${(blocks || known?.blocked) && html`checked`} /> <span>${t('darf keine Songs mehr hochladen')}</span></label>
          <label class="stack"><span class="label no-i18n">${tf('Speicher in MB (leer = Standard {0} MB):', String(usualQuota))}</span>
          <input class="field" name="quota" inputmode="numeric" value="${known?.quota_mb ?? ''}" /></label>`,
      });
      if (!values) return;
      const quota = typedNumber(String(values['quota']));
      await finish('/api/adminx/uploads/limit', {
        user_id: Number(user.id),
        blocked: values['blocked'],
        quota_mb: Number.isFinite(quota) ? quota : null,
      });
    }

    const withSong = (work: (song: AdminUpload) => Promise<void>) => (call: ActionCall) =>
      once(call, async () => {
        const song = songs[call.index];
        // By the second click the next song may lie there.
        if (song && !isSecondClick(call)) await work(song);
      });

    return {
      draw,
      actions: {
        listen: ({ index }) => {
          const song = songs[index];
          if (song) playUploads([song as UploadRecord], 0);
          else page.showToast(t('Fehler'));
        },
        restore: withSong(({ id }) => finish(route`/api/adminx/uploads/${id}/restore`)),
        remove: withSong(async ({ id, title }) => {
          const isSure = await modal({
            title: t('Song entfernen?'),
            okText: 'Entfernen',
            danger: true,
            html: html`<p class="no-i18n">${tf('„{0}“ verschwindet von der Startseite, die Datei wird gelöscht. Kopien in Bibliotheken anderer bleiben.', title)}</p>`,
          });
          if (isSure) await finish(route`/api/adminx/uploads/${id}/remove`);
        }),
        block: withSong(({ uploader }) => setLimit(uploader, true)),
        limit: (call) =>
          once(call, async () => {
            const { user_id: id, name = '' } = limits[call.index] ?? {};
            if (id !== undefined) await setLimit({ id, name }, false);
          }),
      },
    };
  },
});
