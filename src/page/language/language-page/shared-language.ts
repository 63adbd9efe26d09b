/** The mini-player and the equalizer's window go on in the language that the main window has changed to. */
import { restartPage } from '../../core/restart';
import { writeText } from '../../core/storage';
import { IS_MAIN_WINDOW } from '../../core/windows';

const KEY = 'kavoron_lang_shown';

export function startSharedLanguage(): void {
  const { lang } = document.documentElement;
  // Only now the main window answers the others, which would restart with nothing to show.
  if (IS_MAIN_WINDOW) {
    writeText(KEY, lang);
    return;
  }
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === KEY && newValue !== lang) restartPage();
  });
}
