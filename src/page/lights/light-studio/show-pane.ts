/** Starts the show, steers it, and holds every option of how it looks. */
import type { Pane } from './light-studio-window';

export const paneShow: Pane = () => {};
