/** The buttons of the desktop program's window, which has no frame of its own, and the strip that it is dragged by. */
import './window-buttons.css';
import { handleActions } from '../../ui/markup/actions';
import { closeIcon, maximizeIcon, minimizeIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';

export function startWindowButtons(): void {
  const bridge = window.DesktopBridge;
  if (!bridge) return;
  const buttons = create(
    html`<div id="kavWinctl" popover="manual">
      <button type="button" class="icon-btn" data-click="minimize" title="Minimieren">${minimizeIcon}</button>
      <button type="button" class="icon-btn" data-click="maximize" title="Maximieren">${maximizeIcon}</button>
      <button type="button" class="icon-btn" data-click="close" title="Schließen">${closeIcon}</button>
    </div>`,
  );
  handleActions(buttons, {
    minimize: () => bridge.minimizeWindow(),
    maximize: () => bridge.toggleMaximizeWindow(),
    close: () => bridge.closeWindow(),
  });
  document.body.append(create(html`<div class="main-only" id="kavDragStrip"></div>`), buttons);
  // In the browser's top layer no view covers them, and no drag area takes their clicks. Getting there has the whole page
  // laid out, for which the start doesn't wait.
  setTimeout(() => buttons.showPopover());
  document.body.classList.add('kav-winctl');
}
