/** A row's two lines of text: the title, and below it artist, length and size as far as they are known. */
import { splitArtistTitle } from '../../../shared/track-name';
import { joinFacts } from '../../core/text';
import type { LibraryFileRecord } from '../../server/library-files';
import { html, type Markup } from '../../ui/markup/markup';
import { formatDurationLabel } from './track-facts';

export function trackText(file: LibraryFileRecord): Markup {
  const { artist, title } = splitArtistTitle(file.name);
  const facts = joinFacts(artist, formatDurationLabel(file), file.size_mb && `${file.size_mb} MB`);
  return html`<span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${facts}</span></span>`;
}
