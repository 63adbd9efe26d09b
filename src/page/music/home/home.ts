/** The home view: a greeting, the user's own music and songs to discover. */
import './home.css';
import { greeting } from '../../../shared/greeting';
import { page, state, wrap } from '../../core/page';
import { whenLoaded } from '../../core/started';
import { isolated, t } from '../../core/text';
import { showTrackContextMenu } from '../../frame/track-menu/track-menu';
import { addTab, HOME } from '../../frame/views/views';
import { onRecentPlay } from '../../player/now-playing/now-playing';
import { onPlayingChange } from '../../player/playback/what-plays';
import { handleActions, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { homeIcon } from '../../ui/markup/icons';
import { create, html, render } from '../../ui/markup/markup';
import { startDiscoveries } from './discoveries';
import { startFirstSong } from './first-song';
import { firstSteps, startFirstSteps } from './first-steps';
import { loadHomeRecent, loadHomeTopPlayed, startHeard } from './heard-shelves';
import { showHomeGlow } from './home-glow';
import { loadHomePlaylists, startPlaylistShelf } from './playlist-shelf';
import { loadHomeRecentRadio, startRecentStations } from './recent-stations';
import { leaf, markPlaying, markWaiting, shelf, showWaiting, startShelves } from './shelves';

/** By their ids, from the top down. */
const SHELVES = {
  homePlaylists: 'Deine Playlisten',
  homeRecommendations: 'Top-Empfehlungen für dich',
  homeNewReleases: 'Neue Veröffentlichungen',
  homeRecent: 'Zuletzt gehört',
  homeTopPlayed: 'Oft gehört',
  homeRecentRadio: 'Zuletzt gehörte Radiosender',
  homeMore: 'Mehr für dich',
};

function greet(): void {
  const text = greeting(state.currentAuthUser?.name ?? '', new Date()).replace(/^[^,]+/, t);
  byId('homeGreeting').textContent = isolated(text) || t('Startseite');
}

/** The shelves that nearly everybody has hold their places from the beginning. */
function awaitShelves(): void {
  for (const id of ['homePlaylists', 'homeRecent']) showWaiting(id);
  markWaiting(byId('homeFirstSteps'));
}

/** Completes with the recommendations. */
function loadShelves(): Promise<void> {
  const recommendations = page.loadHomeRecommendations();
  void page.loadHomeNewReleases();
  void loadHomeRecent();
  void loadHomeTopPlayed();
  loadHomeRecentRadio();
  void loadHomePlaylists();
  return recommendations;
}

export function startHome(): void {
  const { view } = addTab(HOME, 'Startseite', homeIcon, 10);
  render(
    view,
    html`<h1 class="view-large-title no-i18n" id="homeGreeting"></h1>${firstSteps}
      ${Object.entries(SHELVES).map(([id, title]) => shelf(id, title))}`,
  );
  byId('views').before(create(html`<div class="main-only" id="homeGlow"></div>`));
  handleActions(view, {
    leaf: ({ element, index }) => leaf(element, index),
    retry: (call) => void once(call, loadShelves),
    'track-menu': ({ event, element }) => {
      if (!(event instanceof MouseEvent)) return;
      event.preventDefault();
      showTrackContextMenu(event, element.dataset['name'] ?? '');
    },
  });
  startShelves(view);
  startFirstSteps();
  startFirstSong();
  startPlaylistShelf();
  startDiscoveries();
  startHeard();
  startRecentStations();

  const beneath = wrap(page, 'hideAuthGate', () => {
    greet();
    whenLoaded(() => {
      if (!view.querySelector('.tile[data-click]')) awaitShelves();
    });
    beneath();
  });
  view.addEventListener('shown', () => {
    greet();
    void loadShelves();
  });
  onRecentPlay(() => {
    if (!view.classList.contains('active')) return;
    void loadHomeRecent();
    void loadHomeTopPlayed();
  });
  onPlayingChange(() => {
    markPlaying(view);
    showHomeGlow();
  });
}
