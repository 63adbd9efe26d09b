/** The home view's shelves that the server puts together for the user: publishes `window.KavoronForYou`. */
import './for-you.css';
import { page } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { loadFeed, startFeed, state } from './feed';
import { handleFeedItems } from './feed-actions';
import { startFeedMenu } from './feed-menu';
import { host } from './feed-shelves';

export function startForYou(): void {
  byId('view-download').prepend(host);
  handleFeedItems(host);
  handleActions(host, {
    'fy-refresh': () => void loadFeed(true),
    'fy-seed': ({ element }) => page.openArtistPage?.(element.dataset['fyArtist'] ?? ''),
  });
  startFeedMenu();
  startFeed();
  window.KavoronForYou = {
    load: loadFeed,
    openArtist: (name, id) => page.openArtistPage?.(name, id),
    state,
  };
}
