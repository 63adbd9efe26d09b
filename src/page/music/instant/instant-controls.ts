/** Instant play in the top bar: autoplay and radio, the like button, and a tag beside the title. */
import './instant-controls.css';
import { isStreamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { t } from '../../core/text';
import { showPressed } from '../../ui/controls/pressed';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { broadcastIcon, heartFilledIcon, heartIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { onLikesChange } from '../library/likes';
import { POPOVER_ID } from './autoplay-popover';
import { autoplaySettings } from './autoplay-settings';
import { isLiked, like } from './instant-likes';
import { smartSet } from './smart-shuffle';

/** Beside the title, which the player draws anew all the time. */
const tag = document.createElement('span');

function drawTag(): void {
  const name = state.currentTrackName ?? '';
  const isRecommended = smartSet.has(name);
  tag.className = `badge ${isRecommended ? 'accent' : ''}`;
  tag.textContent = isRecommended ? t('✨ EMPFEHLUNG') : t('STREAM');
  tag.title = isRecommended ? t('Empfehlung aus Smart Shuffle – mit ♥ in deine Lieblingssongs') : '';
  tag.hidden = !isRecommended && !isStreamName(name);
}

export function drawControls(): void {
  const liked = isLiked(state.currentTrackName);
  const button = byId('dtbLike');
  button.hidden = !state.currentTrackName;
  showPressed(button, liked, 'accent');
  button.title = t(liked ? 'Aus Lieblingssongs entfernen' : 'Zu Lieblingssongs');
  render(button, liked ? heartFilledIcon : heartIcon);
  byId('dtbRadio').classList.toggle('on', autoplaySettings.autoplay);
  drawTag();
}

export function startTopBar(): void {
  const controls = document.createElement('div');
  controls.className = 'instant-controls';
  render(
    controls,
    html`<button type="button" class="icon-btn" id="dtbRadio" popovertarget="${POPOVER_ID}" title="Autoplay & Radio">${broadcastIcon}</button>
      <button type="button" class="icon-btn" id="dtbLike" data-click="like"></button>`,
  );
  handleActions(controls, { like: () => void like() });
  byId('dtbQueueBtn').parentElement?.prepend(controls);

  const title = byId('dtbTitle');
  const line = document.createElement('div');
  line.className = 'dtb-title-line';
  title.before(line);
  line.append(title, tag);

  drawControls();
  onLikesChange(drawControls);
  // They belong to the title that shows; drawing them earlier would delay the song's first sound.
  new MutationObserver(drawControls).observe(title, { childList: true });
  state.audioEl.addEventListener('playing', drawControls);
}
