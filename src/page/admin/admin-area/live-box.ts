/** The box in the sidebar that shows administrators who is online, and how much the server has to do. */
import './live-box.css';
import { type Poll, startPoll } from '../../core/poll';
import { readText, writeText } from '../../core/storage';
import { joinFacts, t, tf } from '../../core/text';
import { addSidebarBox } from '../../frame/sidebar/sidebar';
import { handleActions } from '../../ui/markup/actions';
import { chevronDownIcon, lockIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawParts } from '../../ui/markup/redraw';
import { adminStatus, api, isUnlocked, onAdminChange } from '../administrators/admin-session';
import { openAdminPage } from '../administrators/administrators';
import { bareName } from './admin-formats';

interface LiveUser {
  id: number;
  name?: string;
  track?: string;
  playing: boolean;
  /** Doesn't say what plays. */
  private: boolean;
  devices?: string[];
  /** Unix seconds. */
  last_seen: number;
}
interface LiveReply {
  stats: { online?: number; listening?: number; req_min?: number; subservers?: number; jams?: number };
  users: LiveUser[];
}

const COLLAPSED_KEY = 'kavoron_admin_live_collapsed';
const PACE = 10_000;
const MOST_SHOWN = 30;
/** Between the friends and the account. */
const PLACE = 95;

const PLAYING = html`<span class="bars still" aria-hidden="true"><i></i><i></i><i></i></span>`;

function ago(seconds: number): string {
  const passed = Math.max(0, Math.round(Date.now() / 1000 - seconds));
  if (passed < 15) return t('gerade aktiv');
  return passed < 60 ? tf('vor {0} s', passed) : tf('vor {0} Min.', Math.round(passed / 60));
}

function doing({ track, playing, private: isPrivate, devices = [], last_seen: seen }: LiveUser): Markup {
  if (track)
    return html`<small class="lv-on cut">${playing ? PLAYING : '⏸\ufe0e '}${bareName(track)}</small>`;
  if (isPrivate && playing) {
    return html`<small class="lv-on cut" title="${t('Hat „Live mithören“ ausgeschaltet – der Titel bleibt privat')}">${PLAYING}${t('hört Musik · privat')}</small>`;
  }
  return html`<small class="cut">${joinFacts(...devices) || t('Online')} · ${ago(seen)}</small>`;
}

function userRow(user: LiveUser): Markup {
  const { id, name = '', devices = [] } = user;
  const [initial = '?'] = name.trim();
  return html`<li><button type="button" class="lv-u no-i18n" data-click="user ${id}" title="${[name || '–', devices.join(', ')].filter(Boolean).join(' – ')}">
    <span class="lv-face">${initial.toUpperCase()}</span>
    <span class="row-text"><b class="cut">${name || '–'}</b>${doing(user)}</span>
  </button></li>`;
}

const figures = ({ req_min: requests, subservers, jams }: LiveReply['stats']): Markup => html`
  <span title="${t('Anfragen an den Server pro Minute')}">⚡ ${tf('{0}/min', requests ?? '–')}</span>
  ${subservers !== undefined && html`<span title="${t('Sub-Server online')}">🖥 ${subservers}</span>`}
  ${jams ? html`<span title="${t('Aktive Jams')}">🎧 <bdi>${jams} ${t('Jam')}</bdi></span>` : ''}`;

export function startLiveBox(openUser: (id: number) => void): void {
  const box = create(
    html`<section id="admLive" class="full-only" aria-label="${t('Admin-Live')}"></section>`,
  );
  const head = create(html`<div></div>`);
  const list = create(html`<ul class="lv-list"></ul>`);
  const foot = create(html`<p class="lv-foot no-i18n"></p>`);
  box.append(head, list, foot);
  let live: Partial<LiveReply> | undefined;
  let isCollapsed = readText(COLLAPSED_KEY) === '1';
  let poll: Poll | undefined;

  function headOf(): Markup {
    if (!isUnlocked()) {
      return html`<button type="button" class="lv-lock" data-click="unlock">${lockIcon}<span><b>Admin-Live</b><small>Entsperren für Online-Übersicht</small></span></button>`;
    }
    const { stats = {} } = live ?? {};
    return html`<button type="button" class="lv-hd no-i18n" aria-expanded="${String(!isCollapsed)}" data-click="collapse">
      <span class="dot ${live && 'on'}"></span>
      <span class="row-text"><bdi><b>${stats.online ?? '–'}</b> ${t('online')}</bdi> · <bdi><b>${stats.listening ?? '–'}</b> ${t('hören')}</bdi></span>${chevronDownIcon}
    </button>`;
  }

  /** The list stays, and with it how far it was scrolled. */
  function draw(): void {
    const isOpen = isUnlocked() && !isCollapsed;
    redrawParts(head, () => [headOf()]);
    list.hidden = !isOpen;
    foot.hidden = !isOpen;
    if (!isOpen) return;
    const { stats = {}, users = [] } = live ?? {};
    redrawParts(list, () =>
      users.length > 0
        ? users.slice(0, MOST_SHOWN).map(userRow)
        : [html`<li class="hint">${t('Gerade niemand online.')}</li>`],
    );
    redraw(foot, figures(stats));
  }

  async function load(): Promise<void> {
    const reply = await api<LiveReply>('/api/adminx/live');
    if (reply.ok && isUnlocked()) live = reply;
    draw();
  }

  function update(): void {
    if (adminStatus()?.is_admin) addSidebarBox(box, PLACE);
    else box.remove();
    if (!isUnlocked()) {
      poll?.stop();
      poll = undefined;
      live = undefined;
    } else poll ??= startPoll(load, { every: PACE, hidden: 'pause' });
    draw();
  }

  handleActions(box, {
    user: ({ index }) => openUser(index),
    unlock: openAdminPage,
    collapse: () => {
      isCollapsed = !isCollapsed;
      writeText(COLLAPSED_KEY, isCollapsed ? '1' : '0');
      draw();
    },
  });
  onAdminChange(update);
  update();
}
