/** The shelves of songs that the server recommends; a press on one plays it at once. */

import { streamName } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { RecommendedVideo } from '../../server/discovery';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { warningIcon } from '../../ui/markup/icons';
import { html, type Markup, setBackground } from '../../ui/markup/markup';
import { VIDEO_ID } from '../instant/pasted-links';
import { tracksIn } from './shelf-lists';
import { hasTiles, showNote, showTiles, trackTile } from './shelves';

declare module '../../core/page' {
  interface PageState {
    lastHomeRecommendations: readonly RecommendedVideo[];
    lastHomeMore: readonly RecommendedVideo[];
    lastHomeNewReleases: readonly RecommendedVideo[];
  }
  interface PageOperations {
    loadHomeRecommendations(): Promise<void>;
    loadHomeMore(): Promise<void>;
    loadHomeNewReleases(): Promise<void>;
  }
}
provide(state, { lastHomeRecommendations: [], lastHomeMore: [], lastHomeNewReleases: [] });

/** Each shelf's list in `state`. */
const LISTS = {
  homeRecommendations: 'lastHomeRecommendations',
  homeMore: 'lastHomeMore',
  homeNewReleases: 'lastHomeNewReleases',
} as const;
type Shelf = keyof typeof LISTS;

/** Most videos are called "Artist - Title". */
function songOf({ title, url, artist = '' }: RecommendedVideo) {
  const [first = '', ...rest] = (title ?? '').split(' - ');
  const vid = VIDEO_ID.exec(url)?.[1] ?? '';
  return rest.length > 0 ? { artist: first, title: rest.join(' - '), vid } : { artist, title: first, vid };
}

function tile(video: RecommendedVideo, index: number): Markup {
  const { artist, title, vid } = songOf(video);
  return trackTile(
    streamName(artist, title, vid),
    index,
    title || t('Titel'),
    artist || t('Antippen zum Abspielen'),
  );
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

function show(id: Shelf, videos: readonly RecommendedVideo[]): void {
  if (videos.length > 0) state[LISTS[id]] = videos;
  showTiles(id, videos.map(tile));
  for (const [index, place] of byId(id).querySelectorAll<HTMLElement>('.cover').entries()) {
    const { vid } = songOf(videos[index] ?? { title: '', url: '' });
    if (vid) void showStill(place, vid);
  }
}

const turns = { homeRecommendations: createTurns(), homeMore: createTurns(), homeNewReleases: createTurns() };

/** What the shelf shows stays when no answer comes. */
async function load(id: Shelf, ask: () => ReturnType<typeof API.recommendations>): Promise<void> {
  if (!document.getElementById(id)) return;
  const isCurrent = turns[id]();
  const videos = await tracksIn(ask());
  if (!isCurrent() || (!videos && hasTiles(id))) return;
  if (id !== 'homeRecommendations' || videos?.length) show(id, videos ?? []);
  else if (videos) {
    showNote(
      id,
      html`<p class="muted">${t('Hör ein paar Songs oder markiere sie mit ♥, dann gibt es hier Vorschläge.')}</p>`,
    );
  } else {
    showNote(
      id,
      html`${warningIcon}<p class="muted">${t('Empfehlungen konnten nicht geladen werden.')}</p>
        <button type="button" class="btn secondary small" data-click="retry">${t('Nochmal versuchen')}</button>`,
    );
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
  void window.KavoronSofort?.listen(artist, title, { vid });
}

export function startDiscoveries(): void {
  for (const id of Object.keys(LISTS) as Shelf[]) {
    handleActions(byId(id), { play: ({ index }) => play(state[LISTS[id]][index]) });
    onUserChange(() => {
      state[LISTS[id]] = [];
      showTiles(id, []);
    });
  }
}
