/** The size of the room, and where its fixtures stand. */
import type { Pane } from './light-studio-window';

export const paneRoom: Pane = () => {};
