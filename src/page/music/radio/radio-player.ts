/**
 * Plays live stations, the tracks of community stations and uploaded songs, and has the player's bars and buttons serve
 * them.
 */
import { assign } from '../../../shared/assign';
import { page, state } from '../../core/page';
import { t, tf } from '../../core/text';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { tellLongOutage, tellOutage } from '../../player/playback/recovery';
import {
  type PlaybackSource,
  type ServedSource,
  sourceEnded,
  startSource,
} from '../../player/playback/sources';
import { onPlayingChange, tellPlayingChange } from '../../player/playback/what-plays';
import type { StationRecord } from '../../server/radio-operations';
import { iconButton } from '../../ui/controls/icon-button';
import { closeIcon } from '../../ui/markup/icons';
import { webAddress } from '../../ui/markup/markup';
import { recordRecentRadio } from './heard-stations';
import { openSound, type StationSound } from './station-sound';

/** What sounds on the radio. */
export interface Programme {
  /** The station's or the track's. */
  name: string;
  /** What a live station plays, once the user has asked. */
  song?: string;
  address: string;
  cover: string;
  /** A live station has none: it doesn't end, and can't be sought or skipped. */
  track?: {
    /** Goes on by so many tracks. */
    skip(step: number): void;
    onEnd(): void;
    onLost(): void;
  };
}

type RadioSource = PlaybackSource & { served: ServedSource };

let playing: { programme: Programme; sound: StationSound; source: RadioSource } | undefined;

/** What plays or pauses. */
export const currentProgramme = () => playing?.programme;

/** A live station that plays or pauses. */
export const liveStation = () => (playing?.programme.track ? undefined : playing?.programme);

/** Whether the station plays, and doesn't pause. */
export const isSounding = () => playing?.sound.isOn() ?? false;

const pause = () => playing?.sound.pause();

/**
 * One source for all that is of a kind, since they share their element. Uploaded songs let more of the others go on. What
 * bars and buttons do comes with each programme, but that they are theirs is known before the first one starts.
 */
const SOURCES = {
  station: { kind: 'radio', end: close, pause, served: {} } as RadioSource,
  upload: { kind: 'upload', end: close, pause, served: {} } as RadioSource,
};

function close(): void {
  playing?.sound.close();
  playing = undefined;
}

function serve(programme: Programme, sound: StationSound, source: RadioSource): ServedSource {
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
    toggle: () => (sound.isOn() ? sound.pause() : resume(sound, source)),
    setVolume: (level) => sound.setVolume(level / 100),
    ...(track && {
      next: () => track.skip(1),
      prev: () => track.skip(-1),
      seek: (ms: number) => sound.seek(ms / 1000),
    }),
  };
}

function resume(sound: StationSound, source: RadioSource): void {
  startSource(source);
  sound.start();
}

/** Going on to the next track is no choice of the user's, who may have chosen something else that is still looked for. */
let goesOn = false;

function goOn(next: () => void): void {
  goesOn = true;
  next();
  goesOn = false;
}

export function play(programme: Programme, kind: keyof typeof SOURCES = 'station'): void {
  const { address, track } = programme;
  const source = SOURCES[kind];
  const former = playing?.programme;
  // It makes room first: what played until now may be silent before the station sounds.
  startSource(source);
  playing?.sound.close();
  const sound = openSound({
    address,
    isLive: !track,
    onBreak(trouble) {
      if (trouble === 'away') tellOutage();
      else page.showToast(tf('„{0}“ ist abgebrochen – es wird neu verbunden …', programme.name));
    },
    onLost(trouble) {
      if (trouble === 'away') tellLongOutage();
      else if (track) goOn(track.onLost);
      else
        page.showToast(
          tf('„{0}“ ist nicht zu erreichen – mit ▶ versuchst du es noch einmal', programme.name),
        );
    },
    onEnd: () => track && goOn(track.onEnd),
  });
  playing = { programme, sound, source };
  const served = serve(programme, sound, source);
  source.served = goesOn ? assign(source.served, served) : served;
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

export function stopRadioPlayer(): void {
  const source = playing?.source;
  if (!source) return;
  source.end();
  sourceEnded(source);
}

export function toggleRadioPlayPause(): void {
  playing?.source.served.toggle?.();
  tellPlayingChange();
}

export function playRadioStation({
  name,
  url,
  favicon,
}: Pick<StationRecord, 'name' | 'url' | 'favicon'>): void {
  // Anybody can enter stations into the directory.
  const address = webAddress(url);
  if (!address) {
    page.showToast(tf('„{0}“ hat keine gültige Adresse', name));
    return;
  }
  play({ name, address, cover: favicon });
  // A live station has no lyrics; those of the last song would stay.
  void page.loadLyricsForTrack(null);
  recordRecentRadio({ name, url, isCommunity: false, ownerId: null, artUrl: favicon || null });
}

export function startRadioPlayer(): void {
  const button = iconButton('dtbRadioStopBtn', t('Radio beenden'), closeIcon, stopRadioPlayer);
  button.hidden = true;
  addTopBarButton(button, { place: 6 });
  onPlayingChange(() => {
    button.hidden = !playing;
  });
}
