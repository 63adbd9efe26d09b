/** What the user's smart home is told of, on a page of the settings. */
import './smart-home.css';
import { page, state } from '../../core/page';
import { type Reply, serverModule } from '../../core/request';
import { onSignInChange, perUser } from '../../core/session';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { addSection } from '../../frame/settings/settings-sections';
import { isSectionOn } from '../../frame/settings/shown-section';
import { copy } from '../../ui/controls/clipboard';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { homeIcon } from '../../ui/markup/icons';
import { append, html, render } from '../../ui/markup/markup';
import { type HomeSettings, secretView, settingsView } from './smart-home-views';

const ERROR = 'Serverfehler';
const request = serverModule('kavoron_zuhause', { unreadable: ERROR });

const home = perUser(() => ({
  settings: {} as Partial<HomeSettings>,
  /** The server tells it only once. It stays on show, and is kept nowhere else. */
  secret: '',
  busy: false,
}));

function say(text: string, isError = false): void {
  const line = document.getElementById('zhStatus');
  if (!line) return;
  line.textContent = text;
  line.classList.toggle('error', isError);
}

function showSecret(): void {
  const { secret } = home();
  const box = document.getElementById('zhSecretBox');
  if (box) render(box, secret ? secretView(secret) : html``);
}

function draw(): void {
  const { settings } = home();
  const box = byId('zhBox');
  const focused = box.contains(document.activeElement) && document.activeElement?.id;
  render(box, settingsView(settings));
  showSecret();
  if (focused) document.getElementById(focused)?.focus({ preventScroll: true });
  const status = settings.last?.status;
  if (status)
    render(byId('zhStatus'), html`<span>${t('Zuletzt:')}</span> <span class="no-i18n">${status}</span>`);
}

const turn = createTurns();

async function load(): Promise<void> {
  if (!state.currentAuthUser) return;
  const mine = home();
  const isNewest = turn();
  render(byId('zhBox'), html`<p class="hint">${t('Lädt …')}</p>`);
  const reply = await request<HomeSettings>('/api/home');
  if (!isNewest() || mine !== home()) return;
  if (!reply.ok) return render(byId('zhBox'), html`<p class="hint error">${reply.error || t(ERROR)}</p>`);
  mine.settings = reply;
  draw();
}

/** One request at a time, or an older secret could take the place of the one that holds; undefined while one is under way. */
async function post<Fields>(path: string, json: object, doing = ''): Promise<Reply<Fields> | undefined> {
  const mine = home();
  if (mine.busy) return undefined;
  mine.busy = true;
  byId('zhBox').ariaBusy = 'true';
  say(t(doing));
  const reply = await request<Fields>(path, { json });
  if (mine !== home()) return undefined;
  mine.busy = false;
  byId('zhBox').ariaBusy = null;
  return reply;
}

type Saved = HomeSettings & { secret: string };

/** What the user has entered by now. */
function entered(): Pick<HomeSettings, 'url' | 'on' | 'events'> {
  const chosen = byId('zhBox').querySelectorAll<HTMLInputElement>('[name="event"]:checked');
  return {
    url: byId('zhUrl', HTMLInputElement).value.trim(),
    on: byId('zhOn', HTMLInputElement).checked,
    events: [...chosen].map(({ value }) => value),
  };
}

async function save(): Promise<void> {
  const settings = entered();
  const field = byId('zhUrl');
  const reply = await post<Saved>('/api/home', settings, 'Speichert …');
  if (!reply) return;
  if (!reply.ok) return say(reply.error || t(ERROR), true);
  const { secret, ...saved } = reply;
  const mine = home();
  mine.settings = saved;
  if (secret) mine.secret = secret;
  // What is being loaded may be older.
  turn();
  // The user may have gone on meanwhile: that stays, to be saved by the next press. Who has left the page begins anew.
  if (field.isConnected && JSON.stringify(entered()) !== JSON.stringify(settings)) showSecret();
  else draw();
  say(t('Gespeichert ✓'));
}

async function test(): Promise<void> {
  const reply = await post<{ status: string | number }>('/api/home/test', {}, 'Sendet …');
  if (!reply) return;
  const { ok, status = '', error } = reply;
  say(ok ? tf('Angekommen ✓ ({0})', status) : error || String(status) || t(ERROR), !ok);
}

async function renewSecret(): Promise<void> {
  const mine = home();
  const question = 'Neues Geheimnis erzeugen? Das alte gilt dann nicht mehr – auf dem Pi neu eintragen.';
  if (mine.settings.secret_set && !(await page.showConfirm(t(question)))) return;
  if (mine !== home()) return;
  const reply = await post<Saved>('/api/home/secret', {});
  if (!reply) return;
  const { ok, secret = '', error, unanswered } = reply;
  // Without an answer the server may have made one all the same, and the one on show no longer holds.
  if (ok || unanswered) mine.secret = secret;
  if (secret) mine.settings = { ...mine.settings, secret_set: true };
  // The rest stays as it is: the user may be typing an address.
  showSecret();
  say(secret ? '' : error || t(ERROR), !secret);
}

async function copySecret(button: HTMLElement): Promise<void> {
  // It can still be selected.
  if (await copy(home().secret)) button.textContent = t('Kopiert ✓');
}

export function startSmartHome(): void {
  const section = addSection(
    {
      key: 'smarthome',
      title: 'Smart Home',
      sub: 'Raspberry Pi, Wecker, Schlaf-Timer',
      color: '#34C759',
      icon: homeIcon,
    },
    'community',
  );
  append(section, html`<div id="zhBox"></div>`);
  const box = byId('zhBox');
  handleActions(box, {
    save({ event }) {
      event.preventDefault();
      void save();
    },
    test: () => void test(),
    secret: () => void renewSecret(),
    copy: ({ element }) => void copySecret(element),
  });
  // The secret doesn't stay for the next user.
  onSignInChange(() => {
    render(box, html``);
    box.ariaBusy = null;
    if (isSectionOn('smarthome')) void load();
  });
  section.addEventListener('shown', load);
}
