/** The part of the fixture editor that shapes where each head of a moving head may point. */
import { t, withDecimalMark } from '../../core/text';
import type { Fixture } from '../../facades/lights';
import { type Action, handleActions } from '../../ui/markup/actions';
import { html, type Markup } from '../../ui/markup/markup';
import { panRange, tiltRange } from '../fixtures/beams';
import { isHold, untilLetGo } from './held-button';
import { drawPane, drawView, part, root } from './light-studio-window';
import { slider, slides } from './studio-rows';
import { lights, studio } from './studio-state';
import { ZCOL } from './studio-tables';
import { panInfo, type ZoneGeometry, zoneGeo, zoneSet } from './zone-geometry';
import { lightZone, restZone, restZoneSoon } from './zone-light';

type SetPan = Parameters<Parameters<typeof zoneSet>[2]>[1];

interface ZoneSlider {
  id: string;
  label: string;
  step: number;
  /** Whether it turns the head, which other heads of a bar may turn with. */
  pans: boolean;
  most(fixture: Fixture): number;
  read(zone: ZoneGeometry): number;
  write(value: number, zone: ZoneGeometry, setPan: SetPan): void;
}

const SLIDERS: readonly ZoneSlider[] = [
  {
    ...{ id: 'zoneP', label: 'Mitte seitlich (Pan)', step: 0.1, pans: true, most: () => 100 },
    read: ({ p }) => p * 100,
    write: (value, _, setPan) => setPan({ p: value / 100 }),
  },
  {
    ...{ id: 'zoneT', label: 'Mitte vor/zurück (Tilt)', step: 0.1, pans: false, most: () => 100 },
    read: ({ z }) => z.t * 100,
    write: (value, { z }) => {
      z.t = value / 100;
    },
  },
  {
    ...{ id: 'zoneW', label: 'Kegel-Breite (Grad nach links/rechts)', step: 1, pans: true },
    most: (fixture) => Math.min(180, Math.round(panRange(fixture) / 3)),
    read: ({ w }) => w,
    write: (value, _, setPan) => setPan({ w: value }),
  },
  {
    ...{ id: 'zoneH', label: 'Kegel-Höhe (Grad nach vorn/hinten)', step: 1, pans: false },
    most: (fixture) => Math.min(90, Math.round(tiltRange(fixture) / 3)),
    read: ({ z }) => z.h,
    write: (value, { z }) => {
      z.h = value;
    },
  },
];

/** A slider's value as its read-out has it, which then keeps its width. */
const shownBy =
  ({ step }: ZoneSlider) =>
  (value: number): string =>
    withDecimalMark(value.toFixed(step < 1 ? 1 : 0));

function chips(heads: number): Markup {
  const chip = (head: number) => {
    const isOn = head === studio.zSel;
    const color = ZCOL[head % ZCOL.length] ?? '';
    return html`<button type="button" class="chip ${isOn && 'on'}" aria-pressed="${String(isOn)}" data-click="zoneHead ${head}" style="border-bottom:2px solid ${color}">${t('Kopf')} ${head + 1}</button>`;
  };
  return html`<div class="li-chips">${Array.from({ length: heads }, (_, head) => chip(head))}</div>`;
}

export function zoneHtml(fixture: Fixture, heads: number): Markup {
  const zones = lights().initZones(fixture);
  if (!zones[studio.zSel]) studio.zSel = 0;
  const pans = panInfo(fixture);
  const zone = zoneGeo(fixture, zones, studio.zSel, pans);
  const turns = lights().hasPan(fixture) && !(pans.shared && studio.zSel > 0);
  return html`<p class="li-note">${t('Im Grundriss links siehst du die Kegel als farbige Flächen: Punkt ziehen = verschieben, weiße Griffe ziehen = Größe, Mausrad = größer/kleiner.')}
      <button type="button" class="li-link" data-click="zonePlan">${t('Grundriss zeigen')}</button></p>
    ${pans.shared && html`<p class="li-note">${t('Dieses Gerät schwenkt die ganze Leiste – Mitte seitlich und Breite gelten für alle Köpfe, kippen kann jeder Kopf einzeln.')}</p>`}
    ${heads > 1 && chips(heads)}
    <div class="li-box">${SLIDERS.filter((row) => turns || !row.pans).map((row) =>
      slider(row.id, row.label, row.read(zone), 0, row.most(fixture), undefined, row.step, shownBy(row)),
    )}</div>
    <div class="li-pair">
      <button type="button" class="btn secondary" data-pointerdown="zoneMiddle" data-keydown="zoneMiddle">👁 ${t('Mitte zeigen (halten)')}</button>
      <button type="button" class="btn ${!studio.zSweep && 'secondary'}" data-click="zoneSweep">⭕ ${t(studio.zSweep ? 'Abfahren stoppen' : 'Kegel abfahren')}</button>
    </div>
    ${
      heads > 1 &&
      html`<button type="button" class="btn secondary" data-click="zoneAll">⭕ ${t('Alle Kegel abfahren')}</button>
      <div class="li-pair">
        <button type="button" class="btn secondary" data-click="zoneSplit">⇔ ${t('Gleichmäßig aufteilen')}</button>
        <button type="button" class="btn secondary" data-click="zoneSize">⧉ ${t('Größe für alle Köpfe')}</button>
      </div>`
    }
    <p class="li-note">${t('Tipp: „Kegel abfahren“ – der Kopf fährt den Rand seines Bereichs ab. So siehst du am echten Gerät genau, wo die Show ihn hinlassen wird.')}</p>`;
}

/** Connects what `zoneHtml` has drawn in a pane. */
export function zoneWire(fixture: Fixture, pane: HTMLElement): void {
  let isPointed = false;

  const slide = (row: ZoneSlider): Action =>
    slides((value) => {
      zoneSet(fixture, studio.zSel, (zone, setPan) => row.write(value, zone, setPan));
      lightZone(fixture, { sweep: studio.zSweep });
      if (!isPointed) restZoneSoon(fixture);
    }, shownBy(row));

  function traceAll(): void {
    studio.zSweep = true;
    lightZone(fixture, { all: true, sweep: true });
    drawPane();
  }

  handleActions(pane, {
    ...Object.fromEntries(SLIDERS.map((row) => [row.id, slide(row)])),
    zonePlan() {
      studio.view = 'top';
      drawView();
    },
    zoneHead({ index }) {
      studio.zSel = index;
      if (studio.zSweep) lightZone(fixture, { sweep: true });
      drawPane();
    },
    zoneMiddle(call) {
      if (!isHold(call)) return;
      lightZone(fixture);
      untilLetGo(call.element, () => restZone(fixture));
    },
    zoneSweep() {
      studio.zSweep = !studio.zSweep;
      restZone(fixture);
      drawPane();
    },
    zoneAll: traceAll,
    zoneSplit() {
      lights().splitZones(fixture);
      lights().save();
      traceAll();
    },
    zoneSize() {
      const zones = lights().initZones(fixture);
      const { w, h } = zones[studio.zSel] ?? {};
      for (const zone of zones) Object.assign(zone, { w, h });
      lights().save();
      drawPane();
    },
  });
  // The head shows a change while the slider is held; the keyboard doesn't hold it.
  for (const row of SLIDERS) {
    pane.querySelector(`#${row.id}`)?.addEventListener('pointerdown', () => {
      isPointed = true;
      untilLetGo(undefined, () => {
        isPointed = false;
        restZone(fixture);
      });
    });
  }
}

/** Shows what the floor plan has changed. */
export function showZoneValues(fixture: Fixture): void {
  const zone = zoneGeo(fixture, lights().initZones(fixture), studio.zSel);
  for (const row of SLIDERS) {
    const input = root.querySelector<HTMLInputElement>(`#${row.id}`);
    if (!input) continue;
    input.value = String(row.read(zone));
    part(`#${row.id}O`).textContent = shownBy(row)(row.read(zone));
  }
}
