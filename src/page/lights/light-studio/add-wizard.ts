/** Adds fixtures: first the model is looked for, then its mode and number are chosen. */
import { page } from '../../core/page';
import { t, tf } from '../../core/text';
import type { FixtureProfile } from '../../facades/lights';
import { chooseFiles } from '../../ui/controls/choose-file';
import { type Action, handleActions } from '../../ui/markup/actions';
import { html, type Markup, render } from '../../ui/markup/markup';
import { step2 } from './add-wizard-mode';
import { kindIcon, kindName } from './fixture-facts';
import { findModels, type ModelGroup, modelName } from './fixture-search';
import { closeModal, openModal } from './light-studio-window';
import { lights } from './studio-state';

const MOST_COUNTS = 6;

function modelRow(model: FixtureProfile, action: string): Markup {
  const counts = [...new Set(model.modes.map(({ c }) => c.length))].slice(0, MOST_COUNTS);
  return html`<li><button type="button" class="row" data-click="${action}">
    <i class="li-symbol">${kindIcon(model.k)}</i>
    <span class="row-text">
      <b class="row-title ${model.m && 'no-i18n'}">${modelName(model)}</b>
      <small class="row-sub">${kindName(model.k)} · ${counts.join(' / ')} ${t('Kanäle')}</small>
    </span>
  </button></li>`;
}

const dialog = () => html`<section class="li-dialog" role="dialog" aria-label="${t('Gerät hinzufügen')}">
  <header class="line"><h2>${t('Gerät hinzufügen')}</h2><button type="button" class="icon-btn push" data-click="close" aria-label="${t('Schließen')}">✕</button></header>
  <label class="search"><input type="search" data-input="search" placeholder="${t('Hersteller oder Modell suchen (z. B. Stairville, Cameo, Eurolite) …')}" /></label>
  <div class="li-scroll"></div>
  <footer class="line li-foot">
    <p class="li-note">${t('Gerät nicht dabei? Gerätedateien von QLC+ (.qxf) lassen sich einlesen.')}</p>
    <button type="button" class="btn secondary push" data-click="read">${t('Datei einlesen')}</button>
  </footer>
</section>`;

/** Answers the last fixture that could be read, and how many files were none. */
async function readFiles(
  files: readonly File[],
): Promise<{ last: FixtureProfile | undefined; failures: number }> {
  let last: FixtureProfile | undefined;
  let failures = 0;
  for (const file of files) {
    try {
      last = lights().importQxf(await file.text());
    } catch {
      failures++;
    }
  }
  return { last, failures };
}

export function addWizard(): void {
  const host = openModal(dialog());
  const element = host.querySelector<HTMLElement>('.li-dialog') as HTMLElement;
  const list = element.querySelector<HTMLElement>('.li-scroll') as HTMLElement;
  const input = element.querySelector<HTMLInputElement>('input') as HTMLInputElement;
  let database: readonly FixtureProfile[] = [];
  let found = findModels('', database);

  function group(key: ModelGroup, note: string): Markup | false {
    const models = found[key];
    return (
      models.length > 0 &&
      html`<p class="li-note">${note}</p>
      <ul>${models.map((model, index) => modelRow(model, `${key} ${index}`))}</ul>`
    );
  }

  function fill(): void {
    found = findModels(input.value, database);
    const groups = [
      group('own', t('Von dir eingelesen')),
      group(
        'general',
        t('Allgemeine Vorlagen – passen für die meisten günstigen Geräte (Kanäle danach anpassbar)'),
      ),
      group('fromDatabase', tf('Aus der Gerätedatenbank ({0} Geräte)', database.length)),
    ].filter((part) => part !== false);
    render(
      list,
      html`${groups}
      ${!found.isSearch && database.length > 0 && html`<p class="li-note">${tf('Dein Modell genau? Oben suchen – die Datenbank kennt {0} Geräte.', database.length)}</p>`}
      ${found.isSearch && groups.length === 0 && html`<p class="li-note">${t('Nichts gefunden – nimm eine allgemeine Vorlage und passe die Kanäle an.')}</p>`}`,
    );
    list.scrollTop = 0;
  }

  async function take(files: readonly File[]): Promise<void> {
    const { last, failures } = await readFiles(files);
    // The user may have gone on meanwhile.
    if (!element.isConnected) return;
    if (!last && failures > 0) return void page.showAlert(t('Die Datei passt nicht.'));
    if (last && files.length === 1) step2(last, addWizard);
    else fill();
  }

  const choose =
    (key: ModelGroup): Action =>
    ({ index }) => {
      const model = found[key][index];
      if (model) step2(model, addWizard);
    };
  handleActions(element, {
    close: closeModal,
    search: fill,
    read: () => chooseFiles('.qxf,.xml', take),
    own: choose('own'),
    general: choose('general'),
    fromDatabase: choose('fromDatabase'),
  });
  fill();
  input.focus();
  void lights()
    .loadDb()
    .then((models) => {
      database = models;
      fill();
    });
}
