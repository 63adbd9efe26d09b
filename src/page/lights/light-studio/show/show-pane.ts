/** Starts the show, steers it, and holds every option of how it looks. */
import './show-pane.css';
import { page } from '../../../core/page';
import { t } from '../../../core/text';
import { setPressed } from '../../../ui/controls/pressed';
import { type Action, handleActions, isSecondClick } from '../../../ui/markup/actions';
import { html, type Markup, render } from '../../../ui/markup/markup';
import { setShow } from '../../light-show/light-clock';
import { rig, save } from '../../light-show/show-rig';
import { studio } from '../light-studio-state';
import { draw, drawPane, type Pane } from '../light-studio-window';
import { openCueMenu } from './cue-menu';
import { padActions, padGrid, padState } from './light-pads';
import { drawSrc, sourceActions, sourceBox } from './music-source';
import { nextProgram, programActions, programGroups, progState } from './program-chips';
import { colorActions, colorRows } from './show-colors';
import { AUTOMATIC, BASS, FINE, MOVEMENT, optionActions, rowsOf } from './show-options';
import { HEIGHT, WIDTH } from './song-strip';

const STYLES = [
  ['auto', 'Automatisch'],
  ['chill', 'Ruhig'],
  ['party', 'Party'],
  ['club', 'Club'],
] as const;

const MAP_TIP = 'Song-Karte: Intro, Break, Build-up, Drop – das Licht richtet sich danach';
const CUE_TIP = 'Klick: eigenen Licht-Cue an dieser Stelle setzen';

const heading = (text: string): Markup => html`<h3 class="li-head">${t(text)}</h3>`;
const note = (text: string): Markup => html`<p class="li-note">${t(text)}</p>`;

/** What the show hears: the beat, the moment, the tempo, three meters, and the song's map. */
const liveBox = (): Markup => html`<div class="li-live">
  <div class="li-beat">
    <div id="liDots"><i></i><i></i><i></i><i></i></div>
    <div class="row-text"><b class="cut" id="liLv">–</b><span class="time cut" id="liBpm"></span></div>
    <div id="liMet" title="${t('Bass · Mitten · Höhen')}"><i></i><i></i><i></i></div>
  </div>
  <div title="${t(MAP_TIP)} · ${t(CUE_TIP)}">
    <canvas id="liMap" width="${WIDTH}" height="${HEIGHT}" data-click="cue"></canvas>
    <div class="li-map-line"><span class="cut" id="liMapL">${t('Song-Karte')}</span><span id="liMapR"></span></div>
  </div>
</div>`;

const actions: Readonly<Record<string, Action>> = {
  ...programActions,
  ...padActions,
  ...colorActions,
  ...optionActions,
  ...sourceActions,
  go(call) {
    // A double click would end what it has just begun.
    if (isSecondClick(call)) return;
    const { settings, music } = rig;
    setShow(!settings.show);
    draw();
    if (settings.show && !music.playing)
      page.showToast(t('Jetzt einen Song abspielen – oder den Probelauf starten'));
  },
  cue: ({ element, event }) => openCueMenu(element, event as MouseEvent),
  demo(call) {
    if (isSecondClick(call)) return;
    const { manual, music } = rig;
    if (!manual.demo && music.playing) page.showToast(t('Der Probelauf beginnt, sobald die Musik pausiert'));
    manual.demo = !manual.demo;
    drawPane();
  },
  next: nextProgram,
  style({ argument }) {
    rig.settings.style = argument as (typeof STYLES)[number][0];
    save();
    drawPane();
  },
};

export const paneShow: Pane = (pane, { show, fixtures, style }) => {
  render(
    pane,
    html`<button type="button" class="btn large wide ${show && 'danger'}" id="liGo" data-click="go">${show ? `■ ${t('Lichtshow stoppen')}` : `▶ ${t('Lichtshow starten')}`}</button>
    ${fixtures.length === 0 && note('Noch keine Geräte. Füge unter „Geräte“ deine Scheinwerfer, Moving Heads und Laser hinzu.')}
    ${liveBox()}
    ${sourceBox()}
    <div class="li-pair">
      <button type="button" class="btn secondary" id="liDemo" data-click="demo" title="${t('Zeigt die Show ohne Musik: ruhig, Groove, Drop, Höhepunkt')}" ${!show && html`disabled`}>🎬 ${t('Probelauf')}</button>
      <button type="button" class="btn secondary" id="liNext" data-click="next" title="P" ${!show && html`disabled`}>⏭ ${t('Anderes Programm')}</button>
    </div>
    ${rowsOf([BASS])}

    ${heading('Lichtprogramm')}
    <p class="li-note">${t('Umrandet = läuft gerade. Antippen = dieses Programm bleibt. „Automatisch“ wechselt alle 8 Takte passend zur Musik.')} ${t('Rechtsklick = Programm aus der Automatik nehmen.')}</p>
    ${programGroups()}

    ${heading('Effekt-Tasten')}
    ${padGrid(show)}
    ${note('Effekt antippen = an/aus. Blitz, Strobo und Nebel gedrückt halten. Die Tasten oben rechts gehen auch auf der Tastatur.')}

    ${heading('Stil')}
    <div class="tabs li-styles">${STYLES.map(([name, label]) => html`<button type="button" class="chip ${style === name && 'on'}" aria-pressed="${String(style === name)}" data-click="style ${name}">${t(label)}</button>`)}</div>
    ${rowsOf(MOVEMENT)}

    ${heading('Farben')}
    ${colorRows()}

    ${heading('Automatik')}
    ${rowsOf(AUTOMATIC)}
    <details class="li-more" ${studio.moreOpen && html`open`}><summary>${t('Feineinstellungen')}</summary>${rowsOf(FINE)}</details>`,
  );
  handleActions(pane, actions);
  pane.querySelector('details')?.addEventListener('toggle', ({ target }) => {
    studio.moreOpen = (target as HTMLDetailsElement).open;
  });
  const demo = pane.querySelector('#liDemo');
  if (demo) setPressed(demo, rig.manual.demo);
  progState();
  padState();
  void drawSrc();
};
