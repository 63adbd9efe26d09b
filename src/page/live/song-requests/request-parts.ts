/** What the view of the song requests shows in several places. */
import { joinFacts, t, tf } from '../../core/text';
import { html, icon, type Markup } from '../../ui/markup/markup';
import type { SongRequest } from './request-records';

export const streamingIcon = icon(
  '<path d="M20.5 11.4c0 4.1-3.8 7.4-8.5 7.4-1 0-2-.15-2.9-.43L4.5 20l1.3-3.5C4.4 15.2 3.5 13.4 3.5 11.4 3.5 7.3 7.3 4 12 4s8.5 3.3 8.5 7.4z"/><path d="M11 14V8.4l3.6-.8v4.9"/><circle cx="9.7" cy="14" r="1.3"/><circle cx="13.3" cy="12.5" r="1.3"/>',
);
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
