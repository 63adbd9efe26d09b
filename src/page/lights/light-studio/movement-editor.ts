/** Where a moving head rests, how far it moves, and how the real one hangs. */
import { t, tf } from '../../core/text';
import type { Fixture } from '../../facades/lights';
import type { Action } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { calWizard } from './calibration-wizard';
import { identifyWhileHeld } from './identify';
import { draw, drawPane } from './light-studio-window';
import { check, slider, slides, ticks } from './studio-rows';
import { lights, studio } from './studio-state';
import { zoneHtml } from './zone-editor';
import { endZones } from './zone-light';

const percent = (share: number): number => Math.round(share * 100);

function calibrationLine({ flipT, flipP, offP = 0 }: Fixture): Markup {
  const found = [
    flipT && t('Kippen umgedreht'),
    offP !== 0 && tf('Schwenk {0}°', `${offP > 0 ? '+' : ''}${offP}`),
    flipP && t('Schwenk gespiegelt'),
  ].filter(Boolean);
  if (found.length === 0) {
    return html`<p class="li-note">${t('Leuchtet das echte Gerät woanders hin als die Vorschau (z. B. auf die Wand)? Dann einmal einmessen.')}</p>`;
  }
  return html`<p class="li-note">✓ ${t('Eingemessen')} – ${found.join(', ')} · <button type="button" class="li-link" data-click="uncalibrate">${t('zurücksetzen')}</button></p>`;
}

export function movementRows(fixture: Fixture): Markup {
  const { panC, tiltC, size, sizeP = size, sizeT = size, spread = 0 } = fixture;
  const heads = lights().headCount(fixture);
  return html`
    <h3 class="li-head">${t('Ausrichtung')}</h3>
    <p class="li-note">${t('Stelle die Mitte so ein, dass der Kopf auf die Tanzfläche zeigt – die Show bewegt ihn um diesen Punkt herum.')}</p>
    <div class="li-box">
      ${slider('panC', 'Pan-Mitte', percent(panC), 0, 100)}
      ${slider('tiltC', 'Tilt-Mitte', percent(tiltC), 0, 100)}
      ${slider('sizeP', 'Schwenkbereich seitlich (Pan)', percent(sizeP), 0, 250)}
      ${slider('sizeT', 'Schwenkbereich vor/zurück (Tilt)', percent(sizeT), 0, 250)}
      ${heads > 1 && slider('spread', 'Köpfe auffächern', percent(spread), 0, 100, 'Die Köpfe zeigen in verschiedene Richtungen – so deckt ein Gerät mehr Raum ab')}
    </div>
    <h3 class="li-head">${t('Bereich pro Kopf')}</h3>
    <div class="li-box">${check('zoneOn', 'Jeder Kopf hat seinen eigenen Bereich (Kegel)', Boolean(fixture.zoneOn), 'Du legst fest, wohin jeder Kopf zeigen darf – darin tobt er sich bei der Show voll aus, aber nie darüber hinaus (nicht an Wand, Decke oder ins Gesicht)')}</div>
    ${fixture.zoneOn && zoneHtml(fixture, heads)}
    <button type="button" class="btn" data-click="calibrate">🧭 ${t('Richtung einmessen')}</button>
    ${calibrationLine(fixture)}
    <button type="button" class="btn secondary" data-click="fit">⤢ ${t('Ganzen Raum ausleuchten')}</button>
    <p class="li-note">${t('Rechnet aus Raumgröße und Platz des Geräts aus, wie weit es schwenken muss. In der 3D-Vorschau siehst du sofort, wohin das Licht reicht.')}</p>
    ${!lights().hasPan(fixture) && html`<p class="li-warn">${t('Dieses Gerät kann nur kippen (kein Pan-Kanal) – das Licht wandert auf einer Linie. Für den ganzen Raum: am Gerät einen Modus mit Pan wählen oder die Leiste quer aufhängen und unter „Raum“ drehen.')}</p>`}
    <div class="li-box">
      ${check('still', 'Nicht bewegen (fester Punkt)', Boolean(fixture.still))}
      ${check('invPan', 'Pan umkehren', fixture.invPan)}
      ${check('invTilt', 'Tilt umkehren', fixture.invTilt)}
    </div>`;
}

export function movementActions(fixture: Fixture): Readonly<Record<string, Action>> {
  const share = (field: 'panC' | 'tiltC' | 'sizeP' | 'sizeT' | 'spread') =>
    slides((value) => {
      fixture[field] = value / 100;
      // The real head shows where its middle lies.
      if (field === 'panC' || field === 'tiltC') identifyWhileHeld(fixture);
    });
  const flag = (field: 'still' | 'invPan' | 'invTilt') =>
    ticks((isOn) => {
      fixture[field] = isOn;
    });
  return {
    ...{ panC: share('panC'), tiltC: share('tiltC'), sizeP: share('sizeP'), sizeT: share('sizeT') },
    ...{ spread: share('spread'), still: flag('still'), invPan: flag('invPan'), invTilt: flag('invTilt') },
    zoneOn: ticks((isOn) => {
      fixture.zoneOn = isOn;
      endZones();
      if (isOn) {
        lights().initZones(fixture);
        studio.view = 'top';
      }
      draw();
    }),
    calibrate: () => calWizard(fixture),
    uncalibrate() {
      for (const field of ['flipT', 'flipP', 'offP'] as const) delete fixture[field];
      lights().save();
      drawPane();
    },
    fit() {
      lights().fitRoom(fixture);
      lights().save();
      drawPane();
    },
  };
}
