/**
 * The fullscreen player's cover, the blurred picture of it behind everything, and the accent colour that it gives.
 * Blurring a whole screen on each frame is expensive, so a small picture is blurred once and shown enlarged.
 */
import type { TrackName } from '../../../shared/records';
import { provide, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { byId } from '../../ui/markup/elements';
import { setBackground } from '../../ui/markup/markup';
import { changeCover } from '../playback/current-cover';
import { accentOf, loadPicture } from './cover-accent';

declare module '../../core/page' {
  interface PageState {
    /** The track whose cover the fullscreen player shows; null has it drawn anew. */
    fsArtTrack: TrackName | null;
    /** The address of the cover that the background is made of. */
    fsBakeSrc: string | null;
  }
}
provide(state, { fsArtTrack: null, fsBakeSrc: null });
onUserChange(() => {
  state.fsArtTrack = null;
});

const DEFAULT_ACCENT = '#00d9ff';
const BAKED_EDGE = 160;
/** A weaker blur in pixels shows more of the cover than the small picture holds. */
const LEAST_BAKED_BLUR = 12;
const REBAKE_DELAY = 120;

const root = document.documentElement;

/** The cover with the background's own filter applied, as a data address; null when it must be filtered live. */
function bake(cover: HTMLImageElement, background: HTMLElement): string | null {
  const filter = getComputedStyle(background).getPropertyValue('--fs-filter');
  const [blurText = '', radius = '70'] = /blur\(([\d.]+)px\)/.exec(filter) ?? [];
  if (Number(radius) < LEAST_BAKED_BLUR) return null;
  const blur = ((Number(radius) * BAKED_EDGE) / (background.offsetWidth || 1600)) * 1.15;
  // Drawn beyond the edges, which would fade otherwise.
  const margin = Math.ceil(blur * 2);
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = BAKED_EDGE;
  const context = canvas.getContext('2d');
  if (!context) return null;
  context.filter = `blur(${blur.toFixed(1)}px) ${filter.replace(blurText, '')}`;
  context.drawImage(cover, -margin, -margin, BAKED_EDGE + 2 * margin, BAKED_EDGE + 2 * margin);
  try {
    return canvas.toDataURL('image/jpeg', 0.85);
  } catch {
    return null;
  }
}

const readBlur = () => getComputedStyle(root).getPropertyValue('--fs-blur');
/** The blur that the background has. Not read before there is one: at the start that would cost a layout. */
let blur: string | undefined;

/** Colours the player after a cover; what stood there stays until that has loaded. */
async function bakeFsAmbient(address: string | null): Promise<void> {
  state.fsBakeSrc = address;
  const cover = address ? await loadPicture(address) : null;
  if (state.fsBakeSrc !== address) return;
  blur = readBlur();
  const background = byId('fsAmbient');
  const baked = cover && bake(cover, background);
  background.classList.toggle('baked', Boolean(baked));
  setBackground(background, baked ?? address);
  root.style.setProperty('--accent-dynamic', (cover && accentOf(cover)) ?? DEFAULT_ACCENT);
}

/** Shows a cover, or the placeholder, with everything that takes its colours. */
function showFullscreenCover(address: string | null): void {
  setBackground(byId('fsArt'), address);
  void bakeFsAmbient(address);
}

export async function updateFsArtIfNeeded(name: TrackName): Promise<void> {
  if (state.fsArtTrack === name) return;
  state.fsArtTrack = name;
  await changeCover(name, () => state.fsArtTrack === name, showFullscreenCover, { size: null });
}

export function startFullscreenCover(): void {
  const rebake = () => void (state.fsBakeSrc && bakeFsAmbient(state.fsBakeSrc));
  window.addEventListener('kavoron-design-changed', rebake);

  let timer: ReturnType<typeof setTimeout> | undefined;
  new MutationObserver(() => {
    if (!state.fsBakeSrc || blur === readBlur()) return;
    blur = readBlur();
    clearTimeout(timer);
    timer = setTimeout(rebake, REBAKE_DELAY);
  }).observe(root, { attributeFilter: ['style'] });
}
