/** How people look in the chat: their pictures, and what stands behind their names. */
import type { Markup } from '../../ui/markup/markup';
import { flairMarkup } from '../badges/badge-pictures';
import { friendWith } from '../friends-data/friends-data';
import { avatar as picture } from '../profiles/avatar';

interface Face {
  id: number;
  name: string;
  avatar: string | null;
}

/** With `bare`, the picture has neither a frame nor the dot that tells whether the person is there. */
export function faceOf({ id, name, avatar }: Face, size: number, bare = false): Markup {
  const friend = friendWith(id);
  const [online, frame] = friend && !bare ? [friend.online, friend.flair?.frame] : [null, null];
  return picture(name, size, online, friend ? friend.avatar : avatar, frame);
}

export const flairOf = (id: number, size: number, max: number): Markup =>
  flairMarkup(friendWith(id)?.flair, size, { max });
