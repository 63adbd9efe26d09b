/** What shows of a broadcast without a picture: the DJ's song, with its cover in a ring that moves with the sound. */
import { t } from '../../core/text';
import { html, type Markup, setBackground } from '../../ui/markup/markup';
import { redrawText } from '../../ui/markup/redraw';
import { absoluteAddress, songArtAddress } from '../on-air/on-air-request';
import type { SongLogEntry } from './song-log';

export interface FaceDj {
  id: number;
  name: string;
  avatar?: string | null;
}

export const faceMarkup = (): Markup => html`<div class="oa-scene">
    <i class="oa-backdrop"></i>
    <div class="oa-disc"><span class="cover">♪</span><canvas width="600" height="600"></canvas></div>
    <div class="oa-facts no-i18n">
      <p><span class="oa-tag">${t('Live')}</span> <bdi class="oa-by"></bdi></p>
      <h2></h2>
      <p class="oa-artist"></p>
      <p class="oa-paused"></p>
    </div>
  </div>`;

export type Face = (
  entry: Pick<SongLogEntry, 'track' | 'playing'>,
  dj: FaceDj | undefined,
  title: string | undefined,
) => void;

/** The returned function shows what the DJ plays, and may be called many times a second. */
export function createFace(scene: HTMLElement): Face {
  const part = (selector: string) => scene.querySelector(selector) as HTMLElement;
  const [cover, backdrop] = [part('.cover'), part('.oa-backdrop')];
  let shown = '';

  /** The former picture stays until the new one is there. */
  function showPicture(address: string): void {
    if (address === shown) return;
    shown = address;
    const show = (picture: string) => {
      if (address !== shown) return;
      setBackground(cover, picture);
      setBackground(backdrop, picture);
      cover.textContent = picture ? '' : '♪';
    };
    if (!address) {
      show('');
      return;
    }
    const image = new Image();
    image.onload = () => show(address);
    image.onerror = () => show('');
    image.src = address;
  }

  return ({ track, playing }, dj, title) => {
    showPicture(track && dj ? songArtAddress(dj.id, track.file) : absoluteAddress(dj?.avatar));
    redrawText(part('.oa-by'), dj?.name ?? '');
    redrawText(part('h2'), track?.title ?? (dj ? title || t('Live-Set') : t('Gleich geht’s los …')));
    redrawText(part('.oa-artist'), track ? (track.artist ?? '') : (dj?.name ?? ''));
    redrawText(part('.oa-paused'), track && !playing ? t('Der DJ hat pausiert') : '');
  };
}
