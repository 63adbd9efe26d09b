/** Has the server name the song that a station plays, or the one in a file with a bad name. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { API, page } from '../../core/page';
import type { Reply } from '../../core/request';
import { t, tf } from '../../core/text';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { onPlayingChange } from '../../player/playback/what-plays';
import { iconButton } from '../../ui/controls/icon-button';
import { searchIcon } from '../../ui/markup/icons';
import { renameTrackTo } from '../library/own-files';
import { liveStation, showSong } from './radio-player';

const NOT_RECOGNIZED = 'Song konnte nicht erkannt werden';

/** The recognised song as "artist - title", or the title alone; undefined when there is none, which the user hears. */
function songIn({ ok, error, artist, title }: Reply<{ artist: string; title: string }>): string | undefined {
  if (ok && title) return artist ? `${artist} - ${title}` : title;
  page.showToast(error ?? t(NOT_RECOGNIZED));
  return undefined;
}

async function identifyCurrentRadioSong(button: HTMLButtonElement): Promise<void> {
  const station = liveStation();
  if (!station) return;
  button.disabled = true;
  page.showToast(t('Erkenne Song...'));
  const reply = await API.radioIdentify({ stream_url: station.address });
  button.disabled = false;
  // By now another station may play.
  if (station !== liveStation()) return;
  const song = songIn(reply);
  if (song === undefined) return;
  showSong(song);
  void page.loadLyricsForTrack(song);
  page.showToast(tf('Erkannt: {0}', song));
}

export async function identifyLibrarySong(name: TrackName): Promise<void> {
  page.showToast(t('Erkenne Song...'));
  const song = songIn(await API.radioIdentify({ track_name: name }));
  if (song === undefined) return;
  if (song === stripExt(name)) page.showToast(tf('Erkannt: {0}', song));
  else if (await page.showConfirm(tf('Erkannt: "{0}". Titel in der Bibliothek so umbenennen?', song))) {
    await renameTrackTo(name, song);
  }
}

export function startSongIdentification(): void {
  const tip = t('Song erkennen (inoffiziell, kann jederzeit aufhören zu funktionieren)');
  const button = iconButton('dtbRadioIdentifyBtn', tip, searchIcon, () => identifyCurrentRadioSong(button));
  button.hidden = true;
  addTopBarButton(button, { place: 4 });
  onPlayingChange(() => {
    button.hidden = !liveStation();
  });
}
