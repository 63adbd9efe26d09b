/** Listening together to one queue, which the host steers. */
import './jams.css';
import { addTab } from '../../frame/views/views';
import { usersIcon } from '../../ui/markup/icons';
import { append, html, render } from '../../ui/markup/markup';
import { startAddingSongs } from './add-songs';
import { followJams } from './jam-session';
import { jamView, startJamView } from './jam-view';
import { startRunningJams } from './running-jams';

export function startJams(): void {
  const { tab, view } = addTab('jam', 'Jam', usersIcon, 50);
  append(tab, html`<i class="dot on push" id="jamNavDot" hidden></i>`);
  render(view, jamView);
  startJamView(view);
  startRunningJams();
  startAddingSongs();
  followJams();
}
