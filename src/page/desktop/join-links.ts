/**
 * A link like kavoron://join/AB12CD opens the jam's view and joins: for who isn't signed in, right after the sign-in.
 * Whoever is in a jam comes back to it the same way when another language restarts the page.
 */
import { state } from '../core/page';
import { onRestart } from '../core/restart';
import { onSignInChange } from '../core/session';
import { uncoverViews } from '../frame/views/uncover-views';
import { openView } from '../frame/views/views';
import { joinJamWithCode, wantedJam } from '../people/jams/jam-session';

/** What waits for a sign-in: anybody's after a link, only this user's after a restart. */
let waiting: { code: string; userId?: number } | undefined;

/** Belongs to the window, so that it is gone with it. */
const KEY = 'kavoron_jam_before_restart';

function follow(code: string): void {
  waiting = state.currentAuthUser ? undefined : { code };
  if (waiting) return;
  uncoverViews();
  openView('jam');
  void joinJamWithCode(code);
}

export function startJoinLinks(): void {
  waiting = JSON.parse(sessionStorage.getItem(KEY) ?? 'null') ?? undefined;
  sessionStorage.removeItem(KEY);
  onRestart(() => {
    const [code, userId] = [wantedJam(), state.currentAuthUser?.id];
    if (code) sessionStorage.setItem(KEY, JSON.stringify({ code, userId }));
  });
  window.DesktopBridge?.onJamJoinCode(follow);
  onSignInChange((user) => {
    if (!user || !waiting) return;
    const { code, userId = user.id } = waiting;
    waiting = undefined;
    // The others are yet to deal with the new user.
    if (userId === user.id) setTimeout(follow, 0, code);
  });
}
