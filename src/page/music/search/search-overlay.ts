/** The search's own layer: opens and closes, draws what was found, and marks what the keyboard has chosen. */

import type { Poll } from '../../core/poll';
import { closeCompactSearch } from '../../frame/sidebar/compact-search';
import { throttledLoadCovers } from '../../ui/lists/covers';
import { byId } from '../../ui/markup/elements';
import { redrawText } from '../../ui/markup/redraw';
import { openOverlay } from '../../ui/overlays/overlays';
import { previewButton, previewInfo, stopPreview } from '../previews/previews';
import { drawCalmly } from './calm-drawing';
import { watchDownload } from './download-strips';
import { hasFailed, search } from './search-requests';
import { results } from './search-results';
import { found, type Tab } from './search-state';
import { hideDiscoverDropdown } from './suggestions';

let leaveOverlay = () => {};
let progress: Poll | undefined;

const field = () => byId('ksInput', HTMLInputElement);

export function openSearch(text = ''): void {
  if (found.open) {
    field().focus();
    return;
  }
  found.open = true;
  const overlay = byId('kavSearch');
  overlay.classList.add('open');
  closeCompactSearch();
  hideDiscoverDropdown();
  if (hasFailed()) search(found.q);
  else draw();
  leaveOverlay = openOverlay(overlay, closeSearch, { focus: field() });
  if (text.trim()) searchFor(text);
  progress = watchDownload();
  field().select();
}

export function closeSearch(): void {
  if (!found.open) return;
  found.open = false;
  progress?.stop();
  byId('kavSearch').classList.remove('open');
  leaveOverlay();
  stopPreview();
}

/** Puts a text into the field, and looks for it. */
export function searchFor(text: string): void {
  field().value = text;
  byId('ksBody').scrollTop = 0;
  search(text);
  field().focus();
}

export function showTab(tab: Tab): void {
  found.tab = tab;
  found.sel = -1;
  byId('ksBody').scrollTop = 0;
  draw();
  byId('ksTabs').querySelector('.on')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  field().focus();
}

/** Everything that the arrow keys reach, from the top down. */
const items = () => [
  ...byId('ksBody').querySelectorAll<HTMLElement>('[data-kind], [data-act], [data-click^="recent"]'),
];

export const selectedItem = (): HTMLElement | undefined => items()[found.sel];

export function select(index: number): void {
  const all = items();
  found.sel = Math.max(-1, Math.min(index, all.length - 1));
  markSelected(all);
  all[found.sel]?.scrollIntoView({ block: 'nearest' });
  if (found.sel <= 0) byId('ksBody').scrollTop = 0;
}

const SELECTED = 'ksSelected';

function markSelected(all: readonly HTMLElement[]): void {
  const former = document.getElementById(SELECTED);
  const item = all[found.sel];
  if (former === item) return;
  former?.classList.remove('sel');
  former?.removeAttribute('id');
  former?.removeAttribute('aria-selected');
  if (item) {
    item.classList.add('sel');
    item.id = SELECTED;
    item.ariaSelected = 'true';
    field().setAttribute('aria-activedescendant', SELECTED);
  } else field().removeAttribute('aria-activedescendant');
}

function drawTabs(): void {
  for (const chip of byId('ksTabs').querySelectorAll<HTMLElement>('.chip')) {
    const isOn = chip.dataset['tab'] === found.tab;
    chip.classList.toggle('on', isOn);
    chip.ariaSelected = String(isOn);
  }
}

/** The keyboard is in the field all the time: by ear, nothing else tells of another tab, or why there are no hits. */
function tell(body: HTMLElement): void {
  redrawText(byId('ksHeardTab'), byId('ksTabs').querySelector('.on')?.textContent ?? '');
  redrawText(byId('ksHeardNote'), body.querySelector(':scope > .empty > p')?.textContent ?? '');
}

function addPreviews(body: HTMLElement): void {
  for (const cover of body.querySelectorAll<HTMLElement>('[data-preview]:not(:has(.pv-btn))')) {
    const hit = found.tracks[Number(cover.closest<HTMLElement>('[data-i]')?.dataset['i'])];
    if (hit) cover.append(previewButton(previewInfo(hit), cover.dataset['preview'], true));
  }
}

/** How many new hits one frame shows; the rest of a long list follows with the next frames. */
const DRAWN_IN_FRAME = 10;
let nextFrame = 0;

export function draw(): void {
  cancelAnimationFrame(nextFrame);
  if (!found.open) return;
  const body = byId('ksBody');
  // What the keyboard has chosen stays chosen when other hits arrive.
  const selected = selectedItem();
  drawTabs();
  body.ariaBusy = String(found.loading);
  if (drawCalmly(body, results(), DRAWN_IN_FRAME) < 0) nextFrame = requestAnimationFrame(draw);
  tell(body);
  addPreviews(body);
  throttledLoadCovers(body);
  const all = items();
  found.sel = selected ? all.indexOf(selected) : -1;
  markSelected(all);
}
