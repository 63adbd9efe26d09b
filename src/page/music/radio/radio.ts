/** Internet radio and the community's stations, and what song a station plays. */
import { page, provide } from '../../core/page';
import { startAutoRadio } from './auto-radio';
import { startSongIdentification } from './identify-song';
import { startRadioPlayer } from './radio-player';
import { startRadioView } from './radio-view';

export function startRadio(): void {
  provide(page, { startAutoRadio });
  startRadioPlayer();
  startSongIdentification();
  startRadioView();
}
