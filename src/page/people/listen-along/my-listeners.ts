/** Shows beside the song's title and in the fullscreen player who hears along with the user. */
import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { requestQuietly } from '../../core/request';
import { whenLoaded } from '../../core/started';
import { isolated, tf } from '../../core/text';
import { addTitleTag } from '../../player/bars/player-bars';
import { isRunning } from '../../player/playback/sources';
import { withList } from '../../server/replies';
import { byId } from '../../ui/markup/elements';
import { headphonesIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redraw, redrawHidden } from '../../ui/markup/redraw';

/**
 * Milliseconds from one poll to the next.
 */
const PACE = 4000;
const timeLimit = 10_000;

/** A click on it doesn't open the fullscreen player, which the bar around it does. */
const barBadge = create(
  html`<span class="badge la-listeners" id="dtbListenersBadge" data-click="stay" hidden></span>`,
);

/**
 * Listeners are possible while somebody is signed in, a track has a name and the user is not
 * hearing along with somebody else. pollMyListeners asks this before the request and again after
 * it.
 */
const canHaveListeners = () =>
  Boolean(state.currentAuthUser && state.currentTrackName) && !isRunning('along');

function draw(names: readonly string[]): void {
  // One name is shown itself, three names give "3 hören mit". With none the label goes unused, as
  // the loop below hides the badge and goes on before drawing it.
  const label = names.length === 1 ? isolated(names[0] ?? '') : tf('{0} hören mit', names.length);
  for (const badge of [barBadge, byId('fsListenersBadge')]) {
    redrawHidden(badge, names.length === 0);
    if (badge.hidden) continue;
    redraw(
      badge,
      html`${headphonesIcon}<span class="cut ${names.length === 1 && 'no-i18n'}">${label}</span>`,
    );
    const all = names.map(isolated).join(', ');
    // The title is written only if the names differ from what data-tip holds, so an unchanged list
    // doesn't touch the badge with each poll.
    if (badge.dataset['tip'] !== all) badge.title = all;
  }
}

async function pollMyListeners(): Promise<void> {
  if (!canHaveListeners()) {
    draw([]);
    return;
  }
  const request = requestQuietly<{ listeners: readonly string[] }>('/api/listen/my_listeners', { timeLimit });
  const { ok, listeners } = await withList(request, 'listeners', 'string');
  // The answer can come after the music stopped or the user signed out, hence the second question.
  // A failed request empties the badges too, so no old names stay.
  draw(ok && canHaveListeners() ? listeners : []);
}

export function startListenersBadges(): void {
  addTitleTag(barBadge);
  byId('fsListenersBadge').classList.add('la-listeners');
  // The first poll waits until the page has loaded, and polling pauses while the page is hidden.
  whenLoaded(() => startPoll(pollMyListeners, { every: PACE, hidden: 'pause' }));
}
