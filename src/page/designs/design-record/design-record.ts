/**
 * Lays the user's own design over the classic theme. One that is taken over in the main window shows in the small ones
 * too, as the classic themes do.
 */
import './design-record.css';
import { page, wrap } from '../../core/page';
import { IS_MAIN_WINDOW } from '../../core/windows';
import { commitDesign, committedDesign, startCommitted } from './committed-design';

/** A fullscreen style that is chosen outside the design studio becomes the design's, which would bring its own one back. */
function keepFullscreenStyle(): void {
  const beneath = wrap(page, 'setFsTheme', (style) => {
    beneath(style);
    const design = committedDesign();
    const isPreview = window.KavoronDesignStudio?.isOpen();
    if (!design || isPreview || !style || style === design.fs_visualizer_theme) return;
    commitDesign({ ...design, fs_visualizer_theme: style });
  });
}

export function startDesignRecord(): void {
  startCommitted();
  const beneath = wrap(page, 'applyTheme', (id) => {
    commitDesign(null);
    beneath(id);
  });
  if (IS_MAIN_WINDOW) keepFullscreenStyle();
}
