/**
 * The settings: one card a subject. A card that a feature owns is an empty place until the feature fills it, and
 * doesn't show until then; the feature brings its switches up to date at the panel's event "shown".
 */
import './settings-panel.css';
import { haptic } from '../../core/haptic';
import { page, provide, state } from '../../core/page';
import { t } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, signOutIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { showPanel } from '../../ui/overlays/panels';

/**
 * Adds to the shared interfaces, so that `provide` below and callers elsewhere are checked against
 * these types.
 */
declare module '../../core/page' {
  interface PageOperations {
    toggleSettingsPanel(): void;
  }
  interface PageState {
    settingsOpen: boolean;
  }
}

/**
 * Reads the user at each call and keeps no copy. The name goes in as `textContent`, so characters
 * such as "<" in it stay text.
 */
function showAccount(): void {
  const user = state.currentAuthUser;
  byId('settingsAccountName').textContent = user ? `${user.name} (${user.email})` : t('Nicht angemeldet');
}

// Starts as false, so the first call of the toggle opens the panel.
provide(state, { settingsOpen: false });
provide(page, {
  // One operation for both directions: the state is flipped first, and everything after it works
  // with the new value. A caller that needs the panel open must look at `settingsOpen` before,
  // since a call while it is open closes it.
  toggleSettingsPanel() {
    haptic();
    state.settingsOpen = !state.settingsOpen;
    // The account and the themes are drawn before `showPanel`, so the panel doesn't appear with
    // the name of someone who has signed out since. Both are also drawn when it closes.
    showAccount();
    page.renderThemeList();
    // The callback goes through `page` and flips the same state, so a closing that starts in the
    // panel's own handling can't leave `settingsOpen` at true.
    showPanel(byId('settingsPanel'), state.settingsOpen, () => page.toggleSettingsPanel());
  },
});

/**
 * Has to run before the first toggle: the place for the account's name, which `showAccount` fills,
 * is created by this markup. Until then the name is a dash.
 */
export function startSettingsPanel(): void {
  const panel = byId('settingsPanel');
  render(
    panel,
    html`
      <div class="panel-head">
        <h2 id="settingsTitle">Einstellungen</h2>
        <button type="button" class="icon-btn push" data-click="close" title="Schließen">${closeIcon}</button>
      </div>
      <div class="panel-body">
        <section class="card">
          <h3 class="label">Account</h3>
          <div class="line">
            <span class="cut no-i18n" id="settingsAccountName">–</span>
            <button type="button" class="btn secondary small push" data-click="signOut">${signOutIcon}Abmelden</button>
          </div>
        </section>
        <section class="card" id="wrappedCard"></section>
        <section class="card"><h3 class="label">Design</h3><div id="themeList"></div></section>
        <section class="card" id="listenPermissionCard"></section>
        <section class="card" id="fsThemeCard"></section>
        <section class="card">
          <h3 class="label">Layout</h3>
          <div class="settings-choice">
            <span>Mini-Player-Position</span>
            <div class="tabs" id="miniplayerPosPicker">
              <button type="button" class="chip" data-value="top" data-click="barOnTop">Oben</button>
              <button type="button" class="chip" data-value="bottom" data-click="barAtBottom">Unten</button>
            </div>
          </div>
          <div class="settings-choice">
            <span>Sidebar</span>
            <div class="tabs" id="sidebarModePicker">
              <button type="button" class="chip" data-value="full" data-click="fullSidebar">Normal</button>
              <button type="button" class="chip" data-value="compact" data-click="compactSidebar">Kompakt (nur Icons)</button>
            </div>
          </div>
        </section>
        <section class="card" id="discordStatusCard"></section>
        <section class="card" id="streamerModeCard"></section>
      </div>`,
  );
  // The keys are the words in the buttons' `data-click`; a button that is renamed there needs its
  // key renamed here. The operations are looked up on `page` at the press, so their features may
  // provide them after this has run.
  handleActions(panel, {
    // The button lies inside the panel, so it is pressed while `settingsOpen` is true, and the
    // toggle then closes.
    close: () => page.toggleSettingsPanel(),
    signOut: () => page.logoutUser(),
    // Each of the four layout buttons passes a fixed value, so the setters get one of the words
    // that their types allow without any narrowing.
    barOnTop: () => page.setMiniplayerPos('top'),
    barAtBottom: () => page.setMiniplayerPos('bottom'),
    fullSidebar: () => page.setSidebarMode('full'),
    compactSidebar: () => page.setSidebarMode('compact'),
  });
}
