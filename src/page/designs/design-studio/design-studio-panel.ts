/** The design studio's panel at the window's right: a head, tabs, what the tab holds, and what becomes of the draft. */
import './design-studio.css';
import { page } from '../../core/page';
import { whenOffered } from '../../core/started';
import { t } from '../../core/text';
import type { DesignStudioTab } from '../../facades/designs';
import { setPressed } from '../../ui/controls/pressed';
import { closeIcon, undoIcon } from '../../ui/markup/icons';
import { create, html, type Markup, render } from '../../ui/markup/markup';
import { isPressed, whenReleased } from '../../ui/markup/press';
import { redrawParts } from '../../ui/markup/redraw';
import { numberOf } from '../design-record/theme-draft';
import { chosenCategory, colorsTab } from './colors-tab';
import { isNumberField, SLIDERS } from './design-sliders';
import { showValues } from './design-studio-controls';
import { designsTab, shownSection } from './designs-tab';
import { currentDraft, isChanged, shownDesign } from './edited-design';
import { playerTab } from './player-tab';
import { wish } from './shared-designs';
import { styleTab } from './style-tab';

const TABS: readonly (readonly [DesignStudioTab, string])[] = [
  ['designs', 'Designs'],
  ['colors', 'Farben'],
  ['player', 'Player'],
  ['wall', 'Wallpaper'],
  ['style', 'Stil & Layout'],
];

/**
 * Outlives closing, so the studio opens again where it was left.
 */
let tab: DesignStudioTab = 'designs';
/**
 * Undefined or an unknown name keeps the present tab, which is why `openDesignStudio` may be
 * called without one.
 */
export function chooseTab(name: string | undefined): void {
  tab = TABS.find(([known]) => known === name)?.[0] ?? tab;
}

/**
 * Built once when the module loads and put into the document at the first opening. Head, tabs and
 * foot are never built anew; redraws replace what is in `.ds-body` and adjust the rest in place.
 */
export const panel = create(html`<aside class="main-only" id="designStudio" aria-label="Design-Studio">
  <header class="ds-head">
    <h2>Design-Studio</h2><span class="badge" id="dsState" role="status"></span>
    <button type="button" class="icon-btn push" data-click="close" title="Schließen">${closeIcon}</button>
  </header>
  <div class="tabs ds-tabs" data-click="tab">${TABS.map(([value, name]) => html`<button type="button" class="chip" data-v="${value}">${name}</button>`)}</div>
  <div class="ds-body"></div>
  <footer class="ds-foot">
    <button type="button" class="btn secondary" data-click="reset" title="Auf Kavoron-Standard zurücksetzen">${undoIcon}</button>
    <button type="button" class="btn secondary" data-click="classic" title="Eigenes Design abschalten (klassische Themes)">Klassisch</button>
    <button type="button" class="btn" id="dsApply" data-click="apply">✓ Übernehmen</button>
  </footer>
</aside>`);
const body = panel.querySelector('.ds-body') as HTMLElement;
const stateLabel = panel.querySelector('#dsState') as HTMLElement;
const applyButton = panel.querySelector('#dsApply') as HTMLButtonElement;

/** Whether there is something to take over. */
function showState(): void {
  const changed = isChanged();
  stateLabel.textContent = changed ? t('Nicht übernommen') : t('Keine Änderungen');
  stateLabel.classList.toggle('accent', changed);
  applyButton.disabled = !changed;
}

/** Values that belong to the layout or the studio itself, and not to the design. */
const OTHER_VALUES: Readonly<Record<string, () => string>> = {
  // The fallbacks make one button show as pressed even while the body carries no such attribute.
  miniplayer_pos: () => document.body.dataset['miniplayerPos'] ?? 'top',
  sidebar: () => document.body.dataset['sidebar'] ?? 'full',
  section: shownSection,
  category: chosenCategory,
  query: () => wish.query,
};

/**
 * Numbers go through `numberOf`, so a slider gets its default where the design holds no usable
 * number. The names in `OTHER_VALUES` come next, then the design's own fields. With `??` an empty
 * search text counts as a value and stays empty.
 */
function readValue(field: string): unknown {
  const design = shownDesign();
  if (isNumberField(field)) return numberOf(design, field);
  return OTHER_VALUES[field]?.() ?? design[field as keyof typeof design];
}

/** What the controls say, while they themselves stay as they are. */
export function showDraft(): void {
  showValues(body, readValue);
  for (const [field, { show }] of Object.entries(SLIDERS)) {
    // Just the sliders of the tab on show have a label in the body; the others are passed over.
    const label = body.querySelector(`#dsv_${field}`);
    if (label) label.textContent = show(Number(readValue(field)));
  }
}

/**
 * 'wall' does not get here, since `drawDesignStudio` handles it apart; what remains after the
 * first three is 'style'. The player tab depends on the colour mode, so a change of that mode
 * needs a redraw and not just `showDraft`.
 */
function contentOfTab(): readonly Markup[] {
  const design = shownDesign();
  if (tab === 'designs') return designsTab(design);
  if (tab === 'colors') return colorsTab(design);
  return tab === 'player' ? playerTab(design.viz_color_mode) : styleTab();
}

/** The wallpaper's controls act at once and are wired anew each time, so they get a new element. */
function drawWallpaper(): void {
  const box = create(html`<div class="ds-wall"></div>`);
  body.replaceChildren(box);
  // The callback writes to its own box and not to `body`, so an offer that comes late cannot
  // overwrite another tab's content.
  whenOffered('KavoronWallpaper', (wallpaper) => {
    render(box, wallpaper.studioHtml());
    wallpaper.bindStudio(box, drawDesignStudio);
  });
}

/**
 * Tab and section of the last drawing, by which a redraw of the same place is told from a move to
 * another.
 */
let drawn = '';

export function drawDesignStudio(): void {
  // Without a draft the studio is closed. Shared designs may still arrive then, and they call this
  // too.
  if (!currentDraft()) return;
  showState();
  // Replacing a button between press and release would lose its click, so the drawing waits. It
  // then starts from the top and shows what holds by that time; the state label is already up to
  // date.
  if (isPressed(body)) {
    whenReleased(drawDesignStudio);
    return;
  }
  for (const button of panel.querySelectorAll<HTMLElement>('.ds-tabs > [data-v]')) {
    setPressed(button, button.dataset['v'] === tab);
  }
  // The section counts in the designs tab alone: "designs mine" differs from "designs community",
  // while the colours tab is "colors false" for every category and so keeps its scroll position
  // when the category changes.
  const place = `${tab} ${tab === 'designs' && shownSection()}`;
  // Read before the content is replaced, as shorter content would cut the position down, and set
  // again once the new content is in.
  const scrolled = place === drawn ? body.scrollTop : 0;
  if (tab === 'wall') drawWallpaper();
  else {
    redrawParts(body, contentOfTab);
    // Has to follow the redraw, since fresh controls come without values.
    showDraft();
  }
  drawn = place;
  body.scrollTop = scrolled;
}

/** The layout acts at once, since it is no part of a design. */
export function chooseLayout(field: string, value: string): boolean {
  // Whatever is not 'bottom' becomes 'top', and below whatever is not 'compact' becomes 'full', so
  // no other value reaches the page.
  if (field === 'miniplayer_pos') page.setMiniplayerPos(value === 'bottom' ? value : 'top');
  else if (field === 'sidebar') page.setSidebarMode(value === 'compact' ? value : 'full');
  else return false;
  // True tells `choose` that the field is dealt with and must not be written into the draft.
  return true;
}
