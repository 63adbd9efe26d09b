/** The top bar's volume, and the menu for the buttons that a narrow bar has no room for. */
import './top-bar-controls.css';
import { startOverflowMenu } from './overflow-menu';
import { startVolumeButton } from './volume-button';

export function startTopBarControls(): void {
  startVolumeButton();
  startOverflowMenu();
}
