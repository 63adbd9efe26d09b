/** Who has downloaded what, by user and by where it came from. */
import { lacksRoute, type Reply } from '../../core/request';
import { joinFacts, t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { handleActions } from '../../ui/markup/actions';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawParts } from '../../ui/markup/redraw';
import { api } from '../administrators/admin-session';
import { modal } from './admin-dialog';
import { type AdminDate, bareName, fmtDate } from './admin-formats';
import { button, loading, segments } from './admin-parts';

interface DownloadsReport {
  total: number;
  users: { id: number; name: string; n: number; last: AdminDate; sources: Record<string, number> }[];
  recent: { filename: string; name: string; source: string; created_at: AdminDate }[];
}

const PERIODS = [
  [24, '24 Std'],
  [168, '7 Tage'],
  [720, '30 Tage'],
] as const;
/** The server tells no more of them. */
const MOST_RECENT = 400;
const SOURCES: Readonly<Record<string, string>> = {
  main: 'Server',
  phone_transfer: 'vom Handy',
  live_mithoeren: 'beim Mithören',
};
const sourceName = (key: string) =>
  Object.hasOwn(SOURCES, key) ? t(SOURCES[key] ?? key) : tf('Helfer: {0}', key);

const takesTurns = createTurns();

export async function openDownloads(): Promise<void> {
  const content = create(html`<div class="stack no-i18n"></div>`);
  const periods = create(html`<div></div>`);
  const facts = create(html`<p class="hint"></p>`);
  const people = create(html`<ul class="adm-loaders"></ul>`);
  const titles = create(html`<div class="stack"></div>`);
  content.append(periods, facts, people, titles);
  let hours: number = PERIODS[0][0];
  let user: number | null = null;
  let report: Reply<DownloadsReport> = { ok: false };

  const personRow = (
    { id, name, n, last, sources }: DownloadsReport['users'][number],
    most: number,
  ): Markup => html`<li>
    <button type="button" class="adm-loader ${id === user && 'on'}" aria-pressed="${String(id === user)}" data-click="user ${id}">
      <b class="cut" title="${name}">${name}</b><span class="adm-bar"><i style="width:${((100 * n) / most).toFixed(1)}%"></i></span>
      <span class="time">${n} · ${tf('zuletzt {0}', fmtDate(last))}</span>
      <small>${Object.entries(sources ?? {})
        .sort(([, one], [, other]) => other - one)
        .map(([key, count]) => html`<span class="badge">${sourceName(key)}: ${count}</span>`)}</small>
    </button>
  </li>`;

  /** People stay where they were scrolled to while one of them is chosen. */
  function drawPeople(): void {
    const { total = 0, users = [] } = report;
    const most = Math.max(1, ...users.map(({ n }) => n));
    const text =
      users.length === 1
        ? '{0} Downloads von {1} Nutzer · antippen zum Filtern'
        : '{0} Downloads von {1} Nutzern · antippen zum Filtern';
    facts.textContent = tf(text, total, users.length);
    redrawParts(people, () =>
      users.length > 0
        ? users.map((person) => personRow(person, most))
        : [html`<li class="adm-empty">${t('In diesem Zeitraum hat niemand etwas geladen.')}</li>`],
    );
  }

  function titlesOf({ users = [], recent = [] }: Partial<DownloadsReport>): Markup {
    const chosen = users.find(({ id }) => id === user);
    return html`
      <header class="adm-card-h"><h4 class="label">${user === null ? t('Zuletzt geladen') : tf('Titel von {0}', chosen?.name ?? '')}</h4>${user !== null && button('all', 'Alle zeigen')}</header>
      <ul class="adm-rows adm-scroll">${recent.map(
        ({ filename, name, source, created_at: at }) =>
          html`<li class="adm-r"><b class="cut" title="${filename}">${bareName(filename)}</b>${user === null && html`<small class="cut">${joinFacts(name, sourceName(source), fmtDate(at))}</small>`}</li>`,
      )}</ul>
      ${recent.length === 0 && html`<p class="adm-empty">${t('Nichts.')}</p>`}
      ${recent.length >= MOST_RECENT && html`<p class="hint">${t('Es werden die neuesten 400 angezeigt.')}</p>`}`;
  }

  function showPeople(isShown: boolean): void {
    facts.hidden = !isShown;
    people.hidden = !isShown;
    if (isShown) drawPeople();
  }

  async function load(): Promise<void> {
    const isCurrent = takesTurns();
    redraw(periods, segments<number>('period', 'Zeitraum', PERIODS, hours));
    showPeople(report.ok === true);
    redraw(titles, loading());
    const chosen = user === null ? '' : `&user=${user}`;
    const reply = await api<DownloadsReport>(`/api/adminx/downloads?hours=${hours}${chosen}`);
    if (!isCurrent()) return;
    report = reply;
    showPeople(reply.ok);
    if (reply.ok) redraw(titles, titlesOf(reply));
    else if (lacksRoute(reply)) {
      redraw(
        titles,
        html`<p>${t('Der Server kennt diese Ansicht noch nicht – bitte kavoron_admin_plus aus dem neuen Web-Player-Paket einspielen und den Server neu starten.')}</p>`,
      );
    } else redraw(titles, html`<p>${reply.error || t('Konnte nicht laden')}</p>`);
  }

  handleActions(content, {
    period: ({ index }) => {
      hours = PERIODS[index]?.[0] ?? hours;
      user = null;
      report = { ok: false };
      void load();
    },
    user: ({ index: id }) => {
      user = id === user ? null : id;
      void load();
    },
    all: () => {
      user = null;
      void load();
    },
  });
  void load();
  await modal({
    title: t('Downloads – wer hat was geladen?'),
    wide: true,
    cancelText: 'Schließen',
    onOpen: (dialog) => dialog.querySelector('form > .stack')?.append(content),
  });
}
