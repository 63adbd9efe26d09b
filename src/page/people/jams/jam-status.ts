/** A line in the view of jams that says what has just happened, and goes away by itself; where nobody sees it, it is a notice. */
import { page } from '../../core/page';
import { byId } from '../../ui/markup/elements';

const SHOWN_FOR = 5000;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** What takes its time and isn't done yet, the latest last. */
const underway: string[] = [];

export const jamUnderway = (): string | undefined => underway.at(-1);

/** Another view may show, or the fullscreen player lie above. */
function isInSight(line: HTMLElement): boolean {
  const { x, y, width, height } = line.getBoundingClientRect();
  return document.elementFromPoint(x + width / 2, y + height / 2) === line;
}

function write(text = ''): void {
  const line = byId('jamStatus');
  line.textContent = text;
  line.hidden = text === '';
}

export function jamShowStatus(text: string): void {
  write(text);
  if (!isInSight(byId('jamStatus'))) page.showToast(text);
  clearTimeout(hiding);
  hiding = setTimeout(() => write(jamUnderway()), SHOWN_FOR);
}

/** The text shows until the work is done, but for others in between; the caller says what has come of it, if anything. */
export async function jamShowWhile<Result>(text: string, work: Promise<Result>): Promise<Result> {
  underway.push(text);
  jamShowStatus(text);
  try {
    return await work;
  } finally {
    underway.splice(underway.indexOf(text), 1);
    if (byId('jamStatus').textContent === text) write(jamUnderway());
  }
}
