/** The fullscreen player's way into the light studio; amber while the show runs. */
import './light-button.css';
import { addFullscreenButton } from '../../player/fullscreen/fullscreen-buttons';
import { iconButton } from '../../ui/controls/icon-button';
import { bulbIcon } from '../../ui/markup/icons';
import { openLightStudio } from './light-studio-entry';
import { rig } from './show-rig';

const button = iconButton('fsLichtBtn', 'Lichtshow', bulbIcon, openLightStudio);

/** To be called when the settings have changed. */
export function markLightButton(): void {
  const { on, show } = rig.settings;
  button.classList.toggle('lit', show);
  if (on) addFullscreenButton(button, 25);
  else button.remove();
}
