/** What lies above the stage: which picture of the room shows, from where it is seen, and how finely it is drawn. */
import { assign } from '../../../shared/assign';
import { t } from '../../core/text';
import type { LightSettings } from '../../facades/lights';
import { html, type Markup } from '../../ui/markup/markup';
import { rig, save } from '../light-show/show-rig';
import { zoneEditFx } from './fixtures/zone-geometry';
import { type LightStudioView, S3, studio } from './light-studio-state';

const VIEWS: readonly (readonly [view: LightStudioView, label: string])[] = [
  ['3d', '3D-Raum'],
  ['top', 'Grundriss'],
];

const HINTS: Readonly<Record<LightStudioView, string>> = {
  '3d': 'Ziehen = drehen · Mausrad = Zoom · Gerät anklicken = bearbeiten',
  top: 'Geräte mit der Maus verschieben · oben = hinten (DJ), unten = Publikum',
};

/** What the pointer does there. */
export function stageHint(): string {
  const { view } = studio;
  if (view === '3d' || !zoneEditFx()) return t(HINTS[view]);
  return `🎯 ${t('Punkt ziehen = verschieben · Griffe = Größe · Mausrad')}`;
}

/** What the camera's distance goes by, in metres: the longer side of the room, and its height where that is unusual. */
export const roomSpan = ({ w, d, h }: LightSettings['room']): number =>
  Math.max(w, d, 0.9 * Math.hypot(Math.max(w, d), h));

/** Where the camera stands around the room, how far it looks down, and its distance for each metre of the room. */
const CAMERAS = {
  aud: { label: 'Publikum', th: 0, ph: 1.3, far: 1.35 },
  dj: { label: 'DJ-Blick', th: Math.PI, ph: 1.2, far: 1.2 },
  top: { label: 'Von oben', th: 0, ph: 0.16, far: 1.7 },
} as const;

const QUALITIES = [
  ['auto', 'Automatisch'],
  ['high', 'Schön'],
  ['mid', 'Mittel'],
  ['low', 'Schnell'],
] as const;

export const stageControls: Markup = html`<div class="li-view">
    <div class="tabs">${VIEWS.map(([view, label]) => html`<button type="button" class="chip" data-click="view ${view}">${label}</button>`)}</div>
    <div id="liCam">
      ${Object.entries(CAMERAS).map(([camera, { label }]) => html`<button type="button" class="chip" data-click="camera ${camera}">${label}</button>`)}
      <button type="button" class="chip" data-click="turn">↻ Drehen</button>
      <button type="button" class="chip" data-click="crowd">👥 Leute</button>
    </div>
  </div>`;

export const qualityChoice: Markup = html`<label id="liQ3">Vorschau<select class="field" id="liQual" data-change="quality">${QUALITIES.map(([quality, label]) => html`<option value="${quality}">${t(label)}</option>`)}</select></label>`;

export function lookFrom(camera: string): void {
  const { th, ph, far } = CAMERAS[camera as keyof typeof CAMERAS];
  assign(S3, { th, ph, r: far * roomSpan(rig.settings.room) });
}

export const isCrowdShown = (): boolean => rig.settings.crowd !== false;

export function toggleCrowd(): void {
  rig.settings.crowd = !isCrowdShown();
  save();
}
