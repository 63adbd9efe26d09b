/** Offers the design studio to the whole page. It is loaded when somebody opens it, and answers for itself from then on. */
import { commitDesign, committedDesign } from '../design-record/committed-design';
import { PRESETS } from '../design-record/presets';

let studio: typeof import('./design-studio') | undefined;

const draft = () => studio?.currentDraft() ?? null;
export const isStudioOpen = () => draft() !== null;

export function startDesignStudio(): void {
  window.KavoronDesignStudio = {
    apply: commitDesign,
    current: committedDesign,
    palettes: PRESETS,
    async open(tab) {
      studio ??= await import('./design-studio');
      studio.openDesignStudio(tab);
    },
    close: (knows) => void studio?.closeDesignStudio(knows),
    draft,
    isOpen: isStudioOpen,
  };
}
