/** How the program reaches the lamps: the DMX adapter, its state, and the setup as a file. */
import type { Pane } from './light-studio-window';

export const paneConn: Pane = () => {};
