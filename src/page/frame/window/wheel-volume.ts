/** The mouse wheel changes the volume wherever the player shows; a display above everything tells how loud it is. */
import './wheel-volume.css';
import { state } from '../../core/page';
import { create, html, render } from '../../ui/markup/markup';

const PLAYER_AREAS = ['desktopTopbar', 'fsPlayer', 'kavWinctl'];
/** Where the wheel means something else. */
const OWN_WHEEL = 'input, textarea, select, [class*="lyric"]';
const SHOWN = 900;

let hiding: ReturnType<typeof setTimeout> | undefined;

function showVolume(): void {
  const { currentVolumeLevel: level } = state;
  if (!Number.isFinite(level)) return;
  const symbol = level <= 0 ? '🔇' : level < 50 ? '🔉' : '🔊';
  const display =
    document.getElementById('kavVolHud') ?? create(html`<div class="no-i18n" id="kavVolHud"></div>`);
  render(
    display,
    html`<i>${symbol}</i><span class="progress" style="--at:${level / 100}"></span><b>${Math.round(level)} %</b>`,
  );
  if (!display.isConnected) document.body.append(display);
  display.classList.add('show');
  clearTimeout(hiding);
  hiding = setTimeout(() => display.classList.remove('show'), SHOWN);
}

/** Whether an element between the pointer and the player's area has more to show than fits. */
function scrolls(element: Element | null, area: Element): boolean {
  if (!element || element === area) return false;
  const isCut = element.scrollHeight > element.clientHeight + 2;
  return (
    (isCut && /auto|scroll/.test(getComputedStyle(element).overflowY)) || scrolls(element.parentElement, area)
  );
}

function turn(event: WheelEvent, area: HTMLElement): void {
  const { target, ctrlKey, deltaY } = event;
  const button = document.getElementById('dtbVolBtn');
  if (ctrlKey || event.defaultPrevented || !button || !(target instanceof Element)) return;
  if (button.contains(target)) {
    // The button gets this turn after us.
    setTimeout(showVolume);
    return;
  }
  const own = target.closest(OWN_WHEEL);
  if ((own && own !== area && area.contains(own)) || scrolls(target, area)) return;
  event.preventDefault();
  button.dispatchEvent(new WheelEvent('wheel', { deltaY, bubbles: true, cancelable: true }));
}

export function startWheelVolume(): void {
  // Not on the whole window, where every list would wait for this before it scrolls.
  for (const id of PLAYER_AREAS) {
    const area = document.getElementById(id);
    area?.addEventListener('wheel', (event) => turn(event, area), { capture: true, passive: false });
  }
}
