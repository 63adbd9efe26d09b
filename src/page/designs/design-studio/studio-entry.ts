/** Offers the studio to the whole page. It is loaded when somebody opens it, and answers for itself from then on. */
import { commitDesign, committedDesign } from '../design-record/committed-design';
import { PRESETS } from '../design-record/presets';

let studio: typeof import('./design-studio') | undefined;

export function startDesignStudio(): void {
  window.KavoronDesignStudio = {
    apply: commitDesign,
    current: committedDesign,
    palettes: PRESETS,
    async open(tab) {
      studio ??= await import('./design-studio');
      studio.openStudio(tab);
    },
    close: (keep) => studio?.closeStudio(keep),
    draft: () => studio?.draftOf() ?? null,
    isOpen: () => studio?.isStudioOpen() ?? false,
  };
}
