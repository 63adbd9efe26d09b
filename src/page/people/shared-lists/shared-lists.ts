/** Playlists that friends fill and rank together, with a player and a listening party. */
import './shared-lists.css';
import './party.css';
import { page, state, wrap } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { byId } from '../../ui/markup/elements';
import { dropHomeBlock, loadHomeBlock } from './home-block';
import { closeListDialog } from './list-dialogs';
import { closeList, onListClose, openList, startOpenList } from './open-list';
import { currentRun, sharedAudioEl, startSharedPlayer, stopAll } from './shared-player';
import { startPill } from './shared-player-pill';

export function startSharedLists(): void {
  startSharedPlayer();
  startPill(openList);
  startOpenList();
  onListClose(() => void loadHomeBlock());

  const view = byId('view-jam');
  const load = () => {
    if (!state.jamState?.inJam) void loadHomeBlock();
  };
  const beneath = wrap(page, 'renderJamUi', () => {
    beneath();
    load();
  });

  onSignInChange(() => {
    closeListDialog();
    closeList();
    dropHomeBlock();
    if (currentRun()) stopAll();
    if (view.classList.contains('active')) load();
  });

  window.KavoronGemeinsam = {
    open: openList,
    wrapped: (year = new Date().getFullYear()) => page.showYearReview?.(year),
    reload: loadHomeBlock,
    pause: () => sharedAudioEl.pause(),
  };
}
