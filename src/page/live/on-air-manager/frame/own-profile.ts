/** Who the user is to viewers: a card, and the dialog that changes it. */
import { page, state } from '../../../core/page';
import { onUserChange } from '../../../core/session';
import { t, tf } from '../../../core/text';
import { handleActions } from '../../../ui/markup/actions';
import { byId } from '../../../ui/markup/elements';
import { create, html, type Markup, render } from '../../../ui/markup/markup';
import { openOverlay } from '../../../ui/overlays/overlays';
import { avatarMarkup } from '../../on-air/on-air-parts';
import { askOnAir } from '../../on-air/on-air-request';
import { addManagerActions, onManager } from '../manager-events';
import { type DjProfile, manager, type OnAirMeReply } from '../manager-state';

const SITE_CHIP = {
  pending: ['', '⏳ Wird geprüft'],
  approved: ['good', '✓ Freigegeben'],
  rejected: ['error', '✕ Abgelehnt'],
} as const;

function siteChip({ website, website_status: status }: Partial<DjProfile>): Markup | false {
  const [look, text] = (status && SITE_CHIP[status]) || [];
  return Boolean(website && text) && html`<span class="badge oam-site ${look}">${text}</span>`;
}

function card(): Markup {
  const { me } = manager;
  if (!state.currentAuthUser) return html`<p class="hint">Bitte melde dich an, um live zu gehen.</p>`;
  if (!me?.ok) {
    return html`<p class="hint ${me && 'error'}">${t(me ? (me.error ?? 'Fehler') : 'Lädt …')}</p>`;
  }
  const { profile = {} as Partial<DjProfile>, user_name = '', avatar, followers = 0 } = me;
  const name = profile.dj_name || user_name;
  const chip = siteChip(profile);
  return html`
    <div class="line">
      ${avatarMarkup({ name, avatar: avatar ?? null })}
      <span class="row-text">
        <b class="row-title no-i18n">${name}</b>
        <span class="row-sub"><span class="no-i18n">${tf('{0} Follower', followers)}</span>${chip && html` · ${chip}`}</span>
      </span>
      <button type="button" class="btn small secondary" data-click="editprof">Bearbeiten</button>
    </div>
    ${
      profile.website_status === 'rejected' &&
      Boolean(profile.website_note) &&
      html`<p class="hint"><b>Hinweis vom Admin:</b> <span class="no-i18n">${profile.website_note}</span></p>`
    }`;
}

const renderSide = (): void => render(byId('oamSide'), card());

let closeEditor = () => {};
// Another one would save it as their own.
onUserChange(() => closeEditor());

function editProfile(): void {
  const { me } = manager;
  if (!me?.ok) return;
  const { profile = {} as Partial<DjProfile>, user_name } = me;
  const overlay = create(html`
    <div class="modal" aria-labelledby="oamProfileTitle">
      <form class="modal-box oam-dialog" data-submit="save">
        <h3 id="oamProfileTitle">DJ-Profil</h3>
        <label class="oam-field"><span class="label">DJ-Name</span>
          <input class="field" id="oamName" maxlength="40" autocomplete="off" value="${profile.dj_name}" placeholder="${user_name}" /></label>
        <label class="oam-field"><span class="label">Über dich</span>
          <textarea class="field" id="oamBio" maxlength="400" rows="4" placeholder="Genres, wann du auflegst, …">${profile.bio}</textarea></label>
        <label class="oam-field"><span class="label line">Deine Webseite ${siteChip(profile)}</span>
          <input class="field" id="oamSite" maxlength="200" autocomplete="off" value="${profile.website}" placeholder="https://dj-name.example" /></label>
        <p class="hint">Deine Webseite erscheint in deinem Profil, sobald ein Admin sie geprüft hat.</p>
        <div class="modal-actions">
          <button type="button" class="btn secondary" data-click="close">Abbrechen</button>
          <button class="btn" id="oamSaveProfile">Profil speichern</button>
        </div>
      </form>
    </div>`);
  const close = openOverlay(overlay, () => close(), {
    focus: overlay.querySelector<HTMLElement>('#oamName'),
  });
  closeEditor = close;

  async function save(): Promise<void> {
    const button = byId('oamSaveProfile', HTMLButtonElement);
    button.classList.add('busy');
    button.disabled = true;
    const json = {
      dj_name: byId('oamName', HTMLInputElement).value,
      bio: byId('oamBio', HTMLTextAreaElement).value,
      website: byId('oamSite', HTMLInputElement).value,
    };
    const reply = await askOnAir<OnAirMeReply>('/api/onair/me', { json });
    button.classList.remove('busy');
    button.disabled = false;
    if (!reply.ok) return page.showToast(t(reply.error ?? 'Fehler'));
    manager.me = reply;
    renderSide();
    close();
    const { website, website_status: status } = reply.profile ?? {};
    const isNewSite = status === 'pending' && website !== profile.website;
    page.showToast(
      t(isNewSite ? 'Gespeichert – deine Webseite wird von einem Admin geprüft' : 'Profil gespeichert'),
    );
  }
  handleActions(overlay, {
    close: () => close(),
    save({ event }) {
      event.preventDefault();
      void save();
    },
  });
}

export function startOwnProfile(): void {
  addManagerActions({ editprof: editProfile });
  onManager('opened', renderSide);
  renderSide();
}
