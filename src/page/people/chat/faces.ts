/** How people look in the chat: their pictures, and what stands behind their names. */
import { html, type Markup } from '../../ui/markup/markup';
import { friendOf } from './chat-state';

interface Face {
  id: number;
  name: string;
  avatar: string | null;
}

/** With `bare`, the picture has neither a frame nor the dot that tells whether the person is there. */
export function faceOf({ id, name, avatar }: Face, size: number, bare = false): Markup {
  const friend = friendOf(id);
  const [online, frame] = friend && !bare ? [friend.online, friend.flair?.frame] : [null, null];
  return (
    window.KavoronAvatar?.(name, size, online, friend ? friend.avatar : avatar, frame) ??
    html`<span class="cover round chat-initial no-i18n" style="width:${size}px">${[...name.trim()][0]?.toUpperCase()}</span>`
  );
}

export const flairOf = (id: number, size: number, max: number): Markup | undefined =>
  window.KavoronBadges?.flair(friendOf(id)?.flair, size, { max });
