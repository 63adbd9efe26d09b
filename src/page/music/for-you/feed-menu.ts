/** The menu of a suggested song or artist. */

import { page } from '../../core/page';
import { t, tf } from '../../core/text';
import { handleActions } from '../../ui/markup/actions';
import {
  artistIcon,
  broadcastIcon,
  downloadIcon,
  eyeOffIcon,
  heartFilledIcon,
  heartIcon,
  playIcon,
  playlistIcon,
  queueIcon,
} from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { openMenu } from '../../ui/overlays/menu';
import { downloadSong } from '../home/download-song';
import { isLiked, like } from '../instant/instant-likes';
import { listen, playSongs } from '../instant/instant-play';
import { addToPlaylistPrompt } from '../playlists/add-to-playlist';
import { hide } from './feed';
import type { FeedItem } from './feed-items';
import {
  downloadQueryOf,
  entryOf,
  type FeedArtist,
  type FeedTrack,
  nameOfTrack,
  textOfTrack,
} from './feed-records';
import { firstArtist } from './feed-texts';

interface Entry {
  icon: Markup;
  text: string;
  run(): unknown;
  isDangerous?: boolean;
}

const RADIO_LENGTH = 15;

function playEntries(track: FeedTrack): Entry[] {
  const name = nameOfTrack(track);
  const liked = isLiked(name);
  return [
    { icon: playIcon, text: t('Abspielen'), run: () => playSongs([entryOf(track)]) },
    {
      icon: queueIcon,
      text: t('Als Nächstes'),
      run: () => listen(track.artist, track.title, { next: true }),
    },
    {
      icon: broadcastIcon,
      text: t('Radio zu diesem Song'),
      run: () => playSongs([entryOf(track)], 0, { radioN: RADIO_LENGTH }),
    },
    {
      icon: liked ? heartFilledIcon : heartIcon,
      text: t(liked ? 'Aus Lieblingssongs entfernen' : 'Zu Lieblingssongs'),
      run: () => like(name),
    },
    { icon: playlistIcon, text: t('Zu Playlist hinzufügen'), run: () => addToPlaylistPrompt(name) },
  ];
}

function trackEntries(track: FeedTrack): Entry[][] {
  const artist = firstArtist(track.artist);
  const canDownload = window.KavoronSofort?.canDownload() ?? true;
  const download = {
    icon: downloadIcon,
    text: t('Herunterladen (offline)'),
    run: () => downloadSong(downloadQueryOf(track)),
  };
  const toArtist = {
    icon: artistIcon,
    text: tf('Zu {0}', artist),
    run: () => page.openArtistPage(artist),
  };
  const hideArtist = {
    icon: eyeOffIcon,
    text: tf('{0} nicht mehr vorschlagen', artist),
    run: () => hide({ artist }),
    isDangerous: true,
  };
  return [
    [...playEntries(track), ...(canDownload ? [download] : []), ...(artist ? [toArtist] : [])],
    [
      {
        icon: eyeOffIcon,
        text: t('Diesen Titel nicht mehr vorschlagen'),
        run: () => hide({ track: textOfTrack(track) }),
      },
      ...(artist ? [hideArtist] : []),
    ],
  ];
}

const artistEntries = ({ name, id, picture }: FeedArtist): Entry[][] => [
  [{ icon: artistIcon, text: t('Künstler öffnen'), run: () => page.openArtistPage(name, id, picture) }],
  [{ icon: eyeOffIcon, text: t('Nicht interessiert'), run: () => hide({ artist: name }), isDangerous: true }],
];

const menu = create(html`<div class="main-only menu no-i18n" id="feedMenu"></div>`);
let entries: Entry[] = [];

const markupOf = ({ icon, text, isDangerous }: Entry, index: number) =>
  html`<button type="button" class="menu-item ${isDangerous && 'danger'}" data-click="run ${index}">${icon}<span>${text}</span></button>`;

export function openFeedMenu(item: FeedItem, x: number, y: number): void {
  if (item.kind === 'album') return;
  const groups = item.kind === 'track' ? trackEntries(item.track) : artistEntries(item.artist);
  entries = groups.flat();
  const lines = groups.map((group) => group.map((entry) => markupOf(entry, entries.indexOf(entry))));
  redraw(
    menu,
    html`${lines.map((line, index) => html`${index > 0 && html`<div class="menu-line"></div>`}${line}`)}`,
  );
  openMenu(menu, x, y);
}

export function startFeedMenu(): void {
  document.body.append(menu);
  handleActions(menu, { run: ({ index }) => void entries[index]?.run() });
}
