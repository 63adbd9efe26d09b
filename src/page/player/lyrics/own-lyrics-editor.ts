/** The dialog in which the user writes, pastes, times and deletes the lyrics of a song. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { serverModule } from '../../core/request';
import { authToken, onUserChange } from '../../core/session';
import { isolated, t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { create, html, type Markup } from '../../ui/markup/markup';
import { openOverlay } from '../../ui/overlays/overlays';
import { identityOf, identityQuery } from './song-lyrics';

interface OwnLyricsRecord {
  /** Only then may the user change them. */
  mine: boolean;
  text: string;
  /** "lrc" when the text came with times. */
  source: string;
  sync: 'queued' | 'working' | 'error' | '';
  sync_error: string;
  synced: boolean;
}

interface OwnLyricsInfo {
  artist: string;
  title: string;
  /** The song can be timed by the program on the user's PC, and that runs now. */
  can_sync: boolean;
  helper_active: boolean;
  /** The user uploaded the song, so its lyrics are for everyone. */
  for_all: boolean;
  own: OwnLyricsRecord | null;
}

const ask = serverModule('kavoron_songtext', { unreadable: 'Serverfehler' });

export const askOwnLyrics = (name: TrackName) => ask<OwnLyricsInfo>(`/api/lyrics/own?${identityQuery(name)}`);

function stateOf({ sync, sync_error: failure, synced }: Partial<OwnLyricsRecord>): string {
  if (sync === 'queued') return t('Wartet auf den ZA-Roradu …');
  if (sync === 'working') return t('Der ZA-Roradu passt den Text gerade an …');
  if (sync === 'error') return t('Anpassen fehlgeschlagen') + (failure ? `: ${t(failure)}` : '');
  return t(synced ? 'Läuft im Takt mit' : 'Ohne Zeiten (läuft nicht mit)');
}

function alignmentHint({ can_sync: canSync, helper_active: isActive }: Partial<OwnLyricsInfo>): string {
  if (!canSync) return 'Geht nur, wenn der Song in deiner Bibliothek liegt oder dein eigener Upload ist.';
  return isActive
    ? 'Der ZA-Roradu findet, wann welche Zeile gesungen wird – dauert meist unter einer Minute.'
    : 'Der ZA-Roradu ist gerade nicht aktiv – der Text wird angepasst, sobald er läuft.';
}

function dialog(info: Partial<OwnLyricsInfo>): Markup {
  const { artist, title, can_sync: canSync, for_all: isForAll, own } = info;
  return html`<div class="modal" id="stModal" aria-labelledby="stModalTitle">
    <div class="modal-box">
      <h3 id="stModalTitle">Eigener Songtext</h3>
      <p class="no-i18n">${artist && `${isolated(artist)} – `}${isolated(title ?? '')}</p>
      <textarea class="field" id="stText" spellcheck="false" aria-labelledby="stModalTitle" placeholder="Songtext hier einfügen – z. B. den Text von Suno. Markierungen wie [Refrain] werden ausgeblendet. Ein .lrc-Text mit Zeitstempeln läuft sofort mit."></textarea>
      <label class="option">
        <input type="checkbox" class="switch" id="stSync" ${canSync ? html`checked` : html`disabled`} />
        <span>Mit dem ZA-Roradu im Takt anpassen<small class="hint">${alignmentHint(info)}</small></span>
      </label>
      <p class="hint">
        ${own && html`<b>Gespeichert:</b> ${stateOf(own)}<br />`}
        ${isForAll ? 'Das ist dein eigener Upload – der Songtext gilt für alle, die ihn hören.' : 'Der Songtext gilt nur für dich.'}
      </p>
      <div class="modal-actions">
        ${own?.mine && html`<button type="button" class="btn danger" data-click="delete">Löschen</button>`}
        ${own?.mine && canSync && own.source !== 'lrc' && html`<button type="button" class="btn secondary" data-click="align">Neu anpassen</button>`}
        <button type="button" class="btn secondary push" data-click="close">Abbrechen</button>
        <button type="button" class="btn" data-click="save">Speichern</button>
      </div>
    </div>
  </div>`;
}

let closeEditor = () => {};
// Another one would save the text as their own.
onUserChange(() => closeEditor());

const turn = createTurns();

/** `onChange` hears of lyrics that were stored, deleted or sent to be timed. */
export async function openOwnLyrics(
  name: TrackName | null,
  onChange: (name: TrackName) => unknown,
): Promise<void> {
  const refusal = name ? !authToken() && 'Bitte zuerst anmelden' : 'Gerade läuft kein Song';
  if (!name || refusal) {
    page.showToast(t(refusal || ''));
    return;
  }
  const isNewest = turn();
  const info = await askOwnLyrics(name);
  // Another editor would cover what is being typed in this one.
  if (!isNewest()) return;
  if (!info.ok) {
    page.showToast(t(info.error || 'Fehler'));
    return;
  }

  closeEditor();
  const modal = create(dialog(info));
  const close = openOverlay(modal, () => void leave(), { focus: modal.querySelector('textarea') });
  closeEditor = close;
  const text = byId('stText', HTMLTextAreaElement);
  text.value = (info.own?.mine && info.own.text) || '';
  const stored = text.value;

  /** A key or a click beside the editor may be a slip, and the text long. */
  async function leave(): Promise<void> {
    if (
      text.value === stored ||
      (await page.showConfirm(t('Den Text verwerfen, ohne ihn zu speichern?'), t('Eigener Songtext')))
    ) {
      close();
    }
  }

  async function send(button: HTMLElement, path: string, done: string, fields: object = {}): Promise<void> {
    button.classList.add('busy');
    const reply = await ask<{ msg: string }>(`/api/lyrics/own${path}`, {
      json: { ...identityOf(name ?? ''), ...fields },
    });
    button.classList.remove('busy');
    page.showToast(t(reply.ok ? reply.msg || done : reply.error || 'Fehler'));
    if (!reply.ok) return;
    close();
    onChange(name ?? '');
  }

  handleActions(modal, {
    close,
    delete: ({ element }) => void send(element, '/delete', 'Eigener Songtext gelöscht'),
    align: ({ element }) => void send(element, '/sync', 'Wird neu angepasst'),
    save({ element }) {
      if (text.value.trim() === '') page.showToast(t('Bitte einen Songtext einfügen'));
      else {
        const sync = byId('stSync', HTMLInputElement).checked;
        void send(element, '', 'Songtext gespeichert', { text: text.value, sync });
      }
    },
  });
}
