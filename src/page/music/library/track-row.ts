/** What a row says of its track: title and artist, and in columns what is known of the file. */
import { splitArtistTitle } from '../../../shared/track-name';
import { tf, withDecimalMark } from '../../core/text';
import type { LibraryFileRecord } from '../../server/library-operations';
import { html, type Markup } from '../../ui/markup/markup';
import { formatDay, formatDurationLabel } from './track-facts';

export function trackText({ name }: LibraryFileRecord): Markup {
  const { artist, title } = splitArtistTitle(name);
  return html`<span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${artist}</span></span>`;
}

/** The first ones fold where the view is narrow. The day is the file's, and only in the way where a list goes by another one. */
export function trackColumns(file: LibraryFileRecord, hasDay = true): Markup {
  return html`${hasDay && html`<span class="time track-day">${formatDay(file)}</span>`}<span class="time track-size">${file.size_mb && tf('{0} MB', withDecimalMark(String(file.size_mb)))}</span><span class="time">${formatDurationLabel(file)}</span>`;
}
