/** What a press on a suggested song, album or artist does, in the feed and on an artist's page. */

import { page } from '../../core/page';
import { playList } from '../../player/queue/shuffle-and-repeat';
import { type Action, handleActions } from '../../ui/markup/actions';
import { openAlbumPanel } from '../albums/albums';
import { downloadSong } from '../home/download-song';
import { pressPreviewButton } from '../home/preview-buttons';
import { playUnlessCurrent } from '../home/shelves';
import { canStream } from '../instant/can-stream';
import { playSongs } from '../instant/instant-play';
import { stopPreview } from '../previews/previews';
import { type FeedItem, itemAt } from './feed-items';
import { openFeedMenu } from './feed-menu';
import { downloadQueryOf, entryOf, type FeedTrack } from './feed-records';

type TrackItem = Extract<FeedItem, { kind: 'track' }>;

/** Plays the whole list, from the song on. */
function play({ track, index, tracks }: TrackItem, element: Element): void {
  stopPreview(!canStream());
  if (canStream()) void playSongs(tracks.map(entryOf), index);
  else if (track.in_library) playOwn(track);
  else pressPreviewButton(element);
}

function playOwn({ library_name: name }: FeedTrack): void {
  if (name) void playList([name], 0);
}

/** Connects the items of all lists in a region, also of those that come later. */
export function handleFeedItems(region: HTMLElement): void {
  const onTrack =
    (act: (item: TrackItem, element: HTMLElement) => unknown): Action =>
    ({ element }) => {
      const item = itemAt(element);
      if (item?.kind === 'track') void act(item, element);
    };
  // The icon behind a picture would be drawn all the same.
  region.addEventListener(
    'load',
    ({ target }) => target instanceof HTMLImageElement && target.previousElementSibling?.remove(),
    true,
  );
  handleActions(region, {
    'fy-play': playUnlessCurrent(onTrack(play)),
    'fy-play-own': playUnlessCurrent(onTrack(({ track }) => playOwn(track))),
    'fy-download': onTrack(({ track }) => downloadSong(downloadQueryOf(track))),
    'fy-album'({ element }) {
      const item = itemAt(element);
      if (item?.kind === 'album') openAlbumPanel(item.album.id, item.album);
    },
    'fy-artist'({ element }) {
      const item = itemAt(element);
      if (item?.kind !== 'artist') return;
      const { name, id, picture } = item.artist;
      page.openArtistPage(name, id, picture);
    },
    'fy-menu'({ event, element }) {
      const item = itemAt(element);
      if (!item || !(event instanceof MouseEvent)) return;
      event.preventDefault();
      openFeedMenu(item, event.clientX, event.clientY);
    },
  });
}
