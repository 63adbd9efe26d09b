/** Everything that can be set about one fixture. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import type { Fixture } from '../../facades/lights';
import { handleActions } from '../../ui/markup/actions';
import { html, type Markup, render } from '../../ui/markup/markup';
import { UNIVERSE } from '../fixtures/patch';
import { channelActions, channelRows } from './channel-editor';
import { identifies } from './identify';
import { drawPane, endTrials } from './light-studio-window';
import { movementActions, movementRows } from './movement-editor';
import { check, choice, counts, picks, slider, slides } from './studio-rows';
import { lights, studio } from './studio-state';
import { zoneWire } from './zone-editor';
import { endZones } from './zone-light';

const LONGEST_NAME = 60;

const ROLES = [
  ['', 'Macht bei allem mit'],
  ['bass', 'Blitzt nur auf den Bass'],
  ['static', 'Ruhiges Dauerlicht'],
] as const;
const HAVE_ROLES: readonly Fixture['k'][] = ['par', 'bar', 'dimmer', 'other'];

/** Also where the fixture lies in a universe that isn't sent: otherwise nobody could bring it back. */
function universeChoice({ uni = 0 }: Fixture): Markup | false {
  const count = lights().uniCount();
  if (count === 1 && uni === 0) return false;
  const sent = Array.from({ length: count }, (_, index) => index);
  return html`<select class="field" data-change="universe" title="${t('Universum')}">
    ${sent.map((index) => html`<option value="${index}" ${index === uni && html`selected`}>U${index + 1}</option>`)}
    ${uni >= count && html`<option value="${uni}" selected disabled>U${uni + 1}</option>`}
  </select>`;
}

const identityRows = (fixture: Fixture): Markup => html`<div class="li-box">
  <label class="li-row li-name"><span>${t('Name')}</span><input class="field no-i18n" data-input="name" maxlength="${LONGEST_NAME}" value="${fixture.name}" /></label>
  <div class="li-row">
    <label for="fxAddr">${t('DMX-Startadresse')}<small class="hint">${t('Dieselbe Adresse am Gerät einstellen')}</small></label>
    <span class="li-address">
      ${universeChoice(fixture)}
      <input type="number" class="field" id="fxAddr" data-change="addr" min="1" max="${UNIVERSE}" value="${fixture.addr}" />
    </span>
  </div>
  ${choice(
    'kind',
    'Art',
    Object.entries(lights().KINDS).map(([kind, name]) => [kind, t(name)] as const),
    fixture.k,
  )}
  ${
    HAVE_ROLES.includes(fixture.k) &&
    choice(
      'role',
      'Aufgabe',
      ROLES.map(([role, name]) => [role, t(name)] as const),
      fixture.role ?? '',
    )
  }
  ${slider('bright', 'Helligkeit dieses Geräts', Math.round((fixture.bright ?? 1) * 100), 0, 100)}
  </div>
  <div class="li-pair li-tools">
    <button type="button" class="btn secondary" data-pointerdown="identify" data-keydown="identify">👁 ${t('Aufleuchten lassen (halten)')}</button>
    <button type="button" class="btn secondary" data-click="duplicate" title="${t('Gleiches Gerät noch einmal anlegen – mit allen Einstellungen')}">⧉ ${t('Duplizieren')}</button>
  </div>`;

const editorView = (fixture: Fixture): Markup => html`
  <button type="button" class="btn quiet small li-back" data-click="leave">‹ ${t('Alle Geräte')}</button>
  ${identityRows(fixture)}
  ${fixture.k === 'mh' && movementRows(fixture)}
  <h3 class="li-head">${t('Kanäle')} – ${t('wie in der Anleitung des Geräts')}</h3>
  <div class="li-box">${check('test', 'Kanäle von Hand testen', studio.testing, 'Jeden Kanal mit dem Regler ausprobieren – so findest du heraus, was er am Gerät macht')}</div>
  ${channelRows(fixture)}
  <button type="button" class="btn danger" data-click="remove">${t('Gerät entfernen')}</button>`;

/** Nothing that was tried on one fixture goes on while another one shows, or none. */
function show(fixture: Fixture | null): void {
  endTrials();
  lights().manual.identify = null;
  Object.assign(studio, { zSel: 0, editing: fixture?.id ?? null });
  drawPane();
}

function duplicate({ id }: Fixture): void {
  const copy = lights().dupFixture(id);
  if (!copy) return void page.showAlert(t('Nicht mehr genug freie DMX-Kanäle.'));
  studio.selId = copy.id;
  show(copy);
}

export function paneEdit(pane: HTMLElement, fixture: Fixture): void {
  render(pane, editorView(fixture));
  handleActions(pane, {
    leave: () => show(null),
    name({ element }) {
      const field = element as HTMLInputElement;
      // Without one it could not be told from others in the list.
      field.value = fixture.name = field.value.trim().slice(0, LONGEST_NAME) || fixture.name;
      lights().save();
    },
    addr: counts((address) => {
      fixture.addr = address;
    }),
    universe: picks((universe) => {
      fixture.uni = Number(universe);
    }),
    kind: picks((kind) => {
      fixture.k = kind as Fixture['k'];
      // The switch for a zone that is traced goes away with the moving head.
      endZones();
      drawPane();
    }),
    role: picks((role) => {
      if (role) fixture.role = role as NonNullable<Fixture['role']>;
      else delete fixture.role;
    }),
    bright: slides((percent) => {
      fixture.bright = percent / 100;
    }),
    identify: identifies(() => fixture),
    duplicate: () => duplicate(fixture),
    remove() {
      lights().removeFixture(fixture.id);
      studio.selId = null;
      show(null);
    },
    ...movementActions(fixture),
    ...channelActions(fixture),
  });
  if (fixture.k === 'mh' && fixture.zoneOn) zoneWire(fixture, pane);
}
