/** The settings' page on which the user chooses the language, and sees the guided tour again. */
import { page, state } from '../../core/page';
import { heroCard } from '../../frame/preview-tiles/hero-card';
import { addCard, addHero } from '../../frame/settings/settings-pages';
import { addSection } from '../../frame/settings/settings-sections';
import { showTour } from '../../frame/tour/tour';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { globeIcon } from '../../ui/markup/icons';
import { html } from '../../ui/markup/markup';
import { startLanguageChange } from './language-change';
import { renderPicker } from './language-picker';

const COLOR = '#5E5CE6';
/** Until the settings window is closed. */
const CLOSING = 250;

function seeTourAgain(): void {
  if (state.settingsOpen) page.toggleSettingsPanel();
  setTimeout(showTour, CLOSING);
}

export function startLanguagePage(): void {
  startLanguageChange();
  const translator = window.KavoronI18n;
  if (!translator) return;
  const { lang, builtin } = translator;
  translator.renderPicker = (host, options) => renderPicker(translator, host, options);

  const sub = builtin[lang] ?? lang;
  const section = addSection(
    { key: 'language', title: 'Sprache', sub, color: COLOR, icon: globeIcon },
    undefined,
    false,
  );
  byId('settingsNav').querySelector('[data-key="language"] small')?.classList.add('no-i18n');
  addHero(section, heroCard(COLOR, '🌍', 'Sprache', 'Wähle deine Sprache'));
  const languages = addCard(
    'language',
    html`<section class="card stack"><h3 class="label">App-Sprache</h3><div data-picker></div></section>`,
  );
  const host = languages.querySelector('[data-picker]');
  if (host) section.addEventListener('shown', () => renderPicker(translator, host), { once: true });
  const tour = addCard(
    'language',
    html`<section class="card stack">
      <h3 class="label">Tutorial</h3>
      <p class="hint">Ein kurzer Rundgang durch alle Bereiche der App.</p>
      <div><button type="button" class="btn secondary" data-tour data-click="tour">Tutorial erneut ansehen</button></div>
    </section>`,
  );
  handleActions(tour, { tour: seeTourAgain });
}
