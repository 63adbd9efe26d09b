/** What can be done to an account that needs more than a yes or no. */
import { route } from '../../core/request';
import { t, tf } from '../../core/text';
import { html, type Markup } from '../../ui/markup/markup';
import { api } from '../administrators/admin-session';
import { type AdminUserRecord, changeAccount, nameOf } from './accounts';
import { modal, tellOutcome } from './admin-dialog';
import { type AdminDate, bareName, fmtBytes, fmtDate, typedNumber } from './admin-formats';
import { row } from './admin-parts';

interface AdminLibraryReply {
  count: number;
  bytes: number;
  playlists: number;
  /** 0 or missing for none. */
  limit_mb?: number;
  files: { name: string; size: number; modified: AdminDate }[];
}

/** Whether the list has to be loaded anew, or the account is gone. */
type Effect = 'changed' | 'gone' | undefined;
type Extra = (user: AdminUserRecord) => Promise<Effect>;

const readLibrary = ({ id }: AdminUserRecord) =>
  api<AdminLibraryReply>(route`/api/adminx/users/${id}/library`);

const bold = (text: string): Markup => html`<b class="no-i18n">${text}</b>`;

const showLibrary: Extra = async (user) => {
  const reply = await readLibrary(user);
  if (!reply.ok) {
    tellOutcome(reply, '');
    return undefined;
  }
  const { count = 0, bytes, playlists = 0, limit_mb: limit, files = [] } = reply;
  const facts = [tf('{0} Titel', count), fmtBytes(bytes), tf('{0} Playlists', playlists)];
  if (limit) facts.push(tf('Limit {0} MB', limit));
  await modal({
    title: tf('Bibliothek von {0}', nameOf(user)),
    html: html`<p class="hint no-i18n">${facts.join(' · ')}</p>
      <ul class="adm-rows adm-scroll">${
        files.length > 0
          ? files.map(({ name, size, modified }) =>
              row({ title: bareName(name), lines: [`${fmtBytes(size)} · ${fmtDate(modified)}`] }),
            )
          : html`<li class="adm-empty">${t('Leer.')}</li>`
      }</ul>`,
    cancelText: 'Schließen',
  });
  return undefined;
};

const edit: Extra = async (user) => {
  const values = await modal({
    title: t('Konto bearbeiten'),
    okText: 'Speichern',
    html: html`<label class="stack"><span class="label">Name</span><input class="field no-i18n" name="name" maxlength="60" value="${user.name}" /></label>
      <label class="stack"><span class="label">E-Mail</span><input class="field no-i18n" name="email" maxlength="150" value="${user.email}" /></label>`,
  });
  if (!values) return undefined;
  const reply = await changeAccount(
    user,
    route`/api/adminx/users/${user.id}/update`,
    { json: values },
    (account) => account?.name === values['name'] && account?.email === values['email'],
  );
  return tellOutcome(reply, 'Gespeichert') ? 'changed' : undefined;
};

const renewPassword: Extra = async (user) => {
  const who = nameOf(user);
  const isSure = await modal({
    title: tf('Neues Passwort für {0}?', who),
    okText: 'Neues Passwort erzeugen',
    danger: true,
    html: html`<p class="no-i18n">${tf('Es wird ein zufälliges Passwort erzeugt und {0} auf allen Geräten abgemeldet. Gib das Passwort der Person dann selbst weiter – es wird nur jetzt einmal angezeigt.', who)}</p>`,
  });
  if (!isSure) return undefined;
  const reply = await api<{ password: string }>(route`/api/adminx/users/${user.id}/password`, {
    method: 'POST',
  });
  const { password } = reply;
  if (!reply.ok || !password) {
    tellOutcome({ ...reply, ok: false }, '');
    return undefined;
  }
  await modal({
    title: t('Neues Passwort'),
    cancel: false,
    okText: 'Fertig',
    html: html`<p class="no-i18n">${tf('Für {0} – nur jetzt sichtbar:', who)}</p>
      <code class="adm-pw">${password}</code>
      <div><button type="button" class="btn secondary" data-click="copy" data-value="${password}">${t('Kopieren')}</button></div>`,
  });
  return undefined;
};

const endTwoFactor: Extra = async (user) => {
  const isSure = await modal({
    title: t('Zwei-Faktor-Anmeldung ausschalten?'),
    okText: 'Ausschalten',
    danger: true,
    html: html`<p class="no-i18n">${tf('{0} kann sich danach wieder nur mit Passwort anmelden (z. B. wenn der Code per Mail gerade nicht ankommt). Die Person kann 2FA danach selbst wieder einschalten.', nameOf(user))}</p>`,
  });
  if (!isSure) return undefined;
  const reply = await changeAccount(
    user,
    route`/api/adminx/users/${user.id}/twofa-off`,
    { method: 'POST' },
    (account) => account?.twofa === false,
  );
  return tellOutcome(reply, '2FA ausgeschaltet') ? 'changed' : undefined;
};

/** In megabytes. */
const LIMITS = [0, 1000, 5000, 10_000, 25_000];

const limitStorage: Extra = async (user) => {
  const library = await readLibrary(user);
  if (!library.ok) {
    tellOutcome(library, '');
    return undefined;
  }
  const { count = 0, bytes, limit_mb: limit = 0 } = library;
  const values = await modal({
    title: t('Speicherlimit'),
    okText: 'Speichern',
    html: html`<p class="no-i18n">${t('Belegt:')} ${bold(fmtBytes(bytes))} ${tf('({0} Titel). Ist das Limit erreicht, sind keine neuen Downloads/Uploads möglich. 0 = kein Limit.', count)}</p>
      <label class="stack"><span class="label">${t('Limit in MB')}</span><input class="field" name="mb" type="number" min="0" step="100" value="${limit || 0}" /></label>
      <div class="line wrap">${LIMITS.map(
        (megabytes) =>
          html`<button type="button" class="chip" data-limit="${megabytes}">${megabytes ? tf('{0} GB', megabytes / 1000) : t('kein Limit')}</button>`,
      )}</div>`,
    onOpen(dialog) {
      const field = dialog.querySelector('input') as HTMLInputElement;
      for (const chip of dialog.querySelectorAll<HTMLElement>('[data-limit]')) {
        chip.addEventListener('click', () => (field.value = chip.dataset['limit'] ?? '0'));
      }
    },
  });
  if (!values) return undefined;
  const json = { mb: typedNumber(String(values['mb'])) || 0 };
  tellOutcome(await api(route`/api/adminx/users/${user.id}/limit`, { json }), 'Speicherlimit gespeichert');
  return undefined;
};

const remove: Extra = async (user) => {
  const values = await modal({
    title: t('Konto löschen?'),
    okText: 'Endgültig löschen',
    danger: true,
    html: html`<p class="no-i18n">${t('Löscht')} ${bold(nameOf(user))} ${t('mit Playlists, Verlauf, Teilen-Links und Designs. Die Musikdateien werden in den Ordner')} <code>_geloeschte_konten</code> ${t('auf dem Server verschoben (dort von Hand endgültig löschen).')}</p>
      <label class="stack"><span class="label no-i18n" dir="auto">${t('Zur Bestätigung E-Mail eingeben:')} ${user.email}</span><input class="field" name="confirm" autocomplete="off" spellcheck="false" /></label>`,
  });
  if (!values) return undefined;
  const json = { confirm: values['confirm'], delete_files: true };
  const reply = await changeAccount(
    user,
    route`/api/adminx/users/${user.id}/delete`,
    { json },
    (account) => account === undefined,
  );
  return tellOutcome(reply, 'Konto gelöscht') ? 'gone' : undefined;
};

export const USER_EXTRAS: readonly {
  kind: string;
  label: string;
  danger?: boolean;
  /** Whether it is offered for the account. */
  suits?(user: AdminUserRecord): boolean;
  run: Extra;
}[] = [
  { kind: 'lib', label: 'Bibliothek ansehen', run: showLibrary },
  { kind: 'edit', label: 'Name / E-Mail ändern', run: edit },
  { kind: 'pw', label: 'Neues Passwort', run: renewPassword },
  { kind: 'limit', label: 'Speicherlimit', run: limitStorage },
  { kind: '2fa', label: '2FA ausschalten', suits: ({ twofa }) => twofa, run: endTwoFactor },
  { kind: 'del', label: 'Konto löschen', danger: true, suits: ({ is_admin }) => !is_admin, run: remove },
];

export const userExtra = (kind: string, user: AdminUserRecord): Promise<Effect> | undefined =>
  USER_EXTRAS.find((extra) => extra.kind === kind)?.run(user);
