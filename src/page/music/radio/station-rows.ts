/** What the lists of stations have in common: their rows, and what stands in place of an empty one. */
import { joinFacts } from '../../core/text';
import type { StationRecord } from '../../server/radio-operations';
import { radioIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { picture } from '../search/hits';
import { isSounding, liveStation } from './radio-player';

export const nothing = (text: string, icon = radioIcon) =>
  html`<div class="empty">${icon}<p>${text}</p></div>`;

interface Row {
  cover: Markup;
  title: string;
  line: string;
  isPlaying: boolean;
  /** At the row's end. */
  button: Markup;
}

/** A press on it calls the list's action "play" with its index. */
export const row = (index: number, { cover, title, line, isPlaying, button }: Row) =>
  html`<div class="row ${isPlaying && 'playing'}" tabindex="-1" data-click="play ${index}">
    <span class="cover">${cover}${isPlaying && html`<span class="bars ${!isSounding() && 'paused'}"><i></i><i></i><i></i><i></i></span>`}</span>
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${line}</span></span>${button}
  </div>`;

export const stationRow = (index: number, station: StationRecord, button: Markup) =>
  row(index, {
    cover: picture(station.favicon, radioIcon),
    title: station.name,
    line: joinFacts(station.country, station.tags?.replace(/,(?=\S)/g, ', ')),
    isPlaying: liveStation()?.address === station.url,
    button,
  });
