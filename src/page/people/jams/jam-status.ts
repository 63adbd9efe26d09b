/** A line in the view of jams that says what has just happened, and goes away by itself. */
import { byId } from '../../ui/markup/elements';

const SHOWN_FOR = 5000;
let hiding: ReturnType<typeof setTimeout> | undefined;

export function jamShowStatus(text: string): void {
  const line = byId('jamStatus');
  line.textContent = text;
  line.hidden = false;
  clearTimeout(hiding);
  hiding = setTimeout(() => {
    line.hidden = true;
  }, SHOWN_FOR);
}
