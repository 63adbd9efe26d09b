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
  // Whoever has no music yet begins with the first steps.
  byId('view-download').prepend(byId('homeFirstSteps'), host);
  handleFeedItems(host);
  handleActions(host, {
    'fy-refresh': () => void loadFeed(true),
    'fy-seed'({ element }) {
      const picture = element.querySelector('img')?.src;
      page.openArtistPage(element.dataset['fyArtist'] ?? '', undefined, picture);
    },
  });
  startFeedMenu();
  startFeed();
  window.KavoronForYou = {
    load: loadFeed,
    openArtist: (name, id) => page.openArtistPage(name, id),
    state,
  };
}
