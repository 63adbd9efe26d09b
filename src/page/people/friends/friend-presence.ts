/** How people show among friends: their picture, and what they are doing. */
import { t, tf } from '../../core/text';
import type { Flair, FriendEntry, FriendRequestEntry } from '../../facades/people';
import { pauseIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';

/** `online` adds a dot, unless it is null; only then there is a frame too, since others are no friends yet. */
export function faceOf(
  { name, avatar, flair }: Pick<FriendRequestEntry, 'name' | 'avatar' | 'flair'>,
  size: number,
  online: boolean | null = null,
): Markup {
  const frame = online === null ? null : flair?.frame;
  const face = window.KavoronAvatar?.(name, size, online, avatar, frame);
  if (face) return face;
  const [initial = '?'] = name.trim();
  return html`<span class="cover round kf-initial" style="width:${size}px">${initial.toUpperCase()}${online !== null && html`<i class="dot ${online && 'on'}"></i>`}</span>`;
}

export const flairOf = (flair: Flair | null | undefined, size: number, options?: object) =>
  window.KavoronBadges?.flair(flair, size, options);

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/** How long ago a time in Unix seconds was. */
export function timeAgo(time: number | null | undefined, now = Date.now() / 1000): string {
  if (!time) return t('offline');
  const ago = Math.max(0, now - time);
  if (ago < 1.5 * MINUTE) return t('gerade eben');
  if (ago < HOUR) return tf('vor {0} Min.', Math.round(ago / MINUTE));
  if (ago < DAY) return tf('vor {0} Std.', Math.round(ago / HOUR));
  return tf('vor {0} T.', Math.round(ago / DAY));
}

/** They stand still: in the sidebar something would move all day. */
const bars = html`<span class="kf-bars"><i></i><i></i><i></i></span>`;

/** What a friend is doing, in one line. */
export function friendSub(friend: FriendEntry): Markup {
  const { track, playing, online, devices, last_seen: seen } = friend;
  if (track) {
    return html`<span class="kf-hears">${playing ? bars : pauseIcon}<span class="cut no-i18n">${track}</span></span>`;
  }
  if (friend.private && playing) {
    return html`<span class="kf-hears">${bars}<span class="cut">${t('hört Musik · privat')}</span></span>`;
  }
  if (online) return html`${tf('Online · {0}', devices.length > 0 ? devices.join(', ') : 'App')}`;
  return html`${seen ? tf('zuletzt {0}', timeAgo(seen)) : t('offline')}`;
}
