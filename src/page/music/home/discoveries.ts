/** The shelves of songs that the server recommends; a press on one plays it at once. */

import { streamName } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { API, page, provide } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { RecommendedVideo } from '../../server/discovery-operations';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { downloadIcon, warningIcon } from '../../ui/markup/icons';
import { html, type Markup, setBackground } from '../../ui/markup/markup';
import { canStream } from '../instant/can-stream';
import { listen } from '../instant/instant-play';
import { VIDEO_ID } from '../instant/pasted-links';
import { stopPreview } from '../previews/previews';
import { cleanTitle } from './clean-title';
import { downloadSong } from './download-song';
import { addPreviewButtons, pressPreviewButton } from './preview-buttons';
import { tracksIn } from './shelf-lists';
import { hasTiles, playUnlessCurrent, showNote, showTiles, showWaiting, trackTile } from './shelves';

declare module '../../core/page' {
  interface PageOperations {
    loadHomeRecommendations(): Promise<void>;
    loadHomeMore(): Promise<void>;
    loadHomeNewReleases(): Promise<void>;
  }
}

type Shelf = 'homeRecommendations' | 'homeMore' | 'homeNewReleases';
/** What each shelf shows. */
const lists: Record<Shelf, readonly RecommendedVideo[]> = {
  homeRecommendations: [],
  homeMore: [],
  homeNewReleases: [],
};

function songOf({ title, url, artist }: RecommendedVideo) {
  return { ...cleanTitle(title ?? '', artist), vid: VIDEO_ID.exec(url)?.[1] ?? '' };
}

const downloadButton = (index: number) =>
  html`<button type="button" class="icon-btn hp-dl" tabindex="-1" data-click="download ${index}" title="${t('Herunterladen (offline)')}">${downloadIcon}</button>`;

function tile(video: RecommendedVideo, index: number): Markup {
  const { artist, title, vid } = songOf(video);
  return trackTile(streamName(artist, title, vid), index, {
    title: title || t('Titel'),
    line: artist || 'YouTube',
    tip: video.title,
    buttons: downloadButton(index),
  });
}

/** In place of a still that is missing, an icon of this width comes. */
const MISSING_WIDTH = 120;

/** Where a song has a video, its still is the cover; without one it keeps the cover that the server knows. */
async function showStill(place: HTMLElement, vid: string): Promise<void> {
  const still = new Image();
  still.src = `https://i.ytimg.com/vi/${vid}/mqdefault.jpg`;
  await still.decode().catch(() => {});
  if (still.naturalWidth > MISSING_WIDTH) setBackground(place, still.src);
}

const NO_VIDEO: RecommendedVideo = { title: '', url: '' };

function show(id: Shelf, videos: readonly RecommendedVideo[]): void {
  if (videos.length > 0) lists[id] = videos;
  showTiles(id, videos.map(tile));
  addPreviewButtons(byId(id), (index) => songOf(videos[index] ?? NO_VIDEO));
  for (const [index, place] of byId(id).querySelectorAll<HTMLElement>('.cover').entries()) {
    const { vid } = songOf(videos[index] ?? NO_VIDEO);
    if (vid) void showStill(place, vid);
  }
}

const turns = { homeRecommendations: createTurns(), homeMore: createTurns(), homeNewReleases: createTurns() };

/** The shelves that have been asked for since they were cleared. */
const asked = new Set<Shelf>();

/** What the shelf shows stays when no answer comes. */
async function load(id: Shelf, ask: () => ReturnType<typeof API.recommendations>): Promise<void> {
  if (!document.getElementById(id)) return;
  const isCurrent = turns[id]();
  // It holds its place while nobody knows yet whether it stays away.
  if (!asked.has(id)) showWaiting(id);
  asked.add(id);
  const videos = await tracksIn(ask());
  if (!isCurrent() || (!videos && hasTiles(id))) return;
  if (id !== 'homeRecommendations' || videos?.length) show(id, videos ?? []);
  else if (videos) {
    showNote(
      id,
      html`<p class="muted">${t('Hör ein paar Songs oder markiere sie mit ♥, dann gibt es hier Vorschläge.')}</p>`,
    );
  } else showFailure();
}

/** Says that nobody recommends anything right now, and offers to ask again. */
export function showFailure(): void {
  showNote(
    'homeRecommendations',
    html`${warningIcon}<p class="muted">${t('Empfehlungen konnten nicht geladen werden.')}</p>
      <button type="button" class="btn secondary small" data-click="retry">${t('Nochmal versuchen')}</button>`,
  );
}

/** Clears these shelves, since what they show is another's task or another user's. */
export function clearDiscoveries(): void {
  asked.clear();
  for (const id of Object.keys(lists) as Shelf[]) {
    turns[id]();
    lists[id] = [];
    showTiles(id, []);
  }
}

provide(page, {
  loadHomeRecommendations: () => load('homeRecommendations', API.recommendations),
  loadHomeMore: () => load('homeMore', API.recommendations),
  loadHomeNewReleases: () => load('homeNewReleases', API.newReleases),
});

function play(video: RecommendedVideo | undefined): void {
  if (!video) return;
  haptic();
  const { artist, title, vid } = songOf(video);
  stopPreview(false);
  void listen(artist, title, { vid });
}

async function download(video: RecommendedVideo | undefined, button: HTMLElement): Promise<void> {
  if (!video) return;
  const { artist, title } = songOf(video);
  const label = [artist, title].filter(Boolean).join(' – ');
  button.toggleAttribute('disabled', true);
  await downloadSong(video.url || label, label);
  button.toggleAttribute('disabled', false);
}

export function startDiscoveries(): void {
  for (const id of Object.keys(lists) as Shelf[]) {
    handleActions(byId(id), {
      play: playUnlessCurrent(({ element, index }) => {
        if (canStream()) play(lists[id][index]);
        else pressPreviewButton(element);
      }),
      download: ({ element, index }) => void download(lists[id][index], element),
    });
  }
  onUserChange(clearDiscoveries);
  window.KavoronHomePreview = {
    cleanTitle,
    decorate(id, videos) {
      if (Object.hasOwn(lists, id) && Array.isArray(videos)) show(id as Shelf, videos);
    },
  };
}
