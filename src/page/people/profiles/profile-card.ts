/** The card of a user's profile, which opens beside what was clicked. */
import { page } from '../../core/page';
import { whenOffered } from '../../core/started';
import { grouped, joinFacts, t, tf } from '../../core/text';
import type { FriendEntry, ProfileCards } from '../../facades/people';
import { playCommunityStation } from '../../music/radio/community-stations';
import { type Action, handleActions } from '../../ui/markup/actions';
import { usersIcon } from '../../ui/markup/icons';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { flairMarkup } from '../badges/badge-pictures';
import { stopListenAlong } from '../listen-along/following';
import { hearAlong, isHeard } from '../listen-along/hear-along';
import { avatar } from './avatar';
import { askProfiles, flairOf, type Profile, readProfile } from './profile-data';
import { badgeRow, bannerMarkup, monthOf, playlistsMarkup, rankBlock } from './profile-parts';

/**
 * The card's width in pixels as place reckons with it, before the card is measured.
 */
const WIDTH = 320;
/**
 * The least distance in pixels to the window's edges, and also the gap between the card and what
 * was clicked.
 */
const MARGIN = 10;
/** As much as a card mostly needs, before it is known. */
const USUAL_HEIGHT = 430;

/**
 * The one open card, with the function that takes it off the layers. Undefined while none is open;
 * openCard also tells by it whether its own card is still the one shown.
 */
let shown: { card: HTMLElement; leave: () => void } | undefined;

/**
 * What the card is drawn from. The friend's entry is known at the click, if there is one; the
 * profile begins as a failed reply and is replaced when the server answers.
 */
interface User {
  id: number;
  friend: FriendEntry | null | undefined;
  profile: Profile;
}

/**
 * The profile leads and the friend's entry stands in, also for an empty name. So the head can be
 * drawn before the profile is there.
 */
const nameOf = ({ profile, friend }: User) => profile.name || friend?.name || '?';
const pictureOf = ({ profile, friend }: User) => profile.avatar || friend?.avatar || null;

/**
 * Used twice: with the friend's entry alone while the profile loads, then with both.
 */
function headMarkup(user: User): Markup {
  const { profile, friend } = user;
  const since = monthOf(profile.created_at);
  const facts = joinFacts(
    since && `${t('dabei seit')} ${since}`,
    profile.plays && `${grouped(profile.plays)} ${t('Titel gehört')}`,
  );
  // The frame comes from the profile's quest, else from the friend's entry; without either, avatar
  // draws none.
  const frame = profile.quest?.frame ?? friend?.flair?.frame;
  return html`${bannerMarkup(profile)}
    <div class="pf-head">
      ${avatar(nameOf(user), 76, friend ? friend.online : null, pictureOf(user), frame)}
      <h3><bdi class="no-i18n">${nameOf(user)}</bdi>${flairMarkup(flairOf(profile) ?? friend?.flair, 20)}</h3>
      ${facts && html`<p class="hint">${facts}</p>`}
    </div>`;
}

/**
 * While this user is heard along, the button ends that. Otherwise it starts it, and is left out
 * unless the friend's entry allows listening.
 */
function actionsMarkup({ id, friend }: User): Markup {
  const along = isHeard({ id });
  const button = (action: string, text: string, look = 'secondary') =>
    html`<button type="button" class="btn small ${look}" data-click="${action}">${t(text)}</button>`;
  return html`<div class="pf-actions">
    ${along ? button('listen', 'Mithören beenden') : friend?.can_listen && button('listen', '🎧 Mithören', '')}
    ${button('write', '💬 Nachricht')} ${button('invite', 'Einladen')}
    <button type="button" class="icon-btn small" data-click="friends" title="${t('Alle Freunde')}">${usersIcon}</button>
  </div>`;
}

/**
 * Parts without content are left out. The quest shows from level 1 on and its streak from 1 on.
 * The user's own card has no row of actions.
 */
function profileMarkup(user: User): Markup {
  const { profile } = user;
  const { status, now, bio, quest, badges = [] } = profile;
  return html`${headMarkup(user)}
    <div class="pf-body">
      ${status && html`<p class="pf-status no-i18n">${status}</p>`}
      ${now && html`<p class="pf-now cut no-i18n">♪ ${now}</p>`}
      ${bio && html`<h4>${t('Über mich')}</h4><p class="pf-bio no-i18n">${bio}</p>`}
      ${rankBlock(profile)}
      ${
        quest &&
        quest.level > 0 &&
        html`<p class="pf-quest"><span>🎯</span><span>${t('Quest-Level')}</span><b class="no-i18n">${quest.level}</b>${
          quest.streak > 0 && html`<span class="push no-i18n">⚡ ${quest.streak}</span>`
        }</p>`
      }
      ${badges.length > 0 && html`<h4>${t('Abzeichen')}</h4>${badgeRow(profile, 20)}`}
      ${playlistsMarkup(user.id, profile)}
    </div>
    ${!profile.mine && actionsMarkup(user)}`;
}

/**
 * Works after the card has closed, so the outcome is told in a notice.
 */
async function invite(user: User): Promise<void> {
  const { ok, error } = await askProfiles('/api/friends/invite', { json: { id: user.id } });
  page.showToast(ok ? tf('{0} ist eingeladen', nameOf(user)) : t(error ?? 'Einladung ging nicht'));
}

function toggleListening(user: User): void {
  if (isHeard(user)) stopListenAlong();
  else hearAlong(user.id, nameOf(user));
}

/** Each closes the card first. */
const actionsFor = (user: User): Record<string, Action> => ({
  // The name travels encoded in the markup's action and is decoded here. Markup that carried it
  // plain would fail on a bare percent sign.
  play: ({ argument }) => void playCommunityStation(user.id, decodeURIComponent(argument)),
  listen: () => toggleListening(user),
  write: () =>
    whenOffered('KavoronChat', (chat) => chat.open(user.id, { name: nameOf(user), avatar: pictureOf(user) })),
  invite: () => void invite(user),
  friends: () => window.KavoronFriends?.open(),
});

/**
 * A first place by the expected size, right of the anchor and 60 pixels above its top, within the
 * window. In 1280 × 800 the card lies at most at left 944 and top 360, so an anchor with right 240
 * and top 200 gives 250 and 140. Without an anchor those same numbers stand in.
 */
function place(card: HTMLElement, anchor: Element | null | undefined): void {
  const { right, top } = anchor?.getBoundingClientRect() ?? { right: 240, top: 200 };
  const { innerWidth, innerHeight } = window;
  card.style.left = `${Math.max(MARGIN, Math.min(innerWidth - WIDTH - 16, right + MARGIN))}px`;
  card.style.top = `${Math.max(MARGIN, Math.min(innerHeight - USUAL_HEIGHT - MARGIN, top - 60))}px`;
}

/**
 * Corrects the place by the real size, moving left or up but not back. In a window 800 high, a
 * card 600 high at top 360 goes to 190. A card larger than the window keeps the margin at its top
 * and left.
 */
function keepInWindow(card: HTMLElement): void {
  const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = card;
  const furthest = window.innerWidth - MARGIN - offsetWidth;
  const lowest = window.innerHeight - MARGIN - offsetHeight;
  if (offsetLeft > furthest) card.style.left = `${Math.max(MARGIN, furthest)}px`;
  if (offsetTop > lowest) card.style.top = `${Math.max(MARGIN, lowest)}px`;
}

export function closeCard(): void {
  const { card, leave } = shown ?? {};
  // Cleared before leaving the layer, so that a call coming back here meanwhile finds nothing left
  // to close.
  shown = undefined;
  leave?.();
  card?.remove();
}

/**
 * Shows a card at once with what is known, then fills it when the profile arrives. An open card is
 * closed first, so there is one at a time.
 */
export const openCard: ProfileCards['openCard'] = async (id, anchor, friend) => {
  closeCard();
  const user: User = { id, friend, profile: { ok: false } };
  const card = create(html`<div class="pf-pop" id="pfPop" role="dialog" aria-label="${t('Profil')}"></div>`);
  render(
    card,
    html`${friend ? headMarkup(user) : bannerMarkup()}
      <div class="pf-body"><p class="hint" id="pfWait" role="status">${t('Lädt …')}</p></div>`,
  );
  document.body.append(card);
  place(card, anchor);
  // The layer gets closeCard, so that it can close the card itself; `leave` is kept for closing
  // from here.
  shown = { card, leave: openLayer(closeCard, { level: 'menu', element: card }) };

  // Asks the server even if a recent answer is stored, as the card shows what the user hears now.
  user.profile = await readProfile(id, true);
  // Meanwhile the card may have been closed or another opened. Then this answer must not draw or
  // attach anything.
  if (shown?.card !== card) return;
  if (!user.profile.ok) {
    const { error } = user.profile;
    // The failure takes the place of the waiting text; the head drawn from the friend's entry
    // stays.
    render(card.querySelector('#pfWait') ?? card, html`${t(error ?? 'Profil nicht verfügbar')}`);
    return;
  }
  render(card, profileMarkup(user));
  // The full content is often of another height than was expected, so the card is measured once it
  // is drawn.
  keepInWindow(card);
  handleActions(
    card,
    Object.fromEntries(
      Object.entries(actionsFor(user)).map(([name, act]): [string, Action] => [
        name,
        (call) => {
          // Closing comes first, so that what the action opens doesn't share the page with the
          // card. The actions still have the user's data, which doesn't depend on the card.
          closeCard();
          act(call);
        },
      ]),
    ),
  );
};

export function startProfileCard(): void {
  // After resizing, the card is pushed back inside but doesn't follow its anchor.
  window.addEventListener('resize', () => shown && keepInWindow(shown.card));
  // The press goes on to what lies there: it may open the next card. In a conversation it stays, for both are about the
  // same friend.
  window.addEventListener(
    'pointerdown',
    ({ target }) => {
      // Without an open card this may hold as well; closeCard then does nothing.
      if (target instanceof Element && !shown?.card.contains(target) && !target.closest('[data-fid]'))
        closeCard();
    },
    true,
  );
}
