/** The sidebar, which is the bar of tabs at the window's foot where that is narrow. */
import './sidebar.css';
import { page } from '../../core/page';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { searchIcon, settingsIcon } from '../../ui/markup/icons';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { putInPlace } from '../../ui/markup/places';

/** Adds a box. Boxes and tabs stand by their places: the tabs from 10 on, the footer at 100. */
export function addSidebarBox(box: HTMLElement, place: number): void {
  putInPlace(byId('sidebar'), box, place);
}

/** Adds a part to the footer, where the account stands at 10 and the settings at 90. */
export function addToSidebarFooter(part: HTMLElement, place: number): void {
  putInPlace(byId('sidebarFooter'), part, place);
}

/** Shows a button in place of the search field, for a search that has a field of its own. */
export function showSearchButton(content: Markup, tip: string): void {
  const box = byId('sidebarSearchBox');
  box.classList.add('as-button');
  box.title = tip;
  byId('sidebarQuery').before(create(html`<button type="button">${content}</button>`));
}

export function startSidebar(): void {
  const sidebar = byId('sidebar');
  render(
    sidebar,
    html`
      <div class="sidebar-header"><img class="sidebar-logo" src="../img/logo.svg" alt="" /><b class="full-only">Kavoron</b></div>
      <div class="sidebar-search">
        <div class="search" id="sidebarSearchBox">
          ${searchIcon}<input id="sidebarQuery" type="search" placeholder="Suchbegriff oder Link" spellcheck="false" />
        </div>
      </div>
      <div class="sidebar-footer-row" id="sidebarFooter" data-place="100">
        <div class="sidebar-account full-only" data-place="10">
          <span class="cut no-i18n" id="sidebarAccount"></span><span class="cut" id="sidebarVersion"></span>
        </div>
        <button type="button" class="icon-btn small" data-place="90" data-click="settings" title="Einstellungen">${settingsIcon}</button>
      </div>`,
  );
  handleActions(sidebar, { settings: () => page.toggleSettingsPanel() });
}
