/** How uploaded songs and albums look wherever they show. */
import './upload-display.css';
import { formatTime, t, tf, withDecimalMark } from '../../core/text';
import { hueOf } from '../../ui/lists/covers';
import { noteIcon } from '../../ui/markup/icons';
import { html, type Markup, webAddress } from '../../ui/markup/markup';
import type { AlbumKind } from './upload-records';

const MEGABYTE = 1_048_576;

/** For instance 4,2 MB, or 37 MB. */
export function formatSize(bytes: number): string {
  const size = bytes / MEGABYTE;
  return tf('{0} MB', size < 10 ? withDecimalMark(size.toFixed(1)) : Math.round(size));
}

export const formatLength = (seconds: number) => formatTime(Math.round(seconds) * 1000);

const KINDS: Readonly<Record<AlbumKind, string>> = { album: 'Album', ep: 'EP', single: 'Single' };

export const kindLabel = (kind: AlbumKind) => t(KINDS[kind] ?? KINDS.album);

export const countSongs = (count: number) => tf(count === 1 ? '{0} Song' : '{0} Songs', count);

/**
 * A cover; without an address it shows colours that belong to the id, or to the title of what has no id yet. `above` lies
 * on the picture.
 */
export const uploadCover = (id: string, address?: string, above?: Markup | false): Markup =>
  html`<span class="cover upload-cover" style="--hue:${hueOf(id)}">${noteIcon}${
    webAddress(address) && html`<img src="${address}" alt="" loading="lazy" />`
  }${above}</span>`;
