/** The ways into karaoke and the sound-alike radio: the fullscreen player, a track's menu, and other modules. */

import { page, wrap } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { iconButton } from '../../ui/controls/icon-button';
import { microphoneIcon, waveIcon } from '../../ui/markup/icons';
import { addFullscreenButton } from '../fullscreen/fullscreen-buttons';
import { engine } from './karaoke-engine';
import { karaoke } from './karaoke-state';
import { closeKaraoke, openKaraoke, refreshKaraokeLyrics } from './karaoke-studio';
import { startSoundalike, startSoundalikeRefill } from './sound-alike';

export function startKaraoke(): void {
  addFullscreenButton(
    iconButton('fsStudioBtn', 'Karaoke & Remix', microphoneIcon, () => void openKaraoke()),
    10,
  );
  addTrackAction('soundalike', { text: '„Klingt wie …“-Radio', icon: waveIcon, run: startSoundalike });
  addTrackAction('studio', {
    text: 'Karaoke & Remix',
    icon: microphoneIcon,
    run: (name) => openKaraoke(name),
  });
  startSoundalikeRefill();
  const beneath = wrap(page, 'reloadLyrics', async (name) => {
    refreshKaraokeLyrics(name);
    await beneath(name);
  });
  window.KavoronStudio = {
    open: openKaraoke,
    close: () => closeKaraoke(),
    soundalike: startSoundalike,
    _E: engine,
    _S: karaoke,
  };
}
