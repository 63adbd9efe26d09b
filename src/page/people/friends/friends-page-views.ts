/** What the settings' page of friends shows. */
import { t, tf } from '../../core/text';
import type { FriendEntry, FriendRequestEntry, FriendsResponse, MeSummary } from '../../facades/people';
import { heroCard } from '../../frame/preview-tiles/hero-card';
import { waitingNote } from '../../ui/lists/waiting';
import { closeIcon, copyIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { flairMarkup } from '../badges/badge-pictures';
import { hasChat, isChanging } from '../friends-data/friends-data';
import { isHeard, offersListening } from '../listen-along/hear-along';
import { faceOf, friendSub, timeAgo } from './friend-presence';
import { canInvite } from './listen-friends';

/**
 * Skeleton that startFriendsPage puts in once; drawPage later finds the slots by id, so an id
 * changed here must change there too. The waiting card starts visible and #kfPage hidden, until
 * there is data. The form for adding stands here and not in a redrawn part, so a poll leaves
 * half-typed text alone. The words in data-click and data-submit are keys of the handler map in
 * startFriendsPage.
 */
export const pageMarkup: Markup = html`
  <section class="card" id="kfWaiting"></section>
  <div class="kf-page" id="kfPage" hidden>
    <div id="kfHero"></div>
    <section class="card">
      <h3 class="label">Dein Freundes-Code</h3>
      <div class="line">
        <output class="kf-code no-i18n" id="kfCode"></output>
        <button type="button" class="btn secondary push" data-click="copy">${copyIcon}Kopieren</button>
      </div>
      <p class="hint">Gib den Code an Freunde weiter – oder füge sie mit ihrem Code bzw. ihrer E-Mail hinzu.</p>
    </section>
    <section class="card">
      <h3 class="label">Freund hinzufügen</h3>
      <form class="line" data-submit="add" novalidate>
        <input class="field" id="kfAddIn" placeholder="Freundes-Code (KAV-…) oder E-Mail" aria-label="Freundes-Code oder E-Mail" autocomplete="off" spellcheck="false" />
        <button class="btn">Anfrage senden</button>
      </form>
      <p class="hint" id="kfMsg" role="status"></p>
    </section>
    <section class="card" id="kfIncomingCard">
      <h3 class="label">Anfragen an dich</h3>
      <ul id="kfIncoming"></ul>
    </section>
    <section class="card">
      <h3 class="label" id="kfFriendsTitle"></h3>
      <ul id="kfFriends"></ul>
    </section>
    <section class="card" id="kfOutgoingCard">
      <h3 class="label">Gesendete Anfragen</h3>
      <ul id="kfOutgoing"></ul>
    </section>
    <section class="card">
      <h3 class="label">Wer darf bei dir mithören?</h3>
      <div class="kf-privacy" id="kfPrivacy"></div>
    </section>
  </div>`;

/**
 * An empty problem is passed on as undefined, so the note tells "no failure yet" from a failure
 * with a text.
 */
export const waitingView = (problem: string): Markup => waitingNote(problem || undefined, t('Lade …'));

const pill = (text: string, extraClass = '') => html`<span class="sp-pill ${extraClass}">${text}</span>`;

/**
 * Counts anew from each answer. With three friends, two of them online and one playing, and no
 * requests, the pills read "3 Freunde", "2 online" and "1 hört gerade". One listener and one
 * request have texts of their own, because tf only fills in the number. The pill for requests is
 * left out at zero.
 */
export function heroView({ friends, incoming }: FriendsResponse): Markup {
  const requests = incoming.length;
  const listening = friends.filter(({ playing }) => playing).length;
  return heroCard(
    '#30D158',
    '👋',
    t('Freunde'),
    t('Sieh, wer online ist und was gerade läuft – und hör mit einem Klick mit.'),
    html`<p class="sp-pills">
      ${pill(tf('{0} Freunde', friends.length))}
      ${pill(tf('{0} online', friends.filter(({ online }) => online).length))}
      ${pill(listening === 1 ? t('1 hört gerade') : tf('{0} hören gerade', listening))}
      ${requests > 0 && pill(requests === 1 ? t('1 neue Anfrage') : tf('{0} neue Anfragen', requests), 'kf-asked')}
    </p>`,
  );
}

/** While a change is under way its buttons rest. */
const restWhile = (isBusy: boolean) => html`aria-busy="${String(isBusy)}"`;

/**
 * Shared by friends and requests: both show face, name and a line below, but only a friend can be
 * clicked to open the profile card.
 */
function person(
  { id, name, flair, ...rest }: FriendEntry | FriendRequestEntry,
  face: Markup,
  line: Markup,
): Markup {
  const text = html`${face}<span class="row-text">
    <span class="row-title no-i18n">${name}</span><span class="row-sub">${line}</span></span>${flairMarkup(flair, 20, { right: true })}`;
  // The key itself decides, not its value: a friend with online: false still gets the button,
  // while a request has no such key and becomes a plain span. Giving requests an online field
  // would make them clickable.
  return 'online' in rest
    ? html`<button type="button" class="kf-person" data-click="profile ${id}">${text}</button>`
    : html`<span class="kf-person">${text}</span>`;
}

/**
 * Path and body must be the same as those that remove() in friends-page.ts sends, since the
 * running change is looked up by both. Declining, taking back and unfriending share this one path.
 */
const isLeaving = (id: number) => isChanging('/api/friends/remove', { id });

/**
 * Accepting and declining both end the request, so either one under way marks the whole row as
 * busy.
 */
export function incomingRow(request: FriendRequestEntry): Markup {
  const { id, at } = request;
  const isBusy = isLeaving(id) || isChanging('/api/friends/accept', { id });
  const line = html`${tf('möchte mit dir befreundet sein · {0}', timeAgo(at))}`;
  return html`<li class="kf-line" ${restWhile(isBusy)}>
    ${person(request, faceOf(request, 36), line)}
    <span class="kf-buttons"><button type="button" class="btn small" data-click="accept ${id}">${t('Annehmen')}</button>
      <button type="button" class="btn small secondary" data-click="remove ${id}">${t('Ablehnen')}</button></span>
  </li>`;
}

/**
 * An own request can only be taken back, which is the same removal as declining, so one check is
 * enough for the busy mark.
 */
export function outgoingRow(request: FriendRequestEntry): Markup {
  const { id, at } = request;
  return html`<li class="kf-line" ${restWhile(isLeaving(id))}>
    ${person(request, faceOf(request, 30), html`${tf('wartet auf Antwort · {0}', timeAgo(at))}`)}
    <button type="button" class="btn small secondary" data-click="remove ${id}">${t('Zurückziehen')}</button>
  </li>`;
}

/**
 * Listening, chat and inviting each depend on a condition of their own, and removing is offered in
 * every case. The listen button keeps one action for both directions: its label and weight follow
 * isHeard, and toggleListen decides again on the click. Removal uses "unfriend" instead of
 * "remove", because that handler asks first.
 */
function friendButtons(friend: FriendEntry): Markup {
  const { id, name, unread } = friend;
  return html`
    ${offersListening(friend) && html`<button type="button" class="btn small ${!isHeard(friend) && 'secondary'}" data-click="listen ${id}">${isHeard(friend) ? t('Mithören beenden') : t('Mithören')}</button>`}
    ${hasChat() && html`<button type="button" class="btn small secondary" data-click="chat ${id}">💬 ${unread > 0 ? tf('{0} neu', unread) : t('Nachricht')}</button>`}
    ${canInvite() && html`<button type="button" class="btn small secondary" data-click="invite ${id}" title="${tf('{0} zum Mithören einladen', name)}">${t('Einladen')}</button>`}
    <button type="button" class="icon-btn small kf-remove" data-click="unfriend ${id}" title="${t('Entfernen')}">${closeIcon}</button>`;
}

/**
 * Unlike the rows of requests, this one hands the online state to the face as well. Only a removal
 * makes it busy; a running invitation does not.
 */
export const friendRow = (
  friend: FriendEntry,
): Markup => html`<li class="kf-line" ${restWhile(isLeaving(friend.id))}>
  ${person(friend, faceOf(friend, 36, friend.online), friendSub(friend))}
  <span class="kf-buttons">${friendButtons(friend)}</span>
</li>`;

export const nobody = (): Markup =>
  html`<li class="hint">${t('Noch keine Freunde – schick oben eine Anfrage.')}</li>`;

/**
 * The texts stay untranslated here and pass through t() at each drawing. A value travels through
 * data-click to choosePrivacy, which accepts only keys of PRIVACY_NOTICES, so a new choice needs
 * an entry in both places. The compiler demands it there, but not in this list.
 */
const PRIVACY: readonly (readonly [value: MeSummary['privacy'], title: string, line: string])[] = [
  ['all', 'Alle', 'jeder in „Live mithören“'],
  ['friends', 'Nur Freunde', 'nur deine Freundesliste'],
  ['none', 'Niemand', 'du bist unsichtbar'],
];

/**
 * With "friends" chosen, aria-pressed is false, true, false in the order of PRIVACY. A value
 * outside the list leaves all the buttons unpressed.
 */
export const privacyChoices = (chosen: string): Markup[] =>
  PRIVACY.map(([value, title, line]) => {
    const isOn = value === chosen;
    return html`<button type="button" class="card ${isOn && 'on'}" aria-pressed="${String(isOn)}" data-click="privacy ${value}"><b>${t(title)}</b><span class="hint">${t(line)}</span></button>`;
  });
