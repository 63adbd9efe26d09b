/** The ways into the studio and the sound-alike radio: the fullscreen player, a track's menu, and other modules. */

import { page, wrap } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { microphoneIcon, waveIcon } from '../../ui/markup/icons';
import { append, html } from '../../ui/markup/markup';
import { startSoundalike, startSoundalikeRefill } from './sound-alike';
import { closeStudio, openStudio, refreshStudioLyrics } from './studio';
import { engine } from './studio-engine';
import { studio } from './studio-view';

function addFullscreenButton(): void {
  const player = byId('fsPlayer');
  append(
    player,
    html`<button type="button" class="np-btn icon-btn" id="fsStudioBtn" data-click="studio" title="Karaoke &amp; Remix">${microphoneIcon}</button>`,
  );
  byId('fsLyricsToggle').after(byId('fsStudioBtn'));
  handleActions(player, { studio: () => void openStudio() });
}

function addMenuEntries(): void {
  addTrackAction('soundalike', { text: '„Klingt wie …“-Radio', icon: waveIcon, run: startSoundalike });
  addTrackAction('studio', {
    text: 'Karaoke & Remix',
    icon: microphoneIcon,
    run: (name) => openStudio(name),
  });
}

export function startStudio(): void {
  addFullscreenButton();
  addMenuEntries();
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
