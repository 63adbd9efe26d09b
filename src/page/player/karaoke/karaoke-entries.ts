/** The ways into the studio and the sound-alike radio: the fullscreen player, a track's menu, and other modules. */

import { page, wrap } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { iconButton } from '../../ui/controls/icon-button';
import { microphoneIcon, waveIcon } from '../../ui/markup/icons';
import { addFullscreenButton } from '../fullscreen/fullscreen-buttons';
import { startSoundalike, startSoundalikeRefill } from './sound-alike';
import { closeStudio, openStudio, refreshStudioLyrics } from './studio';
import { engine } from './studio-engine';
import { studio } from './studio-view';

export function startKaraoke(): void {
  addFullscreenButton(
    iconButton('fsStudioBtn', 'Karaoke & Remix', microphoneIcon, () => void openStudio()),
    10,
  );
  addTrackAction('soundalike', { text: '„Klingt wie …“-Radio', icon: waveIcon, run: startSoundalike });
  addTrackAction('studio', {
    text: 'Karaoke & Remix',
    icon: microphoneIcon,
    run: (name) => openStudio(name),
  });
  startSoundalikeRefill();
  const beneath = wrap(page, 'reloadLyrics', async (name) => {
    void refreshStudioLyrics(name);
    await beneath(name);
  });
  window.KavoronStudio = {
    open: openStudio,
    close: () => closeStudio(),
    soundalike: startSoundalike,
    _E: engine,
    _S: studio,
  };
}
