/** A line in the view of jams that says what has just happened, and goes away by itself; from other views it is a notice. */
import { page } from '../../core/page';
import { byId } from '../../ui/markup/elements';

const SHOWN_FOR = 5000;
let hiding: ReturnType<typeof setTimeout> | undefined;

export function jamShowStatus(text: string): void {
  const line = byId('jamStatus');
  line.textContent = text;
  line.hidden = false;
  if (!byId('view-jam').matches('.active')) page.showToast(text);
  clearTimeout(hiding);
  hiding = setTimeout(() => {
    line.hidden = true;
  }, SHOWN_FOR);
}
