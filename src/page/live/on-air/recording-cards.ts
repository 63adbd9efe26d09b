/** How recordings stand in grids and lists. */
import { grouped, joinFacts, pageLanguage, t, tf } from '../../core/text';
import { linkIcon, pinIcon, trashIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { avatarMarkup, eyeIcon, formatDuration, pictureLayer, playIcon } from './on-air-parts';

export interface RecordingTrack {
  /** Seconds from the recording's start. */
  t: number;
  title: string;
  artist?: string;
}

/** What a recording must have in a list. */
export const RECORDING = { id: 'number', title: 'string', started: 'number' } as const;

export interface RecordingEntry {
  id: number;
  title: string;
  dj?: { id: number; name: string; avatar?: string | null };
  /** Unix seconds. */
  started: number;
  /** Seconds. */
  duration: number;
  views?: number;
  /** Paths on the server; the stream and the songs come only with a single recording. */
  thumb?: string;
  hls?: string;
  tracks?: RecordingTrack[];
  /** Whether there is a public link; the link itself comes only with a single recording. */
  shared?: boolean;
  share_url?: string;
  mine?: boolean;
  /** The DJ keeps it for good; otherwise it goes at `expires`, in Unix seconds. */
  keep?: boolean;
  expires?: number;
}

/** 5. Jan. 2027 */
export const formatDate = (unixSeconds: number): string =>
  new Date(unixSeconds * 1000).toLocaleDateString(pageLanguage(), {
    day: 'numeric',
    month: 'short',
    year: 'numeric',
  });

const DAY = 86_400_000;

/** Whole days until the recording goes. */
const daysLeft = (expires: number): number => Math.max(0, Math.ceil((expires * 1000 - Date.now()) / DAY));

const picture = ({ thumb, duration }: RecordingEntry, above?: Markup) =>
  html`<span class="cover oa-picture">${pictureLayer(thumb)}${above}<span class="oa-length">${formatDuration(duration)}</span></span>`;

/** The action "recording" opens it. */
export function recordingCard(recording: RecordingEntry, withDj: boolean): Markup {
  const { id, title, dj, started, views = 0 } = recording;
  const above = html`<span class="oa-viewers">${eyeIcon}${grouped(views)}</span><span class="play-btn">${playIcon}</span>`;
  return html`<button type="button" class="tile oa-card" data-click="recording ${id}">
    ${picture(recording, above)}
    <span class="line">${withDj && dj && avatarMarkup(dj)}<span class="row-text no-i18n">
      <span class="row-title">${title}</span>
      <span class="row-sub">${joinFacts(withDj && dj?.name, formatDate(started))}</span>
    </span></span>
  </button>`;
}

/** What only the owner is told: how long it stays, and whether others have the link. */
function ownFacts({ keep, expires, shared }: RecordingEntry): (string | false | undefined)[] {
  const stays = keep ? `📌 ${t('dauerhaft')}` : expires && tf('noch {0} Tage', daysLeft(expires));
  return [stays || false, shared && `🔗 ${t('geteilt')}`];
}

function ownActions({ id, shared, keep }: RecordingEntry): Markup {
  const action = (name: string, tip: string, icon: Markup, on = false) =>
    html`<button type="button" class="icon-btn small ${on && 'on'}" data-click="${name} ${id}" title="${t(tip)}">${icon}</button>`;
  return html`<span class="line">
    ${action('vshare', shared ? 'Link kopieren' : 'Öffentlichen Link erstellen', linkIcon)}
    ${action('vkeep', keep ? 'Nicht mehr dauerhaft behalten' : 'Dauerhaft behalten', pinIcon, keep)}
    ${action('vdel', 'Löschen', trashIcon)}
  </span>`;
}

/** As above; a row of one's own also has the actions "vshare", "vkeep" and "vdel". */
export function recordingRow(recording: RecordingEntry, isOwn = false): Markup {
  const { id, title, started, views = 0 } = recording;
  const facts = [formatDate(started), tf('{0} Aufrufe', views), ...(isOwn ? ownFacts(recording) : [])];
  return html`<div class="line oa-recording">
    <button type="button" class="row" data-click="recording ${id}">
      ${picture(recording)}
      <span class="row-text"><span class="row-title no-i18n">${title}</span><span class="row-sub">${joinFacts(...facts)}</span></span>
    </button>
    ${isOwn && ownActions(recording)}
  </div>`;
}
