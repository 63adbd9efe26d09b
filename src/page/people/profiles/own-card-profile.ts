/** What the user's own profile adds to its card: banner, status, rank and badges, and the way to the editor. */
import { t } from '../../core/text';
import { sameUser } from '../../core/turns';
import type { ProfileCards } from '../../facades/people';
import { handleActions } from '../../ui/markup/actions';
import { create, html, prepend } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { readOwnProfile } from './profile-data';
import { openEditor } from './profile-editor';
import { badgeRow, bannerMarkup, rankBlock } from './profile-parts';

/**
 * Cards that already have their click actions. decorateHero runs with each drawing of the card,
 * and the actions should be attached once; the weak set doesn't keep a dropped card alive.
 */
const prepared = new WeakSet<HTMLElement>();

/** On a slow line the button shows that it was pressed. */
async function edit(button: HTMLElement, badgesFirst = false): Promise<void> {
  button.ariaDisabled = 'true';
  await openEditor(badgesFirst);
  button.ariaDisabled = null;
}

export const decorateHero: ProfileCards['decorateHero'] = async (card) => {
  if (!card) return;
  // Taken before the wait, so that a profile arriving after a change of user is not drawn into the
  // next user's card.
  const isSame = sameUser();
  const profile = await readOwnProfile();
  const [banner, line, chips] = ['.kf-banner', '.kf-mail', '.kf-chips'].map((part) =>
    card.querySelector(part),
  );
  // Nothing is touched unless the profile came, the user is still the same and the card has the
  // three parts that are filled below.
  if (!profile?.ok || !isSame() || !banner || !line || !chips) return;

  redraw(banner, bannerMarkup(profile));
  // The place for status, bio, rank and badges is made once, below the mail line; later runs find
  // it and redraw its content.
  if (!card.querySelector('.pf-own')) line.after(create(html`<div class="pf-own"></div>`));
  const { status, bio } = profile;
  redraw(
    card.querySelector('.pf-own') ?? line,
    html`${status && html`<p class="pf-status no-i18n">${status}</p>`}
      ${bio && html`<p class="pf-bio no-i18n">${bio}</p>`}
      ${rankBlock(profile)} ${badgeRow(profile, 14, true)}`,
  );
  // The card's own drawing fills the chips without this button, so it is put back in front when it
  // is gone, and not doubled when it is still there.
  if (!chips.querySelector('[data-click="editProfile"]')) {
    prepend(
      chips,
      html`<button type="button" class="chip" data-click="editProfile"><span>✏️</span><span>${t('Profil bearbeiten')}</span></button>`,
    );
  }
  if (prepared.has(card)) return;
  prepared.add(card);
  handleActions(card, {
    editProfile: ({ element }) => edit(element),
    allBadges: ({ element }) => edit(element, true),
  });
};
