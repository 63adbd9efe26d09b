/** The card of a user's profile, and the editor of one's own. */
import './avatar.css';
import './own-card.css';
import './profile-card.css';
import './profile-editor.css';
import { onSignInChange } from '../../core/session';
import { avatar } from './avatar';
import { drawOwnProfile, startOwnCard } from './own-card';
import { decorateHero } from './own-card-profile';
import { startOwnChip } from './own-chip';
import { pickOwnPicture, removeOwnPicture } from './own-picture';
import { closeCard, openCard, startProfileCard } from './profile-card';
import { readProfile } from './profile-data';
import { openEditor, startProfileEditor } from './profile-editor';

export function startProfiles(): void {
  window.KavoronAvatar = avatar;
  window.KavoronProfile = { pick: pickOwnPicture, remove: removeOwnPicture };
  window.KavoronProfileUI = { openCard, closeCard, decorateHero, openEditor, profile: readProfile };
  startProfileCard();
  startProfileEditor(drawOwnProfile);
  onSignInChange(closeCard);
  startOwnCard();
  startOwnChip();
}
