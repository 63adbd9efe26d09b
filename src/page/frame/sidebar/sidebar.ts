/** The sidebar, which is the bar of tabs at the window's foot where that is narrow. */
import './sidebar.css';
import { page } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  heartIcon,
  homeIcon,
  playlistIcon,
  radioIcon,
  searchIcon,
  settingsIcon,
  usersIcon,
} from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';

const TABS = [
  ['download', 'Startseite', homeIcon],
  ['library', 'Lieblingssongs', heartIcon],
  ['playlists', 'Playlists', playlistIcon],
  ['radio', 'Radio', radioIcon],
  ['jam', 'Jam', usersIcon],
] as const;

export function startSidebar(): void {
  const sidebar = byId('sidebar');
  render(
    sidebar,
    html`
      <div class="sidebar-header"><img class="sidebar-logo" src="../img/logo.svg" alt="" /><b class="full-only">Kavoron</b></div>
      <div class="sidebar-search">
        <label class="search" id="sidebarSearchBox">
          ${searchIcon}<input id="sidebarQuery" type="search" placeholder="Suchbegriff oder Link" spellcheck="false" />
        </label>
      </div>
      <div id="sidebarProgress" hidden></div>
      ${TABS.map(
        ([view, label, icon], index) =>
          html`<button type="button" class="tab-btn ${index === 0 && 'active'}" data-view="${view}">${icon}<span>${label}</span></button>`,
      )}
      <div class="sidebar-footer-row">
        <div class="sidebar-account full-only">
          <span class="cut no-i18n" id="sidebarAccount"></span><span class="cut" id="sidebarVersion"></span>
        </div>
        <button type="button" class="icon-btn small" id="updateIconBtn" hidden></button>
        <button type="button" class="icon-btn small" data-click="settings" title="Einstellungen">${settingsIcon}</button>
      </div>
      <div id="updateProgressRow" hidden></div>`,
  );
  handleActions(sidebar, { settings: () => page.toggleSettingsPanel() });

  // Icons alone need their names as tips; beside their names tips would only be in the way.
  sidebar.addEventListener('pointerover', ({ target }) => {
    const tab = target instanceof Element && target.closest<HTMLElement>('.tab-btn');
    if (tab)
      tab.title = document.body.dataset['sidebar'] === 'compact' ? (tab.textContent?.trim() ?? '') : '';
  });
}
