/** The administrators' list of all accounts: search, filters, and one open account with all that can be done to it. */
import { page } from '../../core/page';
import { type ReplyRecord, route } from '../../core/request';
import { grouped, t, tf } from '../../core/text';
import { type ActionCall, handleActions, once } from '../../ui/markup/actions';
import { searchIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { api } from '../administrators/admin-session';
import {
  accountCount,
  allAccounts,
  changeAccount,
  type ListedAccount,
  loadAccounts,
  nameOf,
} from './accounts';
import { tellOutcome } from './admin-dialog';
import { bareName, fmtDate } from './admin-formats';
import { type AdminTab, button, row } from './admin-parts';
import { USER_EXTRAS, userExtra } from './user-extras';

interface AdminUserDetail {
  user: { register_ip: string };
  subservers: { name: string; online: boolean; jobs_completed?: number }[];
  recent_downloads: { filename: string }[];
}

const FILTERS = [
  { key: 'all', label: 'Nutzer', passes: (_: ListedAccount) => true },
  { key: 'admin', label: 'Admins', passes: ({ is_admin }: ListedAccount) => is_admin },
  { key: 'banned', label: 'Gesperrt', passes: ({ banned }: ListedAccount) => banned },
  { key: 'unverified', label: 'Unbestätigt', passes: ({ verified }: ListedAccount) => !verified },
] as const;

const MOST_SHOWN = 200;
const TYPING = 120;
const MOST_DOWNLOADS = 6;
/** Addresses that say nothing about who came. */
const OWN_ADDRESSES = ['', '127.0.0.1', '::1'];

interface Act {
  path(id: number): string;
  json?: object;
  question?: string;
  /** What the user is told after it. */
  done: string;
  /** Whether the account is as it should be. */
  isMade(account?: ListedAccount): boolean | undefined;
}

/** What changes an account's state. */
const ACTS: Readonly<Record<string, Act>> = {
  verifyuser: {
    path: (id) => route`/api/admin/users/${id}/verify`,
    done: 'E-Mail bestätigt',
    isMade: (account) => account?.verified,
  },
  ban: {
    path: (id) => route`/api/admin/users/${id}/ban`,
    question: '{0} sperren? Alle Geräte werden sofort abgemeldet.',
    done: 'Gesperrt',
    isMade: (account) => account?.banned,
  },
  unban: {
    path: (id) => route`/api/admin/users/${id}/unban`,
    done: 'Entsperrt',
    isMade: (account) => account?.banned === false,
  },
  logout: {
    path: (id) => route`/api/adminx/users/${id}/logout`,
    question: '{0} auf allen Geräten abmelden?',
    done: 'Überall abgemeldet',
    isMade: (account) => account?.sessions === 0,
  },
  admin: {
    path: (id) => route`/api/adminx/users/${id}/role`,
    json: { admin: true },
    question: '{0} zum Admin machen? Das Konto kann dann alle Nutzer verwalten.',
    done: 'Ist jetzt Admin',
    isMade: (account) => account?.is_admin,
  },
  unadmin: {
    path: (id) => route`/api/adminx/users/${id}/role`,
    json: { admin: false },
    question: '{0} die Admin-Rechte entziehen?',
    done: 'Admin-Rechte entzogen',
    isMade: (account) => account?.is_admin === false,
  },
};

function addressNote({
  last_ip: address,
  last_seen_at: seen,
  last_seen_noip: isHidden,
}: ListedAccount): Markup | '' {
  if (isHidden) {
    return html`<small class="adm-warn">${t('war aktiv, aber der Server bekam keine echte IP – Proxy prüfen (siehe Übersicht)')}</small>`;
  }
  if (seen || !OWN_ADDRESSES.includes(address ?? '')) return '';
  const note = address
    ? 'noch von vor dem Update – seitdem nicht online gewesen'
    : 'seit dem Update nicht online gewesen';
  return html`<small>${t(note)}</small>`;
}

function factsOf(user: ListedAccount, detail: Partial<AdminUserDetail> | undefined): Markup {
  const address = OWN_ADDRESSES.includes(user.last_ip ?? '') ? '–' : user.last_ip;
  const facts: readonly (readonly [label: string, value: Markup | string | number])[] = [
    ['E-Mail', user.email],
    ['Konto-Nr.', user.id],
    ['Registriert', fmtDate(user.created_at)],
    ['Letzte Anmeldung', fmtDate(user.last_login_at)],
    ['Letzte IP', html`${address} ${addressNote(user)}`],
    ['Zuletzt aktiv', fmtDate(user.last_seen_at)],
    ['Angemeldete Geräte', user.sessions],
    ['Downloads', user.download_count ?? 0],
    ['Zwei-Faktor-Anmeldung', t(user.twofa ? 'An' : 'Aus')],
    ['Registrier-IP', detail?.user ? detail.user.register_ip || '–' : '…'],
  ];
  return html`<dl class="adm-facts">${facts.map(
    ([label, value]) => html`<div><dt>${t(label)}</dt><dd class="no-i18n selectable">${value}</dd></div>`,
  )}</dl>`;
}

function openPart(user: ListedAccount, detail: Partial<AdminUserDetail> | undefined): Markup {
  const { is_admin: isAdmin, admin_fixed: isFixed, banned, verified } = user;
  const { subservers = [], recent_downloads: downloads = [] } = detail ?? {};
  const act = (kind: string, label: string, danger = false) => button(`act ${kind}`, label, { danger });
  return html`<div class="adm-det stack">
    ${factsOf(user, detail)}
    <div class="line wrap">
      ${!verified && act('verifyuser', 'E-Mail bestätigen')}
      ${banned ? act('unban', 'Entsperren') : act('ban', 'Sperren', true)}
      ${act('logout', 'Überall abmelden')}
      ${!isFixed && (isAdmin ? act('unadmin', 'Admin-Rechte entziehen', true) : act('admin', 'Zum Admin machen'))}
    </div>
    <div class="line wrap">${USER_EXTRAS.filter(({ suits }) => suits?.(user) !== false).map(
      ({ kind, label, danger = false }) => button(`extra ${kind}`, label, { danger }),
    )}</div>
    ${
      subservers.length > 0 &&
      html`<h4 class="label">Sub-Server</h4><ul class="adm-rows">${subservers.map(
        ({ name, online, jobs_completed: jobs = 0 }) =>
          row({ dot: online ? 'on' : '', title: name, lines: [tf('{0} Aufträge', jobs)] }),
      )}</ul>`
    }
    ${
      downloads.length > 0 &&
      html`<h4 class="label">${t('Letzte Downloads')}</h4><ul class="adm-files no-i18n">${downloads
        .slice(0, MOST_DOWNLOADS)
        .map(({ filename }) => html`<li class="cut">${bareName(filename)}</li>`)}</ul>`
    }
    ${!detail && html`<p class="hint" role="status">${t('Lade Details …')}</p>`}
  </div>`;
}

function userEntry(
  user: ListedAccount,
  isOpen: boolean,
  detail: Partial<AdminUserDetail> | undefined,
): Markup {
  const { id, name, email, is_admin: isAdmin, banned, verified } = user;
  const [initial = '?'] = (name ?? '').trim() || (email ?? '').trim();
  return html`<li class="adm-user ${isOpen && 'on'}" data-user="${id}">
    <button type="button" class="adm-row" aria-expanded="${String(isOpen)}" data-click="toggle ${id}">
      <span class="adm-face no-i18n">${initial.toUpperCase()}</span>
      <span class="row-text no-i18n"><b class="row-title">${name || '–'}</b><span class="row-sub">${email}</span></span>
      ${isAdmin && html`<span class="badge accent">Admin</span>`}
      ${banned && html`<span class="badge error">${t('Gesperrt')}</span>`}
      ${!verified && html`<span class="badge">${t('Unbestätigt')}</span>`}
    </button>
    ${isOpen && openPart(user, detail)}
  </li>`;
}

/** The account that is to open when the tab shows next. */
let wanted: number | undefined;
let showWanted = () => {};

export const usersTab: AdminTab & { show(id: number): void } = {
  key: 'users',
  label: 'Nutzer',

  show(id) {
    wanted = id;
    showWanted();
  },

  start(body) {
    let filter: (typeof FILTERS)[number] = FILTERS[0];
    let query = '';
    let open: number | undefined;
    /** Why there are no accounts. */
    let failure = '';
    const details = new Map<number, Partial<AdminUserDetail>>();
    let typing: ReturnType<typeof setTimeout> | undefined;

    const counters = create(html`<div class="adm-stats"></div>`);
    const search = create(html`<div class="search">${searchIcon}
      <input type="search" class="adm-search" data-input="search" spellcheck="false" autocomplete="off" placeholder="${t('Name, E-Mail oder Konto-Nr. suchen')}" />
    </div>`);
    const list = create(html`<ul class="adm-list" id="admList"></ul>`);
    const more = create(html`<p class="adm-empty" role="status"></p>`);
    body.append(counters, search, list, more);

    function found(): readonly ListedAccount[] {
      const wantedText = query.trim().toLowerCase();
      return allAccounts().filter(
        (user) =>
          filter.passes(user) &&
          (!wantedText || user.searched.includes(wantedText) || String(user.id) === wantedText),
      );
    }

    function drawList(): void {
      const users = found();
      // At once, since a search changes nearly all of them.
      redraw(
        list,
        html`${users.slice(0, MOST_SHOWN).map((user) => userEntry(user, user.id === open, details.get(user.id)))}`,
      );
      more.hidden = users.length > 0 && users.length <= MOST_SHOWN;
      if (users.length) more.textContent = tf('{0} weitere – Suche verfeinern.', users.length - MOST_SHOWN);
      else more.textContent = accountCount() ? t('Keine Nutzer gefunden.') : failure || t('Lade …');
    }

    function draw(): void {
      redraw(
        counters,
        html`${FILTERS.map(
          ({ key, label, passes }, index) =>
            html`<button type="button" class="adm-stat ${key === filter.key && 'on'}" aria-pressed="${String(key === filter.key)}" data-click="filter ${index}"><b>${grouped(allAccounts().filter(passes).length)}</b><span>${t(label)}</span></button>`,
        )}`,
      );
      drawList();
    }

    async function loadDetail(id: number): Promise<void> {
      const reply = await api<AdminUserDetail>(route`/api/admin/users/${id}`);
      if (!reply.ok) return;
      details.set(id, reply);
      if (id === open) drawList();
    }

    async function load(): Promise<ReplyRecord> {
      details.clear();
      if (open !== undefined) void loadDetail(open);
      draw();
      const reply = await loadAccounts();
      failure = reply.ok ? '' : reply.error || t('Fehler');
      draw();
      if (wanted !== undefined) openWanted();
      return reply;
    }

    function openWanted(): void {
      open = wanted;
      wanted = undefined;
      if (open === undefined) return;
      void loadDetail(open);
      const place = found().findIndex(({ id }) => id === open);
      // The list would end before it, or leave it out.
      if (place < 0 || place >= MOST_SHOWN) {
        filter = FILTERS[0];
        query = opened()?.email || String(open);
        (search.querySelector('input') as HTMLInputElement).value = query;
      }
      draw();
      list.querySelector(`[data-user="${open}"]`)?.scrollIntoView({ block: 'center' });
    }
    showWanted = () => allAccounts().length > 0 && openWanted();

    const opened = () => allAccounts().find(({ id }) => id === open);

    /** Brings list and account up to date, after something was done to it. */
    async function refresh(id: number): Promise<void> {
      await loadAccounts();
      details.delete(id);
      if (id === open) void loadDetail(id);
      draw();
    }

    const act = (call: ActionCall) =>
      once(call, async () => {
        const user = opened();
        const chosen = ACTS[call.argument];
        if (!user || !chosen) return;
        const { path, json = {}, question, done, isMade } = chosen;
        if (question && !(await page.showConfirm(tf(question, nameOf(user))))) return;
        const reply = await changeAccount(user, path(user.id), { json }, isMade);
        if (tellOutcome(reply, done)) await refresh(user.id);
      });

    handleActions(body, {
      act,
      extra: (call) =>
        once(call, async () => {
          const user = opened();
          const effect = user && (await userExtra(call.argument, user));
          if (effect === 'gone') open = undefined;
          if (user && effect) await refresh(user.id);
        }),
      filter: ({ index }) => {
        const chosen = FILTERS[index] ?? FILTERS[0];
        filter = chosen === filter ? FILTERS[0] : chosen;
        draw();
      },
      toggle: ({ index: id }) => {
        open = id === open ? undefined : id;
        drawList();
        if (open !== undefined && !details.has(id)) void loadDetail(id);
      },
      search: ({ element }) => {
        query = (element as HTMLInputElement).value;
        clearTimeout(typing);
        typing = setTimeout(drawList, TYPING);
      },
    });
    return { load };
  },
};
