/** What the search shows below its tabs: the hits of the chosen tab, a pasted link, or the last searches. */

import { t, tf } from '../../core/text';
import { waitingNote, waitingRows } from '../../ui/lists/waiting';
import { clockIcon, searchIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import type { Block, Part } from './calm-drawing';
import {
  albumCard,
  artistCard,
  libraryRow,
  linkBox,
  platformRow,
  queryRow,
  topArtistCard,
  topTrackCard,
  trackRow,
} from './hits';
import { recentSearches } from './recent-searches';
import { ensurePlat, loadLink } from './search-requests';
import { found, isLink, type Platform, type PlatformTrackRecord, type Tab } from './search-state';

type Look = 'rows' | 'cards';

/** Each hit's markup is made once, for every letter draws all of them again. */
function remembered<Hit extends object>(markupOf: (hit: Hit) => Markup): (hits: readonly Hit[]) => Markup[] {
  const known = new WeakMap<Hit, Markup>();
  return (hits) =>
    hits.map((hit) => {
      const markup = known.get(hit) ?? markupOf(hit);
      known.set(hit, markup);
      return markup;
    });
}
const trackRows = remembered(trackRow);
const artistCards = remembered(artistCard);
const albumCards = remembered(albumCard);
const platformRows = {
  sc: remembered((hit: PlatformTrackRecord) => platformRow('sc', hit)),
  yt: remembered((hit: PlatformTrackRecord) => platformRow('yt', hit)),
};

const list = (blocks: readonly Markup[], look: Look, first = 0, title = 'Suche'): Part => ({
  name: 'hits',
  label: t(title),
  className: `ks-${look}`,
  blocks,
  first,
});

const waitingHits = (count: number) => html`<div>${waitingRows('', count)}</div>`;

const heading = (title: string, more?: Markup | false) =>
  html`<div class="ks-head"><h3>${t(title)}</h3>${more}</div>`;

interface Section {
  tab: Tab;
  title: string;
  hits: readonly Markup[];
  look?: Look;
  first?: number;
  most: number;
}

/** The first hits of a kind, with the way to all of them; nothing when there are none. */
function section({ tab, title, hits, look = 'rows', first = 0, most }: Section): Part[] {
  if (hits.length <= first) return [];
  const more = html`<button type="button" class="btn small quiet push" tabindex="-1" data-click="tab ${tab}">${t('Alle anzeigen')}</button>`;
  const shown = list(hits.slice(first, first + most), look, first, title);
  return [{ name: tab, blocks: [heading(title, hits.length > first + most && more), shown] }];
}

/** The first artist, when that is whom the text means. */
function topArtist() {
  const [first] = found.artists;
  const isMeant = first?.exact || first?.name.toLowerCase().startsWith(found.q.toLowerCase());
  return isMeant ? first : undefined;
}

function topHit(): Part[] {
  const [artist, track] = [topArtist(), found.tracks[0]];
  const card = artist ? topArtistCard(artist) : track && topTrackCard(track);
  if (!card) return [];
  const top: Part = { name: 'top', blocks: [heading('Top-Treffer'), list([card], 'rows', 0, 'Top-Treffer')] };
  const first = artist ? 0 : 1;
  const tracks = section({ tab: 'tracks', title: 'Titel', hits: trackRows(found.tracks), first, most: 4 });
  return [{ name: 'best', className: 'ks-best', blocks: [top, ...tracks] }];
}

const artists = () => artistCards(found.artists);
const albums = () => albumCards(found.albums);
const library = () => found.lib.map(libraryRow);

function everything(): Part[] {
  void ensurePlat('sc');
  const first = topArtist() ? 1 : 0;
  return [
    ...topHit(),
    ...section({ tab: 'artists', title: 'Interpreten', hits: artists(), look: 'cards', first, most: 6 }),
    ...section({ tab: 'lib', title: 'In deiner Bibliothek', hits: library(), most: 4 }),
    ...section({ tab: 'albums', title: 'Alben', hits: albums(), look: 'cards', most: 6 }),
    ...section({ tab: 'sc', title: 'Auf SoundCloud', hits: platformRows.sc(found.plat.sc.items), most: 4 }),
  ];
}

const all = (hits: readonly Markup[], look: Look = 'rows') => (hits.length > 0 ? [list(hits, look)] : []);

const note = (text: string, hint?: string) =>
  html`<div class="empty">${searchIcon}<p>${text}</p>${hint && html`<p class="hint">${hint}</p>`}</div>`;

function onPlatform(name: Platform, title: string): Block[] {
  void ensurePlat(name);
  const { q, items, loading, err } = found.plat[name];
  if (err) return [waitingNote(err)];
  if (loading || (found.loading && q !== found.q)) return [waitingHits(3)];
  return items.length > 0 ? all(platformRows[name](items)) : [note(tf('Keine Treffer auf {0}', title))];
}

const CONTENT: Record<Tab, () => Block[]> = {
  all: everything,
  tracks: () => all(trackRows(found.tracks)),
  artists: () => all(artists(), 'cards'),
  albums: () => all(albums(), 'cards'),
  sc: () => onPlatform('sc', 'SoundCloud'),
  yt: () => onPlatform('yt', 'YouTube'),
  lib: () => all(library()),
};

function hits(): Block[] {
  const { q, tab, tracks, loading, problem } = found;
  const content = CONTENT[tab]();
  const lacksTracks = tracks.length === 0 && tab !== 'lib' && tab !== 'sc' && tab !== 'yt';
  // In the place of the tracks, so that what is there already stays where it is when they come.
  if (loading && lacksTracks) content.unshift(waitingHits(5));
  if (!loading && lacksTracks && problem) content.push(waitingNote(problem));
  else if (!loading && content.length === 0) content.push(note(tf('Keine Treffer für „{0}“', q)));
  return [...content, { name: 'query', className: 'ks-last', label: t('Suche'), blocks: [queryRow(q)] }];
}

function lastSearches(): Markup {
  const recent = recentSearches();
  if (recent.length === 0) {
    return note(
      t('Suche nach Songs, Künstlern oder Alben – oder füge einen Link ein.'),
      t('Auch ein Screenshot mit Songtiteln lässt sich einfügen.'),
    );
  }
  return html`<div class="ks-recent">${heading('Zuletzt gesucht')}
    <div class="line wrap">${recent.map(
      (text, index) =>
        html`<button type="button" class="chip no-i18n" tabindex="-1" data-click="recent ${index}">${clockIcon}${text}</button>`,
    )}<button type="button" class="chip ks-forget" tabindex="-1" data-click="forget">${t('Verlauf löschen')}</button></div></div>`;
}

function blocks(): Block[] {
  if (!found.q) return [lastSearches()];
  if (!isLink(found.q)) return hits();
  void loadLink();
  return [linkBox(found.link)];
}

export const results = (): Part => ({ name: 'results', blocks: blocks() });
