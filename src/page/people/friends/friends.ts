/** Who is online and hears what: the friends' box in the sidebar, and their page in the settings. */
import { startPoll } from '../../core/poll';
import { onSignInChange } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { onPlayingChange } from '../../player/playback/what-plays';
import {
  friendsData,
  loadFriends,
  markRead,
  onFriendsChange,
  tellFriendsChange,
} from '../friends-data/friends-data';
import { drawBox, startFriendsBox } from './friends-box';
import { drawPage, openFriends, startFriendsPage } from './friends-page';
import { drawInvitation, startInvitations } from './listen-invitation';

const PACE = 10_000;
/** While the window is minimised, a message is worth a tone and a notification all the same. */
const UNSEEN_PACE = 30_000;

export function startFriends(): void {
  startFriendsBox();
  startFriendsPage();
  startInvitations();
  onFriendsChange(drawBox);
  onFriendsChange(drawPage);
  onFriendsChange(drawInvitation);
  // Whom one can invite and hear depends on what plays here.
  onPlayingChange(tellFriendsChange);
  onSignInChange(tellFriendsChange);
  whenLoaded(() => {
    startPoll(loadFriends, { every: PACE, hidden: UNSEEN_PACE });
    onSignInChange(() => void loadFriends());
  });

  window.KavoronFriends = {
    open: openFriends,
    reload: loadFriends,
    get data() {
      return friendsData();
    },
    markRead,
  };
}
