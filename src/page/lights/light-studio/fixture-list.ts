/** The user's fixtures, and the editor of one of them. */
import type { Pane } from './light-studio-window';

export const paneFx: Pane = () => {};
