/** Other apps that may control the music: a card among the account's settings, where the user enters an app's code. */
import './linked-apps.css';
import { assign } from '../../../shared/assign';
import { page, state } from '../../core/page';
import { type Reply, serverModule } from '../../core/request';
import { onSignInChange, perUser } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { addCard, loadWhenShown } from '../../frame/settings/settings-pages';
import { openSettings } from '../../frame/settings/shown-section';
import { withList } from '../../server/replies';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { groupedCode, groupField, isWhole } from './link-code';
import {
  cardMarkup,
  type LinkedApp,
  type LinkRequest,
  linkRows,
  nameOf,
  requestView,
} from './linked-apps-views';

const request = serverModule('kavoron_links');

const linked = perUser(() => ({
  links: [] as readonly LinkedApp[],
  /** Why the list may be out of date. */
  problem: '',
  /** The app whose request is on show. */
  ask: null as LinkRequest | null,
  /** The links from before it was allowed, while nobody knows whether the server has heard of that. */
  before: null as readonly LinkedApp[] | null,
  busy: false,
}));

const field = () => byId('lkCode', HTMLInputElement);

function say(text: string, isError = false): void {
  const line = byId('lkMsg');
  line.textContent = text;
  line.classList.toggle('error', isError);
}

function draw(): void {
  const { links, problem, ask, busy } = linked();
  byId('linkedAppsCard').ariaBusy = String(busy);
  redraw(byId('lkAsk'), ask ? requestView(ask) : html``);
  redraw(byId('lkList'), linkRows(links, problem));
}

const turn = createTurns();

async function load(): Promise<void> {
  if (!state.currentAuthUser) return;
  const mine = linked();
  const isNewest = turn();
  const reply = await withList(request<{ links: LinkedApp[] }>('/api/link/list'), 'links', {
    id: 'number',
    app: 'string',
  });
  if (!isNewest() || mine !== linked()) return;
  // An app that may control the music must not seem to be gone.
  if (reply.ok) mine.links = reply.links;
  mine.problem = reply.ok ? '' : reply.error || t('Fehler');
  draw();
  const { ask, before, links } = mine;
  const isNew = ({ id, app }: LinkedApp) => app === ask?.app && !before?.some((known) => known.id === id);
  if (ask && before && links.some(isNew)) finish(ask, false);
}

/** One request at a time; undefined while another one is under way, and when another user has come meanwhile. */
async function post<Fields>(path: string, json: object): Promise<Reply<Fields> | undefined> {
  const mine = linked();
  if (mine.busy) return undefined;
  mine.busy = true;
  draw();
  const reply = await request<Fields>(path, { json });
  if (mine !== linked()) return undefined;
  mine.busy = false;
  draw();
  return reply;
}

function tellFailure({ error, unanswered }: Reply): void {
  say(error || t('Fehler'), true);
  // The server may have done it all the same, now or by an earlier press.
  if (unanswered || linked().before) void load();
}

async function peek(): Promise<void> {
  const code = field().value;
  if (!isWhole(code)) {
    return say(t('Bitte den 8-stelligen Code aus der App eingeben (z. B. ABCD-EFGH).'), true);
  }
  if (linked().busy) return;
  say(t('Prüfe …'));
  const reply = await post<LinkRequest>('/api/link/peek', { code });
  if (!reply) return;
  const { ok, error, code: found = code, name = '', app = '' } = reply;
  assign(linked(), { ask: ok ? { code: found, name, app } : null, before: null });
  draw();
  say(ok ? '' : error || t('Code nicht gefunden'), !ok);
}

async function decide(deny: boolean): Promise<void> {
  const { ask, links } = linked();
  if (!ask) return;
  const reply = await post('/api/link/approve', { code: ask.code, deny });
  if (!reply) return;
  if (reply.unanswered && !deny) linked().before ??= links;
  if (!reply.ok) return tellFailure(reply);
  finish(ask, deny);
  await load();
}

function finish(ask: LinkRequest, deny: boolean): void {
  assign(linked(), { ask: null, before: null });
  field().value = '';
  say('');
  draw();
  page.showToast(
    deny ? t('Verknüpfung abgelehnt') : tf('„{0}“ ist jetzt mit Kavoron verknüpft', nameOf(ask)),
  );
}

async function revoke(id: number): Promise<void> {
  const mine = linked();
  const link = mine.links.find((known) => known.id === id);
  const question = tf(
    '„{0}“ trennen? Die App kann Kavoron danach nicht mehr steuern.',
    link ? nameOf(link) : 'App',
  );
  if (!(await page.showConfirm(question)) || mine !== linked()) return;
  const reply = await post('/api/link/revoke', { id });
  if (!reply) return;
  if (!reply.ok) return tellFailure(reply);
  say('');
  mine.links = mine.links.filter((known) => known.id !== id);
  draw();
  page.showToast(t('Verknüpfung getrennt'));
  await load();
}

/** An app's link opens the web player with the code in the address. */
let linkedCode = '';

/** Waits until somebody is signed in. */
async function openLinkedCode(): Promise<void> {
  if (!isWhole(linkedCode) || !state.currentAuthUser) return;
  field().value = groupedCode(linkedCode);
  linkedCode = '';
  history.replaceState(history.state, '', location.pathname + location.hash);
  openSettings('account');
  await peek();
  // At once: the cards above are still loading, which would end a soft scrolling on its way.
  byId('linkedAppsCard').scrollIntoView({ block: 'center' });
}

export function startLinkedApps(): void {
  linkedCode = new URLSearchParams(location.search).get('link') ?? '';
  const card = addCard('account', html`<section class="card lk-card" id="linkedAppsCard" hidden></section>`);
  handleActions(card, {
    code: () => groupField(field()),
    peek({ event }) {
      event.preventDefault();
      void peek();
    },
    allow: () => void decide(false),
    deny: () => void decide(true),
    revoke: ({ index }) => void revoke(index),
  });
  // Neither a code nor what it stands for is left to the next user.
  onSignInChange((user) => {
    card.hidden = !user;
    card.ariaBusy = null;
    render(card, cardMarkup);
    whenLoaded(() => void openLinkedCode());
  });
  loadWhenShown('account', load);
  window.KavoronLinks = { reload: load };
}
