/** Says that the page shows what the device remembers, for the server doesn't answer. */
import { page } from '../../core/page';
import { isSeen, onSeenChange } from '../../core/seen';
import { t } from '../../core/text';
import { addToSidebarFooter } from '../../frame/sidebar/sidebar';
import { iconButton } from '../../ui/controls/icon-button';
import { offlineIcon } from '../../ui/markup/icons';

export const OUTAGE = 'Server nicht erreichbar – Kavoron versucht es weiter.';

/** Shows the mark until the result is called; a press on it tries at once. */
export function markOutage(tryNow: () => void): () => void {
  const mark = iconButton('outageMark', OUTAGE, offlineIcon, tryNow);
  mark.classList.add('small');
  addToSidebarFooter(mark, 70);
  const say = () => isSeen() && page.showToast(t(OUTAGE));
  say();
  // At the start the window is still hidden.
  const stopSaying = onSeenChange(say);
  return () => {
    stopSaying();
    mark.remove();
  };
}
