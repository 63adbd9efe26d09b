/** The design that is being edited. The page shows it at once; nothing is kept before the user takes it over. */
import { state } from '../../core/page';
import type { ThemeDraft } from '../../facades/designs';
import { classicColors } from '../design-record/classic-colors';
import { committedDesign, showDesign } from '../design-record/committed-design';
import { classicTheme, readVisualizer } from '../design-record/stored-design';
import { DEFAULT_DESIGN, normalizeDesign } from '../design-record/theme-draft';
import type { SharedDesign } from './shared-designs';

let draft: ThemeDraft | null = null;
/** The shared design from which the draft was made last. */
let origin: SharedDesign | undefined;
let frame = 0;

export const currentDraft = (): ThemeDraft | null => draft;
export const originOfDraft = (): SharedDesign | undefined => origin;

/** The look without the draft: under a classic theme the usual design in that theme's colours. */
const designInForce = (): ThemeDraft =>
  committedDesign() ?? { ...DEFAULT_DESIGN, ...classicColors(classicTheme()) };

/** What the studio shows in each moment; it is closed when nothing is edited. */
export const shownDesign = (): ThemeDraft => draft ?? designInForce();

export function isChanged(): boolean {
  return draft !== null && JSON.stringify(draft) !== JSON.stringify(designInForce());
}

/** The page stays as it is until the first change. */
export function beginDraft(): void {
  draft = normalizeDesign(
    committedDesign() ?? { ...designInForce(), ...readVisualizer(), fs_visualizer_theme: state.fsTheme },
  );
  origin = undefined;
}

export function setDraft(design: object, from?: SharedDesign): void {
  draft = normalizeDesign(design);
  origin = from;
  showDesign(draft);
}

export const changeDraft = (fields: Partial<ThemeDraft>): void => setDraft({ ...draft, ...fields });

/** For what is dragged: the draft stays the one that was picked, and the page follows once a frame. */
export function dragDraft(fields: Partial<ThemeDraft>): void {
  if (!draft) return;
  draft = { ...draft, ...fields };
  frame ||= requestAnimationFrame(() => {
    frame = 0;
    if (draft) showDesign(draft);
  });
}

export function endDraft(): void {
  cancelAnimationFrame(frame);
  frame = 0;
  draft = null;
  origin = undefined;
}
