/** The head of the page where the window is narrow: the name, whether the server answers, the settings. */
import './header.css';
import { API, page } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { settingsIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { putInPlace } from '../../ui/markup/places';

export async function refreshServerIndicator(): Promise<void> {
  try {
    const { connected } = await API.serverInfo();
    const { classList } = byId('serverDot');
    classList.toggle('on', connected === true);
    classList.toggle('off', connected !== true);
  } catch {
    // The dot keeps what it last showed.
  }
}

/** Adds a button to the head's right end, where the settings stand at 90. */
export function addHeaderButton(button: HTMLElement, place: number): void {
  putInPlace(byId('header'), button, place);
}

export function startHeader(): void {
  const header = byId('header');
  render(
    header,
    html`<img class="sidebar-logo" src="../img/logo.svg" alt="" /><b>Kavoron</b><i class="dot" id="serverDot"></i>
      <button type="button" class="icon-btn" data-place="90" data-click="settings" title="Einstellungen">${settingsIcon}</button>`,
  );
  handleActions(header, { settings: () => page.toggleSettingsPanel() });
}
