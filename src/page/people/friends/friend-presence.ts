/** How people show among friends: their picture, and what they are doing. */
import { t, tf } from '../../core/text';
import type { FriendEntry, FriendRequestEntry } from '../../facades/people';
import { pauseIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { avatar as picture } from '../profiles/avatar';

/** `online` adds a dot, unless it is null; only then there is a frame too, since others are no friends yet. */
export const faceOf = (
  { name, avatar, flair }: Pick<FriendRequestEntry, 'name' | 'avatar' | 'flair'>,
  size: number,
  online: boolean | null = null,
): Markup => picture(name, size, online, avatar, online === null ? null : flair?.frame);

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/**
 * How long ago a time in Unix seconds was. As a friend's last visit it is a text of its own, since many languages need a
 * verb there.
 */
export function timeAgo(time: number | null | undefined, now = Date.now() / 1000, isVisit = false): string {
  if (!time) return t('offline');
  const ago = Math.max(0, now - time);
  if (ago < 1.5 * MINUTE) return t(isVisit ? 'zuletzt gerade eben' : 'gerade eben');
  if (ago < HOUR) return tf(isVisit ? 'zuletzt vor {0} Min.' : 'vor {0} Min.', Math.round(ago / MINUTE));
  if (ago < DAY) return tf(isVisit ? 'zuletzt vor {0} Std.' : 'vor {0} Std.', Math.round(ago / HOUR));
  return tf(isVisit ? 'zuletzt vor {0} T.' : 'vor {0} T.', Math.round(ago / DAY));
}

/** They stand still: in the sidebar something would move all day. */
const bars = html`<span class="bars still"><i></i><i></i><i></i></span>`;

/** What a friend is doing, in one line. */
export function friendSub(friend: FriendEntry): Markup {
  const { track, playing, online, devices, last_seen: seen } = friend;
  if (track) {
    return html`<span class="kf-hears">${playing ? bars : pauseIcon}<span class="cut no-i18n">${track}</span></span>`;
  }
  if (friend.private && playing) {
    return html`<span class="kf-hears">${bars}<span class="cut">${t('hört Musik · privat')}</span></span>`;
  }
  if (online) return html`${tf('Online · {0}', devices.length > 0 ? devices.map(t).join(', ') : 'App')}`;
  return html`${timeAgo(seen, undefined, true)}`;
}
