/** The user's own picture in the sidebar's footer, which leads to the account. */
import { state } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { openSettings } from '../../frame/settings/shown-section';
import { addToSidebarFooter } from '../../frame/sidebar/sidebar';
import { iconButton } from '../../ui/controls/icon-button';
import { html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { avatar } from './avatar';
import { onOwnPictureChange, ownPicture } from './own-picture';

/**
 * The picture's edge in pixels.
 */
const SIZE = 28;

/**
 * Made once and used again for the next user; showChip takes it out of the page or puts it back.
 * Its picture is empty until showChip draws it.
 */
const chip = iconButton('kavMeAv', 'Dein Profil', html``, () => openSettings('account'));
// The button shows just a picture, which avatar hides from screen readers, so its name has to come
// from the label.
chip.ariaLabel = chip.title;
chip.classList.add('full-only');

function showChip(): void {
  const { currentAuthUser: user } = state;
  if (!user) chip.remove();
  else {
    redraw(chip, avatar(user.name, SIZE, null, ownPicture()));
    // Added only when it isn't in the page yet; otherwise each redraw would move it.
    if (!chip.isConnected) addToSidebarFooter(chip, 0);
  }
}

export function startOwnChip(): void {
  showChip();
  onSignInChange(showChip);
  onOwnPictureChange(showChip);
  // The friends' answer may bring a newer picture, which ownPicture prefers to the one from the
  // sign-in.
  window.addEventListener('kavoron-friends', showChip);
}
