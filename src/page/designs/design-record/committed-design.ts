/** The design in force: the one that the user has taken over last, or none under a classic theme. */
import { page, state } from '../../core/page';
import { IS_MAIN_WINDOW } from '../../core/windows';
import type { ThemeDraft } from '../../facades/designs';
import { layClasses, layColors, takeOffDesign } from './lay-design';
import { classicTheme, DESIGN_KEY, readDesign, storeDesign } from './stored-design';
import { normalizeDesign } from './theme-draft';

let committed: ThemeDraft | null = null;

export const committedDesign = (): ThemeDraft | null => committed;

function showFullscreenStyle(style: unknown): void {
  if (typeof style === 'string' && style && style !== state.fsTheme) page.setFsTheme(style);
}

/** Shows a design on the page, without keeping it. */
export function showDesign(design: ThemeDraft | null): void {
  if (!design) {
    takeOffDesign();
    return;
  }
  layColors(design);
  layClasses(design);
  // The small windows have no fullscreen player.
  if (IS_MAIN_WINDOW) showFullscreenStyle(design.fs_visualizer_theme);
}

/** Shows what is in force: after a preview, and when another window has changed it. */
export function showCommitted(): void {
  showDesign(committed);
  if (!committed) document.documentElement.dataset['theme'] = classicTheme();
}

const tellChange = () => window.dispatchEvent(new Event('kavoron-design-changed'));

/** Keeps a design and shows it. After null the caller names the classic theme that comes in its place. */
export function commitDesign(design: Partial<ThemeDraft> | null): void {
  committed = design && normalizeDesign(design);
  storeDesign(committed);
  showDesign(committed);
  tellChange();
}

export function startCommitted(): void {
  committed = readDesign();
  if (committed) showDesign(committed);
  window.addEventListener('storage', ({ key }) => {
    if (key !== DESIGN_KEY) return;
    committed = readDesign();
    showCommitted();
    tellChange();
  });
}
