/** Where there is no room for two columns, the chat shows either the list or a conversation. */
import { byId } from '../../ui/markup/elements';

/** In pixels: that of the window, whose bars lie elsewhere then, and that of the view beside an open panel. */
const NARROW_WINDOW = 760;
const NARROW_VIEW = 520;

export const isNarrow = () => byId('view-chats').classList.contains('narrow');

export function watchWidth(view: HTMLElement): void {
  new ResizeObserver(() => {
    const { clientWidth } = view;
    if (clientWidth === 0) return;
    view.classList.toggle('narrow', window.innerWidth <= NARROW_WINDOW || clientWidth < NARROW_VIEW);
  }).observe(view);
}
