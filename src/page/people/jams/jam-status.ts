/** A line in the view of jams that says what has just happened, and goes away by itself; where nobody sees it, it is a notice. */
import { page } from '../../core/page';
import { byId } from '../../ui/markup/elements';

const SHOWN_FOR = 5000;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Another view may show, or the fullscreen player lie above. */
function isInSight(line: HTMLElement): boolean {
  const { x, y, width, height } = line.getBoundingClientRect();
  return document.elementFromPoint(x + width / 2, y + height / 2) === line;
}

export function jamShowStatus(text: string): void {
  const line = byId('jamStatus');
  line.textContent = text;
  line.hidden = false;
  if (!isInSight(line)) page.showToast(text);
  clearTimeout(hiding);
  hiding = setTimeout(() => {
    line.hidden = true;
  }, SHOWN_FOR);
}
