/** The card of the user's own profile, at the head of the settings' account page. */
import { page, state } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { grouped, t } from '../../core/text';
import type { MeSummary } from '../../facades/people';
import { loadWhenShown, settingsPage } from '../../frame/settings/settings-pages';
import { isSectionOn } from '../../frame/settings/shown-section';
import { copy } from '../../ui/controls/clipboard';
import { handleActions } from '../../ui/markup/actions';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { flairMarkup } from '../badges/badge-pictures';
import { friendsData, loadFriends } from '../friends-data/friends-data';
import { avatar } from './avatar';
import { decorateHero } from './own-card-profile';
import { onOwnPictureChange, ownPicture, pickOwnPicture, removeOwnPicture } from './own-picture';
import { monthOf } from './profile-parts';

/**
 * Keyed by the privacy value that the friends' answer carries; the texts are translated where they
 * are shown.
 */
const PRIVACY = {
  all: '🎧 Alle dürfen mithören',
  friends: '🎧 Nur Freunde hören mit',
  none: '🙈 Niemand hört mit',
};

/**
 * The empty places of the card. draw fills them by their class, and a change of sign-in renders
 * them empty again, which drops the former user's content.
 */
const parts = html`<div class="kf-banner"></div>
  <div class="kf-face"></div>
  <div class="kf-who">
    <h3 class="kf-name"></h3>
    <p class="kf-mail hint"></p>
  </div>
  <div class="kf-chips"></div>
  <div class="kf-stats"></div>
  <div class="kf-foot"></div>`;
/**
 * Made once and kept. It stays hidden until takePlace finds somebody signed in.
 */
const card = create(html`<section class="card kf-hero" hidden>${parts}</section>`);

/**
 * Redraws one part of the card, found by its class.
 */
const draw = (part: string, markup: Markup) => redraw(card.querySelector(`.${part}`) ?? card, markup);

/**
 * A number with its name below. A value that is no number shows a dash, while 0 shows as 0. With
 * `leads` the tile is a button that opens the friends.
 */
const tile = (value: number | undefined, name: string, leads = false) => {
  const content = html`<b class="no-i18n">${typeof value === 'number' ? grouped(value) : '–'}</b><span>${t(name)}</span>`;
  return leads
    ? html`<button type="button" class="kf-stat" data-click="friends">${content}</button>`
    : html`<div class="kf-stat">${content}</div>`;
};

/**
 * Both arguments come from the friends' data and may be missing. Then the chips for code,
 * two-factor sign-in and privacy are left out, and those for the picture remain.
 */
function chips(me: MeSummary | undefined, code: string | undefined): Markup {
  // Object.hasOwn lets through just the three keys above. A value such as "toString" would
  // otherwise find an inherited function, and an unknown one gives no chip.
  const privacy = me && Object.hasOwn(PRIVACY, me.privacy) && PRIVACY[me.privacy];
  return html`
    <button type="button" class="chip" data-click="pick"><span>📷</span><span>${ownPicture() ? t('Bild ändern') : t('Profilbild hinzufügen')}</span></button>
    ${ownPicture() && html`<button type="button" class="chip" data-click="remove"><span>🗑</span><span>${t('Bild entfernen')}</span></button>`}
    ${code && html`<button type="button" class="chip no-i18n" data-click="copy" title="${t('Kopieren')}">🔗 ${code}</button>`}
    ${me && html`<button type="button" class="chip ${me.twofa && 'good'}" data-click="twoFactor">${me.twofa ? t('🔒 2FA an') : t('🔓 2FA aus')}</button>`}
    ${privacy && html`<span class="chip still">${t(privacy)}</span>`}`;
}

/** While somebody is signed in, the card stands in the place of the plain one. */
function takePlace(): void {
  // One flag steers both cards, so that the plain account card is hidden exactly while this one is
  // shown.
  const isSignedIn = state.currentAuthUser !== null;
  card.hidden = !isSignedIn;
  document.getElementById('accountCard')?.classList.toggle('kf-hide', isSignedIn);
}

/**
 * Also for others who changed the profile: it redraws what the profile adds and leaves the rest of
 * the card alone. It doesn't wait for the answer.
 */
export const drawOwnProfile = () => void decorateHero(card);

/**
 * Draws the whole card from what is known now. It asks the server for nothing itself, apart from
 * the profile that drawOwnProfile reads at the end.
 */
function showCard(): void {
  const { currentAuthUser: user } = state;
  if (!user) return;
  const friends = friendsData();
  const me = friends?.me;
  // Name and email come from the friends' answer, and until that is there from the sign-in, so the
  // card has a face at once.
  const { name, email } = me ?? user;
  const since = monthOf(me?.created_at);
  draw(
    'kf-face',
    html`<button type="button" data-click="pick" title="${t('Profilbild ändern')}">${avatar(name, 76, null, ownPicture(), me?.flair?.frame)}<i class="kf-camera" aria-hidden="true">📷</i></button>`,
  );
  draw('kf-name', html`<bdi class="no-i18n">${name}</bdi>${flairMarkup(me?.flair, 24)}`);
  draw(
    'kf-mail',
    html`<bdi class="no-i18n">${email}</bdi>${since && html`<span> · ${t('dabei seit')} ${since}</span>`}`,
  );
  draw('kf-chips', chips(me, friends?.code));
  // Without the friends' answer this part stays empty, rather than showing four dashes.
  draw(
    'kf-stats',
    html`${me && [tile(me.stats.tracks, 'Titel'), tile(me.stats.playlists, 'Playlists'), tile(me.stats.friends, 'Freunde', true), tile(me.stats.plays, 'Mal gehört')]}`,
  );
  draw(
    'kf-foot',
    html`<button type="button" class="btn secondary small" data-click="friends">${t('Freunde')}</button>
      <button type="button" class="btn secondary small" data-click="signOut">${t('Abmelden')}</button>`,
  );
  // Must come last: decorateHero puts its button into the chips, and drawing them afterwards could
  // take it away again.
  drawOwnProfile();
}

async function copyCode(): Promise<void> {
  const code = friendsData()?.code;
  if (!code) return;
  // The notice waits for the clipboard, as copying can fail.
  page.showToast(t((await copy(code)) ? 'Freundes-Code kopiert' : 'Kopieren ging nicht'));
}

export function startOwnCard(): void {
  const account = settingsPage('account');
  const heading = account.querySelector('.st-h');
  // The card goes below the page's heading, or to the top where there is none.
  if (heading) heading.after(card);
  else account.prepend(card);
  // The actions are attached once to the card itself, whose content is redrawn later. decorateHero
  // adds two more, editProfile and allBadges, to the same card.
  handleActions(card, {
    pick: pickOwnPicture,
    remove: () => void removeOwnPicture(),
    copy: () => void copyCode(),
    friends: () => window.KavoronFriends?.open(),
    signOut: () => page.logoutUser(),
    twoFactor: () =>
      account.querySelector('.tf-card')?.scrollIntoView({ behavior: 'smooth', block: 'center' }),
  });

  // Its profile is asked for only when somebody sees it.
  const showIfSeen = () => {
    // Events may come while another section is open. Nothing is drawn then; the card is drawn when
    // the account page is shown.
    if (isSectionOn('account')) showCard();
  };
  // Draws first with what is there, then loads the friends. Their event draws the card again with
  // numbers, code and privacy.
  loadWhenShown('account', () => {
    showCard();
    void loadFriends();
  });
  onOwnPictureChange(showIfSeen);
  window.addEventListener('kavoron-friends', showIfSeen);
  onSignInChange(() => {
    // Also what the profile has added goes with its user.
    render(card, parts);
    takePlace();
    showIfSeen();
  });
}
