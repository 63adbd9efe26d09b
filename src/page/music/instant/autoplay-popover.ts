/** The panel "Autoplay & Radio" below its button in the top bar. */
import './autoplay-popover.css';
import { unfoldFrom } from '../../frame/top-bar/bar-popover';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { create, html } from '../../ui/markup/markup';
import { radioNow } from './autoplay';
import { autoplaySettings, changeSettings } from './autoplay-settings';
import { smartShuffle } from './smart-shuffle';

export function startRadioPopover(button: HTMLButtonElement, onChange: () => void): void {
  const popover = create(
    html`<div id="radioPopover">
      <h3>📻 Autoplay & Radio</h3>
      <label class="option">
        <span>Autoplay<small class="hint">Ist die Warteschlange zu Ende, geht es mit ähnlichen Songs weiter</small></span>
        <input type="checkbox" class="switch" id="autoplaySwitch" data-change="autoplay" />
      </label>
      <label class="label" for="radioMix">Bekanntes ↔ Neues</label>
      <input type="range" class="range" id="radioMix" min="0" max="100" data-input="mix" />
      <div class="radio-ends hint"><span>Bekannte Songs</span><span>neu entdecken</span></div>
      <button type="button" class="btn secondary" data-click="radio" data-once>📻 Radio zu diesem Song</button>
      <button type="button" class="btn secondary" data-click="smart" data-once>✨ Smart Shuffle: Lieblingssongs</button>
      <p class="hint">Alles wird gestreamt. Mit ♥ landet ein Song in deinen Lieblingssongs, „Offline“ lädt ihn zusätzlich herunter.</p>
    </div>`,
  );
  unfoldFrom(button, popover);
  const autoplay = byId('autoplaySwitch', HTMLInputElement);
  const mix = byId('radioMix', HTMLInputElement);
  autoplay.checked = autoplaySettings.autoplay;
  mix.value = String(Math.round(autoplaySettings.mix * 100));

  const closing = (work: () => Promise<void>) => () => {
    popover.hidePopover();
    void work();
  };
  handleActions(popover, {
    autoplay() {
      changeSettings({ autoplay: autoplay.checked });
      onChange();
    },
    mix: () => changeSettings({ mix: mix.valueAsNumber / 100 }),
    radio: closing(radioNow),
    smart: closing(smartShuffle),
  });
}
