/** What happens with a hit of the search: songs play at once, albums and artists open. */

import { page } from '../../core/page';
import { whenOffered } from '../../core/started';
import { tf } from '../../core/text';
import { playList } from '../../player/queue/shuffle-and-repeat';
import { byId } from '../../ui/markup/elements';
import { openAlbumPanel } from '../albums/albums';
import { canStream } from '../instant/can-stream';
import { listen, playSongs } from '../instant/instant-play';
import { playLink } from '../instant/pasted-links';
import { stopPreview } from '../previews/previews';
import { addRecent } from './recent-searches';
import { closeSearch } from './search-overlay';
import { found, isLink } from './search-state';

const remember = () => addRecent(found.q);

/** What plays now takes the place of the music that a preview paused. */
function leaveForMusic(): void {
  remember();
  stopPreview(false);
  closeSearch();
}

/** Plays what fits the text best, or what a link leads to; without instant play it is downloaded. */
async function playText(query: string, label = query): Promise<void> {
  if (!canStream()) return download(query, label);
  leaveForMusic();
  await (isLink(query) ? playLink(query) : listen('', query));
}

async function download(query: string, label: string): Promise<void> {
  remember();
  stopPreview();
  const field = byId('sidebarQuery', HTMLInputElement);
  field.value = query;
  await page.startDownload();
  // It empties the field when it has begun, and says itself what went wrong.
  if (!field.value) page.showToast(tf('Download gestartet: {0}', label));
}

/** Plays or downloads the one track hit. */
export async function playTrack(index: number, next = false): Promise<void> {
  const hit = found.tracks[index];
  if (!hit) return;
  const { artist, title, download_query } = hit;
  if (!canStream()) {
    const named = (separator: string) => [artist, title].filter(Boolean).join(separator);
    return playText(download_query || named(' - '), named(' – '));
  }
  leaveForMusic();
  await listen(artist, title, { next });
}

type LinkAction = 'lnkplay' | 'lnknext' | 'lnklike' | 'lnkimport';

async function linkAct(action: LinkAction): Promise<void> {
  const { q: link } = found;
  if (!link) return;
  if (action === 'lnkimport') {
    closeSearch();
    whenOffered('KavoronImport', (dialog) => dialog.open({ text: link }));
    return;
  }
  const like = action === 'lnklike';
  const { ok } = await playLink(link, { next: action === 'lnknext', like });
  if (ok && !like && found.q === link) closeSearch();
}

/** Plays a list of hits as streams, from one of them on. */
async function playHits(
  hits: typeof found.tracks | typeof found.plat.sc.items,
  index: number,
): Promise<void> {
  leaveForMusic();
  await playSongs(hits, index);
}

function openAlbum(index: number): void {
  const album = found.albums[index];
  if (!album) return;
  remember();
  closeSearch();
  openAlbumPanel(album.id, album);
}

function openArtist(index: number): void {
  const artist = found.artists[index];
  if (!artist) return;
  remember();
  closeSearch();
  page.openArtistPage(artist.name, artist.id, artist.picture);
}

async function playLibrary(index: number): Promise<void> {
  const hits = found.lib;
  if (hits[index] === undefined) return;
  leaveForMusic();
  await playList(hits, index);
}

const ACTIONS: Readonly<Record<string, (item: HTMLElement, index: number) => unknown>> = {
  track: (_, index) => (canStream() ? playHits(found.tracks, index) : playTrack(index)),
  lib: (_, index) => playLibrary(index),
  plat: (item, index) => playHits(found.plat[item.dataset['src'] === 'yt' ? 'yt' : 'sc'].items, index),
  album: (_, index) => openAlbum(index),
  artist: (_, index) => openArtist(index),
  dlquery: () => playText(found.q),
  lnkplay: () => linkAct('lnkplay'),
  lnknext: () => linkAct('lnknext'),
  lnklike: () => linkAct('lnklike'),
  lnkimport: () => linkAct('lnkimport'),
};

/** A click on an item, or Enter while it is chosen. */
export function activate(item: HTMLElement): void {
  const { kind, act, i } = item.dataset;
  void ACTIONS[kind ?? act ?? '']?.(item, Number(i));
}

/** Enter while nothing is chosen. */
export function activateText(): void {
  const { q, link } = found;
  if (!isLink(q)) {
    if (q) void playText(q);
  } else {
    const isPlaylist = link.url === q && link.info?.kind === 'playlist';
    void linkAct(isPlaylist ? 'lnkimport' : 'lnkplay');
  }
}
