/** The wizard's second step: which mode the fixture is set to, how many there are, and which addresses they get. */
import { t, tf } from '../../core/text';
import type { FixtureProfile } from '../../facades/lights';
import { handleActions } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { chList } from './fixture-facts';
import { modelName } from './fixture-search';
import { closeModal, draw, openModal } from './light-studio-window';
import { lights, studio } from './studio-state';

const MOST_FIXTURES = 32;

const dialog = (
  model: FixtureProfile,
): Markup => html`<section class="li-dialog" role="dialog" aria-label="${modelName(model)}">
  <header class="line"><h2 class="cut ${model.m && 'no-i18n'}">${modelName(model)}</h2><button type="button" class="icon-btn push" data-click="close" aria-label="${t('Schließen')}">✕</button></header>
  <p class="li-note">${t('Welcher Modus ist am Gerät eingestellt? (Anzahl der Kanäle – steht im Menü des Geräts)')}</p>
  <div class="li-scroll"></div>
  <div class="stack"></div>
</section>`;

const modeRow = (model: FixtureProfile, index: number, chosen: number): Markup | false => {
  const mode = model.modes[index];
  if (!mode) return false;
  const { n, c } = mode;
  return html`<button type="button" class="row li-mode ${index === chosen && 'on'}" data-click="mode ${index}" aria-pressed="${String(index === chosen)}">
    <i>${index === chosen ? '◉' : '○'}</i>
    <span class="row-text">
      <b class="row-title">${model.m && html`<span class="no-i18n">${n}</span> · `}${tf('{0} Kanäle', c.length)}</b>
      <small class="li-note">${chList(c)}</small>
    </span>
  </button>`;
};

const countRow = (count: number): Markup => html`<div class="line">
  <b>${t('Wie viele davon?')}</b>
  <button type="button" class="icon-btn push" data-click="fewer" aria-label="${t('Weniger')}">−</button>
  <output class="li-count">${count}</output>
  <button type="button" class="icon-btn" data-click="more" aria-label="${t('Mehr')}">+</button>
</div>`;

function planBox(plan: readonly { uni: number; addr: number }[], count: number): Markup {
  const severalUniverses = lights().uniCount() > 1;
  const addresses = plan.map(({ uni, addr }) => (severalUniverses ? `U${uni + 1}:${addr}` : addr));
  const words = [
    plan.length > 0 && tf('Stelle an den Geräten diese DMX-Adressen ein: {0}', addresses.join(', ')),
    plan.length < count && t('Nicht mehr genug freie DMX-Kanäle.'),
  ];
  return html`<p class="${plan.length < count ? 'li-warn' : 'li-plan'}">${words.filter(Boolean).join(' ')}</p>`;
}

const footer = (canAdd: boolean): Markup => html`<footer class="line li-foot">
  <button type="button" class="btn secondary" data-click="back">${t('Zurück')}</button>
  <button type="button" class="btn push" data-click="add" ${!canAdd && html`disabled`}>${t('Hinzufügen')}</button>
</footer>`;

/** `back` leads to the first step. */
export function step2(model: FixtureProfile, back: () => void): void {
  const element = openModal(dialog(model)).querySelector<HTMLElement>('.li-dialog') as HTMLElement;
  const [modes, rest] = element.querySelectorAll<HTMLElement>(':scope > div');
  let chosen = 0;
  let count = 1;

  function paint(): void {
    const plan = lights().planAddrs(model.modes[chosen]?.c.length ?? 0, count);
    if (modes) redrawParts(modes, () => model.modes.map((_, index) => modeRow(model, index, chosen)));
    if (rest) redrawParts(rest, () => [countRow(count), planBox(plan, count), footer(plan.length > 0)]);
  }

  function add(): void {
    lights().addFixture(model, chosen, count);
    closeModal();
    Object.assign(studio, { tab: 'fx', view: '3d', editing: null });
    draw();
  }

  handleActions(element, {
    ...{ close: closeModal, back, add },
    mode({ index }) {
      chosen = index;
      paint();
    },
    fewer() {
      count = Math.max(1, count - 1);
      paint();
    },
    more() {
      count = Math.min(MOST_FIXTURES, count + 1);
      paint();
    },
  });
  paint();
}
