/** The size of the room, and where its fixtures stand. */
import './room-pane.css';
import { t, withDecimalMark } from '../../core/text';
import type { Fixture, LightSettings } from '../../facades/lights';
import { handleActions } from '../../ui/markup/actions';
import { append, html, type Markup } from '../../ui/markup/markup';
import { autoPlace, fitRoom, keepInside, ROOM_SIZES } from '../fixtures/room-placement';
import { rig, save } from '../light-show/show-rig';
import { choice, measures, picks, slider, slides } from './light-setting-rows';
import { studio } from './light-studio-state';
import { ICON } from './light-studio-tables';
import { drawPane, drawView, type Pane } from './light-studio-window';

const SIZES = [
  { side: 'w', label: 'Breite' },
  { side: 'd', label: 'Tiefe' },
  { side: 'h', label: 'Höhe' },
] as const;
/** In metres. */
const USUAL = 3;

const MOUNTS = [
  ['ceil', 'Hängend (Decke/Traverse)'],
  ['floor', 'Stehend (Boden/Stativ)'],
] as const;

const sizeRows = ({ room }: LightSettings): Markup =>
  html`<div class="li-box">${SIZES.map(
    ({ side, label }, index) => html`<label class="li-row"><span>${t(label)}</span>
    <span class="line"><input type="number" class="field" data-change="size ${index}" min="${ROOM_SIZES[side][0]}" max="${ROOM_SIZES[side][1]}" step="0.1" value="${room[side]}" /> m</span></label>`,
  )}</div>`;

const metres = (decimetres: number): string => withDecimalMark((decimetres / 10).toFixed(1));
const degrees = (value: number): string => `${value}°`;

/** How high a fixture may hang, in decimetres. */
const topOf = ({ room }: LightSettings): number => Math.round(room.h * 10);

function fixtureRows(settings: LightSettings, { k, name, addr, pos, mount, rot = 0 }: Fixture): Markup {
  return html`<div class="li-box">
    <div class="line li-placed"><span class="li-symbol">${ICON[k] ?? ICON.other}</span><span class="row-text"><b class="row-title no-i18n">${name}</b><small class="row-sub">DMX ${addr}</small></span></div>
    ${slider('fxHeight', 'Höhe', Math.round(pos.z * 10), 0, topOf(settings), undefined, 1, metres)}
    ${choice(
      'fxMount',
      'Befestigung',
      MOUNTS.map(([value, label]) => [value, t(label)] as const),
      mount,
    )}
    ${slider('fxTurn', 'Drehung', rot, -180, 180, undefined, 1, degrees)}
  </div>`;
}

export const paneRoom: Pane = (pane, settings) => {
  const heads = settings.fixtures.filter(({ k }) => k === 'mh');
  const selected = settings.fixtures.find(({ id }) => id === studio.selId);
  append(
    pane,
    html`<h3 class="li-head">${t('Raumgröße')}</h3>
    ${sizeRows(settings)}
    <button type="button" class="btn secondary wide" data-click="arrange">${t('Geräte automatisch anordnen')}</button>
    ${heads.length > 0 && html`<button type="button" class="btn secondary wide" data-click="fit">⤢ ${t('Moving Heads: ganzen Raum ausleuchten')}</button>`}
    <p class="li-note">${t('Im Grundriss die Geräte dorthin ziehen, wo sie bei dir hängen. Das ist nur für die Vorschau und die Reihenfolge der Lauflichter (links → rechts) wichtig.')}</p>
    <h3 class="li-head">${t('Ausgewähltes Gerät')}</h3>
    ${selected ? fixtureRows(settings, selected) : html`<p class="li-note">${t('Tippe im Grundriss ein Gerät an.')}</p>`}`,
  );
  if (selected) connectFixture(pane, selected);
  handleActions(pane, {
    size: measures((length, index) => {
      const { room, fixtures } = settings;
      const { h } = room;
      const size = SIZES[index];
      if (size) room[size.side] = length;
      for (const fixture of fixtures) keepInside(room, fixture, h);
      if (selected) showHeight(pane, settings, selected);
    }, USUAL),
    arrange() {
      autoPlace(rig.settings);
      save();
      drawPane();
    },
    fit({ element }) {
      for (const head of heads) fitRoom(rig.settings, head);
      save();
      studio.view = '3d';
      drawView();
      element.textContent = `✓ ${t('Eingestellt')}`;
    },
  });
};

/** In place: the user may be on the way from one field to another. */
function showHeight(pane: HTMLElement, settings: LightSettings, { pos }: Fixture): void {
  const input = pane.querySelector<HTMLInputElement>('#fxHeight');
  const output = pane.querySelector('#fxHeightO');
  if (!input || !output) return;
  input.max = String(topOf(settings));
  input.valueAsNumber = Math.round(pos.z * 10);
  output.textContent = metres(input.valueAsNumber);
}

function connectFixture(pane: HTMLElement, fixture: Fixture): void {
  handleActions(pane, {
    fxHeight: slides((decimetres) => {
      fixture.pos.z = decimetres / 10;
    }, metres),
    fxMount: picks((mount) => {
      fixture.mount = mount as Fixture['mount'];
    }),
    fxTurn: slides((angle) => {
      fixture.rot = angle;
    }, degrees),
  });
}
