/** Asks for everything that the search shows; answers to an older text are dropped. */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { isStreamName } from '../../../shared/track-name';
import { API, state } from '../../core/page';
import { lacksRoute, type Reply, type ReplyRecord, requestQuietly, route } from '../../core/request';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { LibraryFileRecord } from '../../server/library-operations';
import { withList } from '../../server/replies';
import { infoForLink } from '../instant/pasted-links';
import { ensureLibraryMeta, takeLibraryCopy } from '../library/library-copy';
import { eachOnce, searchedText } from '../library/user-songs';
import { forgetRecent } from './recent-searches';
import {
  type ArtistHitRecord,
  forgetFound,
  forgetHits,
  found,
  isLink,
  isOutage,
  type Platform,
  type PlatformTrackRecord,
} from './search-state';

const PAUSE = 220;
const SHORTEST = 2;
const LIBRARY_HITS = 50;
const PLATFORM_HITS = 25;
/** A failure is no answer: as long as somebody waits for one, it is asked again after this time. */
const ASK_AGAIN = 5000;

let draw = () => {};
let pending: ReturnType<typeof setTimeout> | undefined;
const turn = createTurns();
/** The text that the user has stopped at: the server isn't asked for each letter. */
let settled = '';

/** Whether the text is one to search for, and no link. */
const isQuery = (text: string) => text.length >= SHORTEST && !isLink(text);

const whyNot = ({ error, httpStatus, unanswered }: ReplyRecord) =>
  error || t(httpStatus && !unanswered ? 'Serverfehler' : 'Server nicht erreichbar');

/** Whether something that shows is a failure. */
export const hasFailed = () =>
  [found.problem, found.plat.sc.err, found.plat.yt.err].some(Boolean) || found.link.info?.ok === false;

function forgetFailures(): void {
  for (const hits of Object.values(found.plat)) if (hits.err) assign(hits, { q: '', err: '' });
  if (found.link.info?.ok === false) found.link = { url: '', busy: false, info: null };
}

/** Takes the field's text on every change, or asks once more for the same. */
export function search(text: string): void {
  forgetFailures();
  found.q = text.trim();
  found.sel = -1;
  clearTimeout(pending);
  const isCurrent = turn();
  searchLibrary();
  found.loading = isQuery(found.q);
  if (found.loading) pending = setTimeout(() => settle(isCurrent), PAUSE);
  else forgetHits();
  draw();
}

function settle(isCurrent: () => boolean): void {
  settled = found.q;
  void runRemote(isCurrent);
  draw();
}

async function runRemote(isCurrent: () => boolean): Promise<void> {
  const { q } = found;
  let problem = '';
  async function hits<Fields>(request: Promise<Reply<Fields>>): Promise<Partial<Reply<Fields>>> {
    const reply = await request.catch(() => ({ ok: false }) as Reply<Fields>);
    // An older server looks for no artists.
    if (!reply.ok && !lacksRoute(reply)) problem = whyNot(reply);
    return reply.ok ? reply : {};
  }
  const [{ results = [] }, { albums = [] }, { artists = [] }] = await Promise.all([
    hits(API.discoverSearch(q)),
    hits(API.discoverAlbums(q)),
    hits(
      withList(
        requestQuietly<{ artists: ArtistHitRecord[] }>(route`/api/foryou/search_artists?q=${q}`),
        'artists',
        { name: 'string' },
      ),
    ),
  ]);
  if (!isCurrent()) return;
  assign(found, { tracks: results, albums, artists, loading: false, problem });
  draw();
  if (problem) pending = setTimeout(() => found.open && void runRemote(isCurrent), ASK_AGAIN);
}

/** Finds tracks in a list whose texts are made anew only for another one: with many thousand that takes a moment. */
function createFinder<List>(namesIn: (list: List) => readonly TrackName[]) {
  let made: { of: List; names: readonly TrackName[]; texts: readonly string[] } | undefined;
  return (list: List, words: readonly string[]): TrackName[] => {
    if (made?.of !== list) {
      const names = namesIn(list);
      made = { of: list, names, texts: names.map(searchedText) };
    }
    const { names, texts } = made;
    const hits: TrackName[] = [];
    for (const [index, name] of names.entries()) {
      if (hits.length === LIBRARY_HITS) break;
      if (words.every((word) => texts[index]?.includes(word))) hits.push(name);
    }
    return hits;
  };
}
/** The newest first; liked files are among the files. */
const findLikedStreams = createFinder((likes: readonly TrackName[]) =>
  likes.filter(isStreamName).toReversed(),
);
const findFiles = createFinder((files: readonly LibraryFileRecord[]) => files.map(({ name }) => name));
let libraryFetched = false;

function searchLibrary(): void {
  found.lib = [];
  if (!isQuery(found.q)) return;
  const words = found.q.toLowerCase().split(/\s+/);
  takeLibraryCopy();
  if (state.libraryRawFiles.length === 0 && !libraryFetched) {
    libraryFetched = true;
    void ensureLibraryMeta(true).then(() => {
      libraryFetched = state.libraryMetaLoaded;
      if (libraryFetched) searchLibrary();
      draw();
    });
  }
  const { favoritesCache: likes, libraryRawFiles: files } = state;
  const hits = [...findLikedStreams(likes, words), ...findFiles(files, words)];
  found.lib = [...eachOnce(hits).values()].slice(0, LIBRARY_HITS);
}

/** Searches the platform for the text, once the user has stopped at it. The former hits stay until there are new ones. */
export async function ensurePlat(platform: Platform): Promise<void> {
  const { q } = found;
  const hits = found.plat[platform];
  if (q !== settled || hits.q === q) return;
  assign(hits, { q, loading: true });
  const address = route`/api/search/platform?src=${platform}&n=${PLATFORM_HITS}&q=${q}`;
  const reply = await withList(requestQuietly<{ tracks: PlatformTrackRecord[] }>(address), 'tracks', {
    title: 'string',
    artist: 'string',
  });
  if (hits !== found.plat[platform] || hits.q !== q) return;
  assign(hits, { items: reply.tracks, loading: false, err: reply.ok ? '' : whyNot(reply) });
  if (found.q === q) draw();
  if (reply.ok) return;
  setTimeout(() => {
    if (hits !== found.plat[platform] || hits.q !== q) return;
    // Whoever draws these hits then asks for them.
    hits.q = '';
    draw();
  }, ASK_AGAIN);
}

/** Reads the link that stands in the field, once. */
export async function loadLink(): Promise<void> {
  const url = found.q;
  if (found.link.url === url && (found.link.busy || found.link.info)) return;
  found.link = { url, busy: true, info: null };
  await readLink(found.link);
}

async function readLink(link: typeof found.link): Promise<void> {
  const isShown = () => found.link === link && found.q === link.url;
  const info = await infoForLink(link.url);
  assign(link, { busy: false, info });
  if (!isShown()) return;
  draw();
  if (isOutage(info)) setTimeout(() => found.open && isShown() && void readLink(link), ASK_AGAIN);
}

/** `redraw` shows what was found since. */
export function startAsking(redraw: () => void): void {
  draw = redraw;
  onUserChange(() => {
    clearTimeout(pending);
    forgetFound();
    forgetRecent();
    libraryFetched = false;
    draw();
  });
}
