/** The design studio's tab of whole designs: the program's own, the user's, and those of the community. */
import { grouped, isolated, t } from '../../core/text';
import type { ThemeDraft } from '../../facades/designs';
import { palettePicture } from '../../frame/preview-tiles/miniatures';
import { languageIcon, lockIcon, trashIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { PRESETS } from '../design-record/presets';
import { haveSameColors, normalizeDesign } from '../design-record/theme-draft';
import { chips } from './design-studio-controls';
import { type SharedDesign, sharedDesigns, wish } from './shared-designs';

type DesignsSection = 'presets' | 'mine' | 'community';

const SECTIONS: readonly (readonly [DesignsSection, string])[] = [
  ['presets', 'Vorlagen'],
  ['mine', 'Meine'],
  ['community', 'Community'],
];

let shown: DesignsSection = 'presets';
let isSaving = false;

export function chooseSection(name: string): void {
  shown = SECTIONS.find(([known]) => known === name)?.[0] ?? shown;
}
export const shownSection = (): DesignsSection => shown;

export function showSaveForm(show: boolean): void {
  isSaving = show;
}

interface Tile {
  name: string;
  data: unknown;
  byLine: string;
  /** What a press calls. */
  action: string;
  tools?: Markup;
}

/** Colours reach the picture only from a sound design, whoever has made this one. */
function designTile({ name, data, byLine, action, tools }: Tile, draft: ThemeDraft): Markup {
  const design = normalizeDesign(data);
  const on = haveSameColors(design, draft);
  return html`<div class="ds-theme">
    <button type="button" class="sp-tile ${on && 'on'}" aria-pressed="${String(on)}" data-click="${action}">
      ${palettePicture(design)}<span class="sp-tile-text no-i18n"><b>${name}</b><small>${byLine || html`&nbsp;`}</small></span>
    </button>${tools && html`<span class="ds-tools">${tools}</span>`}
  </div>`;
}

const grid = (designs: readonly Tile[], draft: ThemeDraft) =>
  html`<div class="sp-tiles two">${designs.map((tile) => designTile(tile, draft))}</div>`;

const saveForm = html`<form class="ds-card ds-save" data-submit="save">
  <label class="label" for="dsName">Name</label>
  <input class="field" id="dsName" maxlength="40" autocomplete="off" placeholder="z. B. Mitternacht" />
  <label class="label" for="dsDesc">Beschreibung (optional)</label>
  <input class="field" id="dsDesc" maxlength="120" autocomplete="off" />
  <label class="ds-row"><span class="ds-caption"><b>Öffentlich teilen</b><small>Alle können es auf Handy, Mac und PC nutzen</small></span>
    <input type="checkbox" role="switch" class="switch" id="dsPublic" checked /></label>
  <p class="hint" id="dsSaveMsg" role="status"></p>
  <div class="line"><button type="button" class="btn secondary small push" data-click="cancelSave">Abbrechen</button>
    <button type="submit" class="btn small">Speichern</button></div>
</form>`;

function mineTile({ name, data, is_public: isPublic }: SharedDesign, index: number): Tile {
  return {
    name,
    data,
    action: `mine ${index}`,
    byLine: isPublic ? t('öffentlich') : t('privat'),
    tools: html`<button type="button" class="icon-btn small" data-click="publish ${index}" title="Öffentlich/Privat">${isPublic ? languageIcon : lockIcon}</button>
      <button type="button" class="icon-btn small" data-click="remove ${index}" title="Löschen">${trashIcon}</button>`,
  };
}

function mineSection(draft: ThemeDraft): readonly Markup[] {
  const { mine, mineProblem } = sharedDesigns();
  return [
    isSaving
      ? saveForm
      : html`<button type="button" class="btn secondary" data-click="openSave">＋ Aktuelles Design speichern</button>`,
    mine.length > 0 ? grid(mine.map(mineTile), draft) : noneOfMine(mineProblem),
  ];
}

function noneOfMine(problem: string | null): Markup {
  if (problem === null) return html`<p class="empty">Lädt …</p>`;
  return problem
    ? html`<p class="empty error">${problem}</p>`
    : html`<p class="empty">Noch keine eigenen Designs. Stell dir eins zusammen und speichere es – öffentlich geteilte Designs können alle Kavoron-Nutzer auf Handy, Mac und PC verwenden.</p>`;
}

function communityTile(
  { name, data, author, uses = 0, liked, likes = 0 }: SharedDesign,
  index: number,
): Tile {
  return {
    name,
    data,
    action: `community ${index}`,
    byLine: `${isolated(author ?? '')}${uses > 0 ? ` · ${grouped(uses)}×` : ''}`,
    tools: html`<button type="button" class="ds-heart ${liked && 'on'}" aria-pressed="${String(Boolean(liked))}" aria-label="${t('Gefällt mir')} ${grouped(likes)}" data-click="like ${index}">${liked ? '♥' : '♡'} ${grouped(likes)}</button>`,
  };
}

function communityList(draft: ThemeDraft): Markup {
  const { community, loading, problem } = sharedDesigns();
  if (problem) return html`<p class="empty error">${problem}</p>`;
  if (community.length > 0) return grid(community.map(communityTile), draft);
  return loading ? html`<p class="empty">Lädt …</p>` : html`<p class="empty">Keine Designs gefunden.</p>`;
}

const communitySection = (draft: ThemeDraft): readonly Markup[] => [
  html`<div class="line">
    <input type="search" class="field" id="dsQuery" placeholder="Designs oder Ersteller suchen" aria-label="Suchen" autocomplete="off" data-field="query" data-input="query" data-keydown="search" />
    <button type="button" class="btn secondary" data-click="sort" title="Sortierung">${wish.sort === 'new' ? '🕒 Neu' : '🔥 Beliebt'}</button>
  </div>`,
  communityList(draft),
];

const presetTile = ({ name, data }: (typeof PRESETS)[number], index: number): Tile => ({
  name: t(name),
  data,
  action: `preset ${index}`,
  byLine: t('Vorlage'),
});

export function designsTab(draft: ThemeDraft): readonly Markup[] {
  const views = {
    presets: () => [grid(PRESETS.map(presetTile), draft)],
    mine: () => mineSection(draft),
    community: () => communitySection(draft),
  };
  return [chips('section', SECTIONS, 'tabs'), ...views[shown]()];
}
