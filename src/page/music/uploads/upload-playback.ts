/** Plays uploaded songs on the radio's element, one after the other. */

import { page, state } from '../../core/page';
import { route } from '../../core/request';
import { tf } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import {
  currentProgramme,
  isSounding,
  type Programme,
  play,
  stopRadioPlayer,
  toggleRadioPlayPause,
} from '../radio/radio-player';
import { askUploads, songCover, songStream } from './upload-requests';

/** Seconds after which "previous" begins the song anew. */
const BEGINNING = 4;
/** So many songs in a row that can't be played say enough about the server. */
const MOST_BAD_SONGS = 3;

interface Playing {
  song: UploadRecord;
  programme: Programme;
  /** The list has come to its end, and its last song stays on the radio. */
  isOver: boolean;
}

let playing: Playing | undefined;
let badSongs = 0;

/** The uploaded song that plays or pauses; `onPlayingChange` tells when it is another one. */
export function playingUpload(): UploadRecord | undefined {
  const isOn = playing?.programme === currentProgramme() && (!playing?.isOver || isSounding());
  return isOn ? playing?.song : undefined;
}

export const isUploadSounding = ({ id }: Pick<UploadRecord, 'id'>) =>
  playingUpload()?.id === id && isSounding();

function start(list: readonly UploadRecord[], index: number): void {
  const song = list[index];
  if (!song) return;
  const name = [song.artist, song.title].filter(Boolean).join(' - ');
  const begun: Playing = {
    song,
    isOver: false,
    programme: {
      name,
      address: songStream(song),
      cover: songCover(song) ?? '',
      track: {
        skip(step) {
          badSongs = 0;
          const radio = state.radioAudioEl;
          if (step < 0 && radio && radio.currentTime > BEGINNING) radio.currentTime = 0;
          else start(list, index + step);
        },
        onEnd() {
          badSongs = 0;
          begun.isOver = index === list.length - 1;
          start(list, index + 1);
        },
        onLost() {
          page.showToast(tf('„{0}“ lässt sich nicht abspielen', name));
          badSongs++;
          if (badSongs < MOST_BAD_SONGS) start(list, index + 1);
        },
      },
    },
  };
  playing = begun;
  play(begun.programme, 'upload');
  void askUploads(route`/api/uploads/${song.id}/play`, { json: {} });
}

/** Plays a list from one of its songs on; the song that plays already pauses, or goes on. */
export function playUploads(list: readonly UploadRecord[], index: number): void {
  badSongs = 0;
  if (playingUpload() && playingUpload()?.id === list[index]?.id) toggleRadioPlayPause();
  else start(list, index);
}

/** Falls silent if this song plays, since it is deleted. */
export function stopUpload({ id }: Pick<UploadRecord, 'id'>): void {
  if (playingUpload()?.id === id) stopRadioPlayer();
}

/** Marks the song that plays among a region's cards and rows, which name theirs as `data-song`. */
export function markPlayingUploads(region: Element): void {
  const id = playingUpload()?.id;
  for (const item of region.querySelectorAll<HTMLElement>('[data-song]')) {
    const isPlaying = item.dataset['song'] === id;
    item.classList.toggle('playing', isPlaying);
    item.classList.toggle('paused', isPlaying && !isSounding());
  }
}
