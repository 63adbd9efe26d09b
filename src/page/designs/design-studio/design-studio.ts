/** Edits designs while the page shows them. It is loaded when it is opened for the first time. */
import type { DesignStudioTab, ThemeDraft } from '../../facades/designs';

export function openStudio(_tab?: DesignStudioTab): void {}
export function closeStudio(_keep?: boolean): void {}
export const draftOf = (): ThemeDraft | null => null;
export const isStudioOpen = (): boolean => false;
