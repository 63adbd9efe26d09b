/** The chat with the viewers, which the DJ moderates. */
import { state } from '../../../core/page';
import { onSignInChange } from '../../../core/session';
import { byId } from '../../../ui/markup/elements';
import { makeChat } from '../../on-air/live-chat';
import { onManager } from '../manager-events';

const RESTING = 'Der Chat startet, sobald du live bist.';

export function startBroadcastChat(): void {
  const chat = makeChat(byId('oamChat'));
  chat.idle(RESTING);
  onManager('onAir', (isLive) => {
    const { currentAuthUser: user } = state;
    if (isLive && user) chat.start(user.id, true);
    else chat.idle(RESTING);
  });
  onSignInChange(() => chat.idle(RESTING));
}
