/** The user's fixtures, and the editor of one of them. */
import './fixture-panes.css';
import { t, tf } from '../../core/text';
import type { Fixture, LightSettings } from '../../facades/lights';
import { handleActions } from '../../ui/markup/actions';
import { html, type Markup, render } from '../../ui/markup/markup';
import { UNIVERSE } from '../fixtures/patch';
import { addWizard } from './add-wizard';
import { paneEdit } from './fixture-editor';
import { kindIcon, kindName, uniTag } from './fixture-facts';
import { identifies } from './identify';
import { editFixture, type Pane } from './light-studio-window';
import { ticks } from './studio-rows';
import { lights, studio } from './studio-state';

/** As they lie on the wire. */
const inOrder = ({ fixtures }: LightSettings): Fixture[] =>
  fixtures.toSorted((one, other) => (one.uni ?? 0) - (other.uni ?? 0) || one.addr - other.addr);

const fixtureRow = (fixture: Fixture, index: number, isWrong: boolean): Markup => {
  const { id, name, k, addr, ch, off } = fixture;
  const place = `${uniTag(fixture)}DMX ${addr}–${addr + ch.length - 1}`;
  return html`<li class="li-item li-fixture ${id === studio.selId && 'on'} ${off && 'off'}">
    <button type="button" data-click="edit ${index}">
      <i class="li-symbol">${kindIcon(k)}</i>
      <span class="row-text">
        <b class="row-title no-i18n">${name}</b>
        <small class="row-sub ${isWrong && 'li-wrong'}">${isWrong && '⚠ '}${place} · ${tf('{0} Kanäle', ch.length)}</small>
      </span>
    </button>
    <button type="button" class="icon-btn small" data-pointerdown="identify ${index}" data-keydown="identify ${index}" title="${t('Aufleuchten lassen (halten)')}" aria-label="${t('Aufleuchten lassen (halten)')}">👁</button>
    <input type="checkbox" class="check" data-change="join ${index}" title="${t('Gerät macht bei der Show mit')}" ${!off && html`checked`} />
  </li>`;
};

const fixtureGroup = (
  fixtures: readonly Fixture[],
  all: readonly Fixture[],
  wrong: ReadonlySet<string>,
): Markup => html`<section>
  <h3 class="li-head">${kindName(fixtures[0]?.k ?? 'other')}<span class="time">${fixtures.length}</span></h3>
  <ul>${fixtures.map((fixture) => fixtureRow(fixture, all.indexOf(fixture), wrong.has(fixture.id)))}</ul>
</section>`;

function listView(fixtures: readonly Fixture[]): Markup {
  const { overlaps, uniCount, KINDS } = lights();
  const wrong = overlaps();
  const used = fixtures.reduce((sum, { ch }) => sum + ch.length, 0);
  const groups = Object.keys(KINDS)
    .map((kind) => fixtures.filter(({ k }) => k === kind))
    .filter(({ length }) => length > 0);
  return html`
    <button type="button" class="btn" data-click="add">+ ${t('Gerät hinzufügen')}</button>
    <p class="li-note">${tf('{0} Geräte · {1} von {2} Kanälen belegt', fixtures.length, used, UNIVERSE * uniCount())}</p>
    ${wrong.size > 0 && html`<p class="li-warn">${t('Achtung: Bei den markierten Geräten überschneiden sich die DMX-Adressen.')}</p>`}
    ${groups.map((group) => fixtureGroup(group, fixtures, wrong))}
    ${fixtures.length > 0 && html`<p class="li-note">${t('Tipp: 👁 gedrückt halten – das Gerät leuchtet weiß auf. So findest du heraus, welches welches ist.')}</p>`}`;
}

function drawList(pane: HTMLElement, settings: LightSettings): void {
  const fixtures = inOrder(settings);
  render(pane, listView(fixtures));
  handleActions(pane, {
    add: addWizard,
    edit: ({ index }) => fixtures[index] && editFixture(fixtures[index].id),
    identify: identifies((index) => fixtures[index]),
    join(call) {
      ticks((joins, index) => {
        const fixture = fixtures[index];
        if (fixture) fixture.off = !joins;
      })(call);
      call.element.closest('li')?.classList.toggle('off', !(call.element as HTMLInputElement).checked);
    },
  });
}

export const paneFx: Pane = (pane, settings) => {
  const edited = settings.fixtures.find(({ id }) => id === studio.editing);
  if (edited) return paneEdit(pane, edited);
  studio.editing = null;
  drawList(pane, settings);
};
