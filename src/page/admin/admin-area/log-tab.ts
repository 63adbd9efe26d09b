/** What administrators have done, as the server has written it down. */
import { joinFacts, t } from '../../core/text';
import { html } from '../../ui/markup/markup';
import { type AdminDate, fmtDate } from './admin-formats';
import { reportTab } from './report-tab';

interface AuditEntry {
  ts: AdminDate;
  action: string;
  target?: string;
  email?: string;
  ip?: string;
}

export const logTab = reportTab<{ log: AuditEntry[] }>({
  key: 'log',
  label: 'Protokoll',
  path: '/api/adminx/log',
  build: () => ({
    draw: ({ log = [] }) => [
      log.length > 0
        ? html`<section class="card"><ul class="adm-audit no-i18n">${log.map(
            ({ ts, action, target, email, ip }) => html`<li>
              <time>${fmtDate(ts)}</time>
              <div><b>${joinFacts(t(action), target)}</b><small>${email || '–'} · ${ip}</small></div>
            </li>`,
          )}</ul></section>`
        : html`<section class="card"><p class="adm-empty">Noch keine Einträge.</p></section>`,
    ],
  }),
});
