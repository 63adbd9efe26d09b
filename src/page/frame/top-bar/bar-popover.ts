/**
 * What unfolds from a button of the top bar. One is open at a time; meanwhile the bar's other controls work as ever, and
 * a press anywhere else only closes it.
 */
import { byId } from '../../ui/markup/elements';
import { openLayer } from '../../ui/overlays/layers';
import { closeByPressOutside } from '../../ui/overlays/press-outside';

/** Takes the popover into the page; `onOpen` may fill it. What shall have the keyboard then is marked `autofocus`. */
export function unfoldFrom(
  button: HTMLButtonElement,
  popover: HTMLElement,
  onOpen: () => void = () => {},
): void {
  popover.classList.add('menu', 'dtb-popover');
  popover.popover = 'auto';
  document.body.append(popover);
  button.popoverTargetElement = popover;

  const close = () => popover.hidePopover();
  let whileOpen = new AbortController();
  popover.addEventListener('beforetoggle', ({ newState }) => {
    const opens = newState === 'open';
    popover.classList.toggle('show', opens);
    whileOpen.abort();
    if (!opens) return;
    onOpen();
    whileOpen = new AbortController();
    const { signal } = whileOpen;
    signal.addEventListener('abort', openLayer(close, { level: 'menu' }));
    window.addEventListener('resize', close, { signal });
    // Tab leads on from its last stop, and it would go on covering what is there.
    const leave = ({ target }: Event) => {
      if (target !== button && !(target instanceof Node && popover.contains(target))) close();
    };
    document.addEventListener('focusin', leave, { signal });
    // In the bar itself the browser sees to it.
    closeByPressOutside(popover, close, signal, byId('desktopTopbar'));
  });
}
