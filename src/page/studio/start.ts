/** The ways into the studio and the sound-alike radio: the fullscreen player, a track's menu, and other modules. */
import { handleActions } from '../core/actions';
import { byId } from '../core/elements';
import { microphoneIcon, waveIcon } from '../core/icons';
import { append, html } from '../core/markup';
import { page, state, wrap } from '../core/page';
import { hideTrackContextMenu } from '../library/track-menu';
import { engine } from './engine';
import './facade';
import { startSoundalike, startSoundalikeRefill } from './sound-alike';
import { closeStudio, openStudio } from './studio';
import { view } from './view';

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
  append(
    byId('trackContextMenu'),
    html`
      <button type="button" class="track-context-item" data-click="soundalike">${waveIcon}<span>„Klingt wie …“-Radio</span></button>
      <button type="button" class="track-context-item" data-click="studio">${microphoneIcon}<span>Karaoke &amp; Remix</span></button>`,
  );
  const beneath = wrap(page, 'contextMenuAction', async (action): Promise<void> => {
    if (action !== 'soundalike' && action !== 'studio') return beneath(action);
    const track = state.contextMenuTrackName;
    hideTrackContextMenu();
    if (track) await (action === 'studio' ? openStudio(track) : startSoundalike(track));
  });
}

export function startStudio(): void {
  addFullscreenButton();
  addMenuEntries();
  startSoundalikeRefill();
  window.KavoronStudio = {
    open: openStudio,
    close: () => closeStudio(),
    soundalike: startSoundalike,
    _E: engine,
    _S: view,
  };
}
