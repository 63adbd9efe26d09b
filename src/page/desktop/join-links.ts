/** A link like kavoron://join/AB12CD opens the jam's view and joins: for who isn't signed in, right after the sign-in. */
import { state } from '../core/page';
import { onSignInChange } from '../core/session';
import { uncoverViews } from '../frame/views/uncover-views';
import { openView } from '../frame/views/views';
import { joinJamWithCode } from '../people/jams/jam-session';

/** The code of a link that came before the sign-in. */
let waiting: string | undefined;

function follow(code: string): void {
  waiting = state.currentAuthUser ? undefined : code;
  if (waiting) return;
  uncoverViews();
  openView('jam');
  void joinJamWithCode(code);
}

export function startJoinLinks(): void {
  window.DesktopBridge?.onJamJoinCode(follow);
  onSignInChange(() => {
    // The others are yet to deal with the new user.
    if (waiting) setTimeout(follow, 0, waiting);
  });
}
