/** The card of a user's profile, and the editor of one's own. */
import './avatar.css';
import { startAvatars } from './avatar';

export function startProfiles(): void {
  startAvatars();
}
