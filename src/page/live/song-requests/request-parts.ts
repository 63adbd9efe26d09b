/** What the view of the song requests shows in several places. */
import { joinFacts, t, tf } from '../../core/text';
import { html, icon, type Markup } from '../../ui/markup/markup';
import type { SongRequest } from './request-records';

export const kickIcon = icon(
  '<rect x="3.5" y="3.5" width="17" height="17" rx="4"/><path d="M9 7.5v9M15.5 7.5 9 12l6.5 4.5"/>',
);
export const twitchIcon = icon(
  '<path d="M5 3.8h14.5v9.4l-4 4H12l-3 3v-3H5z"/><path d="M11 8.2v4M15 8.2v4"/>',
);

const platformIcon = (platform: SongRequest['platform']): Markup | false => {
  if (platform === 'test') return false;
  const [sign, name] = platform === 'kick' ? [kickIcon, 'Kick'] : [twitchIcon, 'Twitch'];
  return html`<span class="sm-platform" title="${name}">${sign}</span>`;
};

export const songTitle = ({ artist, title, query = '' }: SongRequest): string =>
  artist && title ? `${artist} – ${title}` : title || query;

export const paidPoints = ({ points }: SongRequest) => points && `🎁 ${points}`;

export function ageOf(created: number): string {
  const seconds = Date.now() / 1000 - created;
  if (seconds < 60) return t('gerade eben');
  return seconds < 3600
    ? tf('vor {0} Min.', Math.round(seconds / 60))
    : tf('vor {0} Std.', Math.round(seconds / 3600));
}

/** A line of what is known of a request, behind the sign of its platform. */
export const factLine = (platform: SongRequest['platform'], ...facts: Parameters<typeof joinFacts>) =>
  html`${platformIcon(platform)}${joinFacts(...facts)}`;
