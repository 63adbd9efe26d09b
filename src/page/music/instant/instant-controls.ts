/** Instant play in the top bar: autoplay and radio, the like button, and a tag beside the title. */
import { isStreamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { t } from '../../core/text';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { addTitleTag } from '../../player/bars/player-bars';
import { servedSource } from '../../player/playback/sources';
import { iconButton } from '../../ui/controls/icon-button';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { endlessIcon, heartFilledIcon, heartIcon } from '../../ui/markup/icons';
import { render } from '../../ui/markup/markup';
import { onLikesChange } from '../library/likes';
import { autoplaySettings } from './autoplay-settings';
import { isLiked, like } from './instant-likes';
import { smartSet } from './smart-shuffle';

export const radioButton = iconButton('dtbRadio', 'Autoplay & Radio', endlessIcon);
const likeButton = iconButton('dtbLike', 'Zu Lieblingssongs', heartIcon, () => void like());
const tag = document.createElement('span');

/** The song that the bar shows; a station or somebody else's music can't be liked. */
const shownSong = () => (servedSource()?.now ? null : state.currentTrackName);

function drawTag(): void {
  const name = shownSong() ?? '';
  const isRecommended = smartSet.has(name);
  tag.className = `badge ${isRecommended ? 'accent' : ''}`;
  tag.textContent = isRecommended ? t('✨ EMPFEHLUNG') : t('STREAM');
  tag.title = isRecommended ? t('Empfehlung aus Smart Shuffle – mit ♥ in deine Lieblingssongs') : '';
  tag.hidden = !isRecommended && !isStreamName(name);
}

export function drawControls(): void {
  const name = shownSong();
  const liked = isLiked(name);
  likeButton.hidden = !name;
  setPressed(likeButton, liked, 'liked');
  likeButton.title = t(liked ? 'Aus Lieblingssongs entfernen' : 'Zu Lieblingssongs');
  render(likeButton, liked ? heartFilledIcon : heartIcon);
  radioButton.classList.toggle('on', autoplaySettings.autoplay);
  drawTag();
}

export function startTopBar(): void {
  addTopBarButton(radioButton, { place: 10, priority: 2 });
  addTopBarButton(likeButton, { place: 20 });
  addTitleTag(tag);
  drawControls();
  onLikesChange(drawControls);
  // They belong to the title that shows; drawing them earlier would delay the song's first sound.
  new MutationObserver(drawControls).observe(byId('dtbTitle'), { childList: true });
  state.audioEl.addEventListener('playing', drawControls);
}
