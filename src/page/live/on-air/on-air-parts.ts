/** What all of On Air shows alike: DJs' pictures, lengths, the names of songs, the accent colour and its icons. */
import type { TrackName } from '../../../shared/records';
import { html, icon, type Markup, webAddress } from '../../ui/markup/markup';
import { absoluteAddress } from './on-air-request';

export {
  arrowLeftIcon as backIcon,
  broadcastIcon as onAirIcon,
  cameraIcon,
  closeIcon,
  eyeIcon,
  fullscreenIcon,
  headphonesIcon as audioOnlyIcon,
  microphoneIcon,
  miniPlayerIcon as pictureInPictureIcon,
  monitorIcon as screenIcon,
  noteIcon as musicIcon,
  pauseIcon,
  playIcon,
  videoIcon,
  volumeIcon,
} from '../../ui/markup/icons';

export const pcSoundIcon = icon(
  '<rect x="3" y="4.5" width="18" height="12" rx="2.2"/><path d="M9 20h6M12 16.5V20M8 12.5v-2M12 13.2V7.8M16 12.5v-3.2"/>',
);
export const lineInIcon = icon(
  '<path d="M3 12h3l2-5 3.2 10L14 9l1.5 3H21"/><path d="m18.5 9.5 2.5 2.5-2.5 2.5"/>',
);
export const globeIcon = icon(
  '<circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c2.6 2.6 3.8 5.6 3.8 9s-1.2 6.4-3.8 9c-2.6-2.6-3.8-5.6-3.8-9S9.4 5.6 12 3z"/>',
);
export const shrinkIcon = icon('<path d="M13 4.5V11h6.5M13 11l7-7M11 19.5V13H4.5M11 13l-7 7"/>');
export const unlinkIcon = icon(
  '<path d="m13 6.4 1.1-1.2a4 4 0 0 1 5.7 5.7L17 13.7M11 17.6l-1.1 1.2a4 4 0 0 1-5.7-5.7L7 10.3M5 5l14 14"/>',
);
export const expandIcon = icon('<path d="M13.5 4H20v6.5M20 4l-7 7M10.5 20H4v-6.5M4 20l7-7"/>');

/** 1:15, and from an hour on 1:02:05. */
export function formatDuration(seconds: number | null | undefined): string {
  const whole = Math.max(0, Math.floor(seconds || 0));
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor((whole % 3600) / 60);
  const padded = (count: number) => String(count).padStart(2, '0');
  return hours ? `${hours}:${padded(minutes)}:${padded(whole % 60)}` : `${minutes}:${padded(whole % 60)}`;
}

const ENDING = /\.(?:ytstream~[\w-]*|mp3|m4a|flac|wav|ogg|opus|aac|webm|mp4|wma|aif|aiff|alac)$/i;
const VIDEO_ID = /\[[\w-]{11}\]$/;
const SEPARATOR = / [-–—] /;

/** Knows more endings and dashes than the page does elsewhere, since DJs play files of all kinds. */
export function splitSongName(name: TrackName | null | undefined): { artist: string; title: string } {
  const stripped = (name ?? '').replace(ENDING, '');
  const text = VIDEO_ID.test(stripped) ? stripped.replace(VIDEO_ID, '').trimEnd() : stripped;
  const separator = text.search(SEPARATOR);
  return separator > 0
    ? { artist: text.slice(0, separator).trim(), title: text.slice(separator + 3).trim() }
    : { artist: '', title: text };
}

/** "Artist – Title", or the title alone. */
export const songLine = ({ artist, title }: { artist?: string; title?: string }): string =>
  [artist, title].filter(Boolean).join(' – ');

const ACCENT_LASTS = 2000;
let accent = { color: '', readAt: Number.NEGATIVE_INFINITY };

/** The page's accent colour for pictures that are drawn many times a second. */
export function accentColor(): string {
  const now = performance.now();
  if (now - accent.readAt >= ACCENT_LASTS) {
    const color = getComputedStyle(document.documentElement).getPropertyValue('--cyan').trim();
    accent = { color: color || '#3ee0ff', readAt: now };
  }
  return accent.color;
}

/** Tells a slider's style up to where it is filled, as `--p`. One of the class `.range` fills itself. */
export function paintRange(slider: HTMLInputElement): void {
  const [min, max] = [Number(slider.min || 0), Number(slider.max || 100)];
  const share = max > min ? (slider.valueAsNumber - min) / (max - min) : 0;
  slider.style.setProperty('--p', `${(share * 100).toFixed(1)}%`);
}

interface Pictured {
  name?: string | null | undefined;
  avatar?: string | null | undefined;
}

const initialsOf = (name: string | null | undefined): string =>
  (name?.trim() || '?')
    .split(/\s+/)
    .map((word) => [...word][0] ?? '')
    .slice(0, 2)
    .join('')
    .toUpperCase();

/** Lies on what shows while there is no picture, or none that loads. */
export function pictureLayer(address: string | null | undefined): Markup | undefined {
  const picture = webAddress(absoluteAddress(address));
  return picture ? html`<img class="oa-art" src="${picture}" alt="" loading="lazy" />` : undefined;
}

/** Somebody's picture in a circle, or the initials. */
export const avatarMarkup = ({ name, avatar }: Pictured, className = ''): Markup =>
  html`<span class="cover round oa-avatar ${className} no-i18n" aria-hidden="true">${initialsOf(name)}${pictureLayer(avatar)}</span>`;
