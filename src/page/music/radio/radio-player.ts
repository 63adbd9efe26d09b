/** Plays live stations and the tracks of community stations, and has the player's bars and buttons serve them. */
import { page, provide, state } from '../../core/page';
import { t, tf } from '../../core/text';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import {
  type PlaybackSource,
  type ServedSource,
  sourceEnded,
  startSource,
} from '../../player/playback/sources';
import { onPlayingChange, tellPlayingChange } from '../../player/playback/what-plays';
import { iconButton } from '../../ui/controls/icon-button';
import { closeIcon } from '../../ui/markup/icons';
import { webAddress } from '../../ui/markup/markup';
import { recordRecentRadio } from '../home/recent-stations';
import { openSound, type StationSound } from './station-sound';

/** What sounds on the radio. */
export interface Programme {
  /** The station's or the track's. */
  name: string;
  /** What a live station plays, once the user has asked. */
  song?: string;
  address: string;
  cover: string;
  /** Only a community station's tracks end, and can be sought and skipped. */
  track?: {
    /** Goes on by so many tracks. */
    skip(step: number): void;
    onEnd(): void;
    onLost(): void;
  };
}

let playing: { programme: Programme; sound: StationSound } | undefined;

/** A live station that plays or pauses. */
export const liveStation = () => (playing?.programme.track ? undefined : playing?.programme);

/** Whether the station plays, and doesn't pause. */
export const isSounding = () => playing?.sound.isOn() ?? false;

/** One source for all stations, since they share their element. */
const source: PlaybackSource & { served?: ServedSource } = {
  kind: 'radio',
  end: close,
  pause: () => playing?.sound.pause(),
};

function close(): void {
  playing?.sound.close();
  playing = undefined;
  state.communityQueue = [];
}

function serve(programme: Programme, sound: StationSound): ServedSource {
  const { track } = programme;
  return {
    now: () => ({
      current: programme.song ?? programme.name,
      art: programme.cover,
      playing: sound.isOn(),
      loading: sound.isLoading(),
      live: !track,
      position_ms: track ? sound.position() * 1000 : 0,
      duration_ms: track ? sound.duration() * 1000 : 0,
    }),
    toggle: () => (sound.isOn() ? sound.pause() : resume(sound)),
    setVolume: (level) => sound.setVolume(level / 100),
    ...(track && {
      next: () => track.skip(1),
      prev: () => track.skip(-1),
      seek: (ms: number) => sound.seek(ms / 1000),
    }),
  };
}

function resume(sound: StationSound): void {
  startSource(source);
  sound.start();
}

export function play(programme: Programme): void {
  const { address, track } = programme;
  // It makes room first: what played until now may be silent before the station sounds.
  startSource(source);
  const former = playing?.programme;
  playing?.sound.close();
  const sound = openSound({
    address,
    isLive: !track,
    onBreak: () => page.showToast(tf('„{0}“ ist abgebrochen – es wird neu verbunden …', programme.name)),
    onLost() {
      if (track) track.onLost();
      else
        page.showToast(
          tf('„{0}“ ist nicht zu erreichen – mit ▶ versuchst du es noch einmal', programme.name),
        );
    },
    onEnd: () => track?.onEnd(),
  });
  playing = { programme, sound };
  source.served = serve(programme, sound);
  sound.setVolume(state.currentVolumeLevel / 100);
  sound.start();
  // The player's bars know covers by names, which stations may share.
  if (former?.name === programme.name && former.cover !== programme.cover) {
    state.npArtTrack = state.fsArtTrack = null;
  }
  tellPlayingChange();
}

/** Shows the song that a live station plays in place of the station's name. */
export function showSong(song: string): void {
  if (!playing) return;
  playing.programme.song = song;
  tellPlayingChange();
}

function stopRadioPlayer(): void {
  close();
  sourceEnded(source);
}

provide(page, {
  stopRadioPlayer,

  toggleRadioPlayPause() {
    if (playing) source.served?.toggle?.();
    tellPlayingChange();
  },

  playRadioStation({ name, url, favicon }) {
    // Anybody can enter stations into the directory.
    const address = webAddress(url);
    if (!address) {
      page.showToast(tf('„{0}“ hat keine gültige Adresse', name));
      return;
    }
    play({ name, address, cover: favicon });
    state.communityQueue = [];
    // A live station has no lyrics; those of the last song would stay.
    void page.loadLyricsForTrack(null);
    recordRecentRadio({ name, url, isCommunity: false, ownerId: null, artUrl: favicon || null });
  },
});

export function startRadioPlayer(): void {
  const button = iconButton('dtbRadioStopBtn', t('Radio beenden'), closeIcon, stopRadioPlayer);
  button.hidden = true;
  addTopBarButton(button, { place: 6 });
  onPlayingChange(() => {
    button.hidden = !playing;
  });
}
