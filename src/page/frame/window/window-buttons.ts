/** The buttons of the desktop program's window, which has no frame of its own. */
import './window-buttons.css';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, maximizeIcon, minimizeIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';

export function startWindowButtons(): void {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  const buttons = byId('dtbWinctl');
  render(
    buttons,
    html`
      <button type="button" class="icon-btn" data-click="minimize" title="Minimieren">${minimizeIcon}</button>
      <button type="button" class="icon-btn" data-click="maximize" title="Maximieren">${maximizeIcon}</button>
      <button type="button" class="icon-btn" data-click="close" title="Schließen">${closeIcon}</button>`,
  );
  handleActions(buttons, {
    minimize: () => bridge.minimizeWindow(),
    maximize: () => bridge.toggleMaximizeWindow(),
    close: () => bridge.closeWindow(),
  });
  buttons.hidden = false;
}
