/** The loading screen's picture design: a seasonal picture that the camera moves in, and flies into at the end. */
import { byId } from '../page/ui/markup/elements';
import type { BaseSeason, Season } from '../shared/season';
import { FOCUS, layOutPicture } from './picture-layout';
import { between, styled } from './splash-elements';
import { startParticles } from './splash-particles';

const BARS = 34;

/** Without any picture that loads, the plain design stays. */
export async function showPicture(season: Season | BaseSeason): Promise<void> {
  byId('title').append(byId('season'));
  swingBars();
  const stopParticles = startParticles(byId('particles', HTMLCanvasElement), season);

  // An installation can bring a picture of its own for all year.
  for (const name of [`season_${season}_portrait.jpg`, 'splash_default.jpg']) {
    const address = new URL(`../img/${name}`, location.href).href;
    byId('photo').style.backgroundImage = `url("${address}")`;
    const picture = new Image();
    picture.src = address;
    try {
      await picture.decode();
    } catch {
      continue;
    }
    placePicture(picture, season);
    return;
  }
  document.body.classList.remove('img');
  byId('greeting').before(byId('season'));
  stopParticles();
}

function placePicture(picture: HTMLImageElement, season: Season | BaseSeason): void {
  const card = { width: innerWidth || 420, height: innerHeight || 520 };
  const size = { width: picture.naturalWidth, height: picture.naturalHeight };
  const { logo, down, titleTop } = layOutPicture(card, size, FOCUS[season]);
  const { style } = byId('photo');
  if (down !== null) style.backgroundPosition = `50% ${down.toFixed(2)}%`;
  const across = ((logo.x / card.width) * 100).toFixed(2);
  style.transformOrigin = `${across}% ${((logo.y / card.height) * 100).toFixed(2)}%`;
  for (const [name, value] of Object.entries({
    x: logo.x,
    y: logo.y,
    half: logo.half,
    'title-top': titleTop,
  })) {
    document.body.style.setProperty(`--${name}`, `${value.toFixed(1)}px`);
  }
}

/** Like an equalizer along the bottom edge, each bar at its own pace. */
function swingBars(): void {
  const seconds = (from: number, to: number) => `${between(from, to).toFixed(2)}s`;
  const bars = Array.from({ length: BARS }, () =>
    styled('', { 'animation-duration': seconds(0.28, 0.78), 'animation-delay': seconds(-1, 0) }),
  );
  byId('strip').append(...bars);
}

/** Says whether there is a picture to fly into. */
export function flyIntoPicture(): boolean {
  const { classList } = document.body;
  if (classList.contains('img')) classList.add('fly');
  return classList.contains('fly');
}
