/** What the light show's page in the settings shows. */
import { pageLanguage, t } from '../../core/text';
import type { Fixture, LightSettings } from '../../facades/lights';
import { html, type Markup } from '../../ui/markup/markup';

type Choice<Value> = readonly (readonly [value: Value, label: string])[];

export type Standing = 'ceil' | 'table' | 'stand' | 'floor';

const STANDINGS: Choice<Standing> = [
  ['ceil', 'An der Decke (hängend)'],
  ['table', 'Auf Tisch / Regal'],
  ['stand', 'Auf Stativ'],
  ['floor', 'Auf dem Boden'],
];
/** Shares of the room's width. */
const ACROSS: Choice<number> = [
  [-0.4, 'Ganz links'],
  [-0.2, 'Links'],
  [0, 'Mitte'],
  [0.2, 'Rechts'],
  [0.4, 'Ganz rechts'],
];
const DEPTHS: Choice<number> = [
  [-1, 'Hinten (beim DJ)'],
  [0, 'Mitte'],
  [1, 'Vorne (Publikum)'],
];
/** In degrees. */
const TURNS: Choice<number> = [
  [0, 'Zum Publikum'],
  [90, 'Nach rechts gedreht'],
  [180, 'Zur Wand'],
  [-90, 'Nach links gedreht'],
];
const SOURCES: Choice<LightSettings['audioSrc']> = [
  ['kavoron', 'Kavoron-Player'],
  ['system', 'Windows-Sound (z. B. DJ-Software)'],
  ['input', 'Audio-Eingang (Mixer / Line-In)'],
];

export const ROOMS = [
  { name: 'Zimmer', w: 4, d: 4, h: 2.6 },
  { name: 'Wohnzimmer', w: 6, d: 5, h: 2.6 },
  { name: 'Partyraum', w: 10, d: 8, h: 3 },
  { name: 'Halle', w: 20, d: 15, h: 6 },
] as const;

const SIZES = [
  { key: 'w', label: 'Breite', most: 40 },
  { key: 'd', label: 'Tiefe', most: 40 },
  { key: 'h', label: 'Höhe', most: 12 },
] as const;

/** A side of the room, in metres. */
export const sizeText = (size: number): string => size.toLocaleString(pageLanguage());

const nearest = (choices: Choice<number>, value: number): number =>
  choices.reduce((best, [choice]) => (Math.abs(choice - value) < Math.abs(best - value) ? choice : best), 99);

function standingOf({ mount, pos: { z } }: Fixture): Standing {
  if (mount === 'ceil') return 'ceil';
  if (z < 0.5) return 'floor';
  return z < 1.4 ? 'table' : 'stand';
}

function depthOf({ pos: { y } }: Fixture, depth: number): number {
  if (y < -depth / 6) return -1;
  return y > depth / 6 ? 1 : 0;
}

function choice<Value extends string | number>(
  action: string,
  label: string,
  choices: Choice<Value>,
  chosen: Value,
): Markup {
  return html`<select class="field" data-change="${action}" aria-label="${t(label)}">${choices.map(
    ([value, name]) =>
      html`<option value="${value}" ${value === chosen && html`selected`}>${t(name)}</option>`,
  )}</select>`;
}

function fixtureRow(fixture: Fixture, { w, d }: LightSettings['room']): Markup {
  const { id, name, pos, rot = 0 } = fixture;
  return html`<li class="lp-fixture" data-fixture="${id}">
    <b class="no-i18n">${name}</b>
    ${choice('standing', 'Aufstellung', STANDINGS, standingOf(fixture))}
    ${choice('across', 'Seite', ACROSS, nearest(ACROSS, pos.x / Math.max(1, w)))}
    ${choice('depth', 'Tiefe', DEPTHS, depthOf(fixture, d))}
    ${choice('turn', 'Richtung', TURNS, nearest(TURNS, rot))}
  </li>`;
}

const fixtureList = ({ fixtures, room }: LightSettings): Markup =>
  fixtures.length > 0
    ? html`<p class="hint">Wo steht welches Gerät? Moving Heads werden danach automatisch so eingestellt, dass sie den ganzen Raum ausleuchten.</p>
      <ul class="lp-fixtures">${fixtures.map((fixture) => fixtureRow(fixture, room))}</ul>`
    : html`<p class="hint">Noch keine Geräte. Füge im Licht-Studio unter „Geräte“ deine Scheinwerfer, Moving Heads und Laser hinzu.</p>`;

const roomCard = (settings: LightSettings): Markup => html`<section class="card stack" id="lightRoomCard">
  <h3 class="label">Raum & Aufstellung</h3>
  <div class="line wrap">${SIZES.map(
    ({ key, label, most }) => html`<label class="lp-size">
      <span>${t(label)}</span>
      <input class="field" inputmode="decimal" value="${sizeText(settings.room[key])}" data-change="size ${key}" aria-description="2–${most} m" />
      <span>m</span>
    </label>`,
  )}</div>
  <div class="line wrap">${ROOMS.map(
    ({ name, w, d }, index) =>
      html`<button type="button" class="btn secondary small" data-click="room ${index}">${t(name)} · ${w}×${d}</button>`,
  )}</div>
  <label class="option">
    <input type="checkbox" class="check" data-change="walls" ${settings.avoidWalls && html`checked`} />
    <span>Wand hinter den Geräten nicht anleuchten
      <small class="hint">Steht ein Moving Head an einer Wand, leuchtet er nur noch in den Raum, an die Decke und auf den Boden – nicht auf die Wand dahinter.</small>
    </span>
  </label>
  <canvas id="lightPlan" width="640" height="300" role="img" aria-label="Grundriss"></canvas>
  ${fixtureList(settings)}
  <p class="hint">Genauer geht es im Licht-Studio im Reiter „Raum“ – dort lassen sich die Geräte im Grundriss frei verschieben.</p>
</section>`;

export interface LightPageState {
  settings: LightSettings;
  /** Why another sound source can't be heard. */
  soundError: string;
}

export const lightPage = ({ settings, soundError }: LightPageState): Markup => html`
  <section class="card stack">
    <label class="line">
      <span>
        <b>Lichtshow einschalten</b>
        <small class="hint">Kavoron steuert DMX-Licht (über XLR) passend zur Musik: Scheinwerfer, Moving Heads, Laser, Strobes, Nebel.</small>
      </span>
      <input type="checkbox" role="switch" class="switch push" id="lightSwitch" data-change="enable" ${settings.on && html`checked`} />
    </label>
    <button type="button" class="btn" data-click="studio" ${!settings.on && html`disabled`}>Licht-Studio öffnen</button>
    <label class="lp-source">
      <b>Musik-Quelle</b>
      <small class="hint">Für Live-DJs: „Windows-Sound“ – dann folgt das Licht auch Serato, rekordbox, Traktor & Co.</small>
      ${choice('source', 'Musik-Quelle', SOURCES, settings.audioSrc)}
    </label>
    ${soundError && settings.audioSrc !== 'kavoron' && html`<p class="hint error" role="alert">${soundError}</p>`}
    <p class="hint">Du brauchst einen DMX-Adapter am PC (USB-DMX oder Art-Net). Zum Ausprobieren geht auch „Nur Vorschau“ ohne Gerät.</p>
  </section>
  ${settings.on && roomCard(settings)}
  <section class="card">
    <h3 class="label">Sicherheit</h3>
    <p class="hint">Stroboskop-Effekte können bei Menschen mit Epilepsie Anfälle auslösen – sie sind deshalb aus, bis du sie im Studio einschaltest. Laser nie auf Augenhöhe ins Publikum richten.</p>
  </section>`;
