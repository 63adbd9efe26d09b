/** What the mini-player's middle shows: the lyrics, the queue, or a large cover where there are no lyrics to see. */
import { keepOverRestart } from '../../core/restart';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { keepLineInSight } from '../lyrics/lyrics';
import { renderMiniQueue } from './mini-queue';

type View = 'lyrics' | 'cover' | 'queue';
let view: View = 'lyrics';
const VIEW_KEY = 'kavoron_mini_view';

const hasLyrics = () => {
  const lyrics = byId('mpLyricsInner');
  return lyrics.childElementCount > 0 && !lyrics.querySelector('.lyrics-empty');
};

function draw(): void {
  const { classList } = byId('miniPlayerBar');
  classList.toggle('mp-show-queue', view === 'queue');
  classList.toggle('mp-hide-lyrics', view === 'cover');
  classList.toggle('mp-cover-view', view === 'cover' || (view === 'lyrics' && !hasLyrics()));
  setPressed(byId('mpLyricsToggleBtn'), view === 'lyrics', 'active');
  setPressed(byId('mpQueueToggleBtn'), view === 'queue', 'active');
}

export function showMiniLyrics(): void {
  view = view === 'lyrics' ? 'cover' : 'lyrics';
  draw();
}

export function showMiniQueue(): void {
  view = view === 'queue' ? 'lyrics' : 'queue';
  draw();
  renderMiniQueue();
}

export function startMiniViews(): void {
  view = (keepOverRestart(VIEW_KEY, () => view) as View | null) ?? view;
  new MutationObserver(draw).observe(byId('mpLyricsInner'), { childList: true });
  keepLineInSight(byId('mpLyricsInner'));
  draw();
}
