/** The languages to choose from: those that the program brings along, and more that the server translates. */
import './language-picker.css';
import { t, tf } from '../../core/text';
import type { LanguagePickerOptions, Translator } from '../../facades/language';
import { handleActions } from '../../ui/markup/actions';
import { append, create, html, render } from '../../ui/markup/markup';
import { isBuiltIn } from '../translator/languages';
import { keepLanguage, serverLanguages, setLang } from './language-change';

/** So long the user can read that the program restarts. */
const READING_TIME = 350;

/** `host` shows nothing else. */
export function renderPicker(
  translator: Translator,
  host: Element,
  { always = false, onChoose, onDone }: LanguagePickerOptions = {},
): void {
  const { lang, isAuto, builtin } = translator;
  const note = isAuto ? t('Automatisch übersetzt – kann kleine Fehler enthalten.') : '';
  const picker = create(html`<div class="stack">
    <div class="kl-grid" role="group" aria-label="${t('Sprache')}">${Object.entries(builtin).map(
      ([code, name]) =>
        html`<button type="button" class="kl-opt no-i18n ${code === lang && 'on'}" aria-pressed="${String(code === lang)}" lang="${code}" data-l="${code}" data-click="choose ${code}"><span class="f">${code.toUpperCase()}</span>${name}</button>`,
    )}</div>
    <select class="field kl-more no-i18n" data-more data-change="more" aria-label="${t('Weitere Sprachen (automatisch übersetzt)')}">
      <option value="">🌐 ${t('Weitere Sprachen (automatisch übersetzt)')} …</option>
    </select>
    <div class="progress kl-bar" hidden></div>
    <p class="hint kl-note no-i18n" data-note role="status">${note}</p>
  </div>`);
  const part = <Found extends HTMLElement>(selector: string) => picker.querySelector(selector) as Found;
  const more = part<HTMLSelectElement>('.kl-more');
  const bar = part('.kl-bar');
  const say = (text: string) => {
    part('.kl-note').textContent = text;
  };

  async function translate(code: string): Promise<void> {
    bar.hidden = false;
    say(t('Übersetzung wird vom Server geladen …'));
    try {
      await setLang(code, (percent) => {
        bar.style.setProperty('--at', String(percent / 100));
        say(tf('Wird übersetzt … {0} %', percent));
      });
    } catch {
      say(t('Übersetzung nicht verfügbar – Server erreichbar?'));
      bar.hidden = true;
      // Chosen again, it is tried again.
      more.value = isAuto ? lang : '';
    }
  }

  let restart: ReturnType<typeof setTimeout> | undefined;

  /** The last choice counts, whatever the one before it still waits for. */
  function choose(code: string): void {
    clearTimeout(restart);
    keepLanguage();
    bar.hidden = true;
    say(note);
    if (!code || (code === lang && !always)) {
      onDone?.(code);
      return;
    }
    onChoose?.(code);
    if (!isBuiltIn(code)) {
      void translate(code);
      return;
    }
    say(t('Die App wird neu gestartet, damit alle Texte die neue Sprache übernehmen.'));
    restart = setTimeout(() => setLang(code), READING_TIME);
  }

  handleActions(picker, {
    choose: ({ argument }) => {
      for (const option of picker.querySelectorAll<HTMLElement>('.kl-opt')) {
        const isChosen = option.dataset['l'] === argument;
        option.classList.toggle('on', isChosen);
        option.ariaPressed = String(isChosen);
      }
      more.value = '';
      choose(argument);
    },
    more: () => choose(more.value),
  });
  render(host, html``);
  host.append(picker);

  void serverLanguages().then((languages) => {
    more.hidden = languages.length === 0;
    append(
      more,
      html`${languages.map(({ code, name }) => html`<option value="${code}" ${code === lang && html`selected`}>${name}</option>`)}`,
    );
  });
}
