// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import './likes';
import { userSongs } from './user-songs';

it.each<[likes: TrackName[], files: TrackName[], songs: TrackName[]]>([
  [['A - Eins.ytstream~x', 'A - Zwei.ytstream~y'], [], ['A - Zwei.ytstream~y', 'A - Eins.ytstream~x']],
  [['A - Eins.mp3'], ['A - Zwei.mp3', 'A - Eins.mp3'], ['A - Eins.mp3', 'A - Zwei.mp3']],
  [['A - Eins.ytstream~x', 'a - eins.ytstream~'], ['A - Eins.mp3', 'A - Eins.ytstream~z'], ['A - Eins.mp3']],
])('makes one list of the likes %j and the files %j', (likes, files, songs) => {
  state.favoritesCache = likes;
  state.libraryRawFiles = files.map((name) => ({ name }));
  expect([...userSongs().values()]).toEqual(songs);
});
