/**
 * The settings window: the list of sections, and beside it the page of the section that is on. What stands on the pages
 * belongs to the features, which put it there by `settings-pages.ts`.
 */
import './settings-window.css';
import { haptic } from '../../core/haptic';
import { page, provide, state } from '../../core/page';
import { whenLoaded, whenStarted } from '../../core/started';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { closeIcon, infoIcon, monitorIcon, paletteIcon, userIcon, usersIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { showPanel } from '../../ui/overlays/panels';
import { heroCard } from '../preview-tiles/hero-card';
import { addHero } from './settings-pages';
import { addSection, setBadge } from './settings-sections';
import { isSectionOn, onToggled, openSettings, showAgain, showSection, walkSections } from './shown-section';

/**
 * Merged into the shared interfaces, so that `shown-section.ts` can read `state.settingsOpen` and
 * call the toggle with their types. The values come from the two `provide` calls below.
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
 * Key, title, subtitle, colour and icon. The place in the list comes from `PAGE_ORDER` for the
 * keys that stand there, not from the order of these rows.
 */
const SECTIONS = [
  ['account', 'Account', 'Profil, Rückblick, Alexa', '#0A84FF', userIcon],
  ['design', 'Design', 'Farben, Vollbild, Layout', '#BF5AF2', paletteIcon],
  ['player', 'Wiedergabe', 'Übergänge, Smart-Mix', '#FF375F', monitorIcon],
  ['community', 'Community', 'Mithören, Discord, Stream-Studio', '#FF9F0A', usersIcon],
  ['about', 'Über Kavoron', 'Version & Updates', '#8E8E93', infoIcon],
] as const;

/** Sections whose page begins with a coloured card: its emoji and its text. */
const HEROES: Partial<Record<string, [emoji: string, text: string]>> = {
  player: ['🎛️', 'Übergänge zwischen Titeln, Smart-Mix und wie Kavoron abspielt.'],
  community: ['🎧', 'Live mithören, Discord-Status und Stream-Studio – zeig, was du hörst.'],
};

provide(state, { settingsOpen: false });
provide(page, {
  toggleSettingsPanel() {
    haptic();
    state.settingsOpen = !state.settingsOpen;
    // The callback is this same toggle, so a close that comes through it turns the flag back as
    // well.
    showPanel(byId('settingsPanel'), state.settingsOpen, () => page.toggleSettingsPanel());
    // Last, since it looks at the panel's `show` class and not at the flag: it moves the focus and
    // tells the pages which of them is in sight.
    onToggled();
  },
});

/**
 * The frame is rendered before the first `addSection`, which looks up `settingsNav` and
 * `settingsPages` by their ids.
 */
export function startSettingsWindow(): void {
  const panel = byId('settingsPanel');
  panel.classList.add('st-xl');
  render(
    panel,
    html`
      <div class="panel-head">
        <h2 id="settingsTitle">Einstellungen</h2>
        <button type="button" class="icon-btn push" data-click="close" title="Schließen">${closeIcon}</button>
      </div>
      <div class="panel-body">
        <div class="st-nav" id="settingsNav" role="tablist" aria-orientation="vertical" aria-labelledby="settingsTitle" data-keydown="walk"></div>
        <div class="st-content" id="settingsPages"></div>
      </div>`,
  );
  handleActions(panel, {
    close: () => page.toggleSettingsPanel(),
    walk: ({ event }) => walkSections(event),
  });
  for (const [key, title, sub, color, icon] of SECTIONS) {
    // With `false` the entry gets no badge element, so `setBadge('account', 3)` finds nothing and
    // returns.
    const section = addSection({ key, title, sub, color, icon }, undefined, false);
    // A key without a card gives an empty array, which leaves both names undefined: account,
    // design and about are skipped.
    const [emoji, text] = HEROES[key] ?? [];
    if (emoji && text) addHero(section, heroCard(color, emoji, title, text));
  }
  whenLoaded(() => panel.classList.add('ready'));
  // A page already in sight is told once more, for listeners that were added after its first
  // `shown`. While the window is closed, this does nothing.
  whenStarted(showAgain);

  // `show` turns to a section and remembers it but leaves a closed window closed; `open` opens it
  // too.
  window.KavoronSettings = {
    show: showSection,
    addSection,
    setBadge,
    isOn: isSectionOn,
    open: openSettings,
  };
}
