/** A streamer's list of wishes: it fills by the clock from the chats that are connected, and songs take their time. */
import type { SongRequest, SongRequestSettings } from '../../../src/page/live/song-requests/request-records';
import { assign } from '../../../src/shared/assign';
import type { Account, Track } from '../accounts';
import type { Song } from '../music/catalogue';
import { connections } from '../outside/sign-in';
import { shortName } from '../people/achievements';
import { findSongs } from '../sound';
import { keep } from '../world';

interface Wish extends SongRequest {
  /** Unix milliseconds. */
  madeAt: number;
  song?: Song;
  mode: 'next' | 'end';
}

export interface WishList {
  /** The oldest first. */
  open: Wish[];
  /** The newest first. */
  history: Wish[];
  settings: SongRequestSettings;
  /** Whether the chats' bot still hears them. */
  listening: { kick: boolean; twitch: boolean };
  /** The secret in the overlay's address. */
  overlay: string;
  /** When the last wish came from a chat, in Unix milliseconds. */
  heardUntil: number;
  lastId: number;
}

/** In milliseconds: from one wish to the next, until a song is found, and until it is prepared. */
const PACE = 45_000;
const SEARCH_TIME = 1500;
const PREPARE_TIME = 4000;
const LONGEST_HISTORY = 30;

/** What viewers write; nothing is found for the last one. */
const wishes = [
  ['nachteule_92', 'Tilda Quarzberg Treppenhauslicht'],
  ['JunaHoertZu', 'kitchen at four'],
  ['ben_auf_reisen', 'Onkel Kupferdraht Hinterhoftanz'],
  ['mond.kaefer', 'neon umbrella'],
  ['Tante_Erna', 'das lied aus der werbung mit dem hund'],
] as const;

/** For the account whose names try everything. */
const hostileViewers = ['<img src=x onerror=alert(1)>', 'שלום עולם', '"onclick="alert(1)', 'W'.repeat(90)];

const startingSettings: SongRequestSettings = {
  open: true,
  kick_on: true,
  who: 'all',
  twitch_on: true,
  who_twitch: 'all',
  points: false,
  points_title: 'Songwunsch',
  points_cost: 500,
  points_prompt: '',
  points_only: false,
  points_bypass: false,
  points_refund: true,
  max_per_user: 2,
  cooldown_s: 60,
  max_minutes: 8,
  max_open: 30,
  prefix: '!',
  allow_links: true,
  replies: true,
  announce: true,
  announce_where: 'origin',
  reply_as: 'bot',
  delete_rejected: true,
  blocklist: [],
};

const lists = keep(
  (_: Account): WishList => ({
    open: [],
    history: [],
    settings: { ...startingSettings },
    listening: { kick: true, twitch: true },
    overlay: 'k7f2m9',
    heardUntil: Date.now() - PACE * 2,
    lastId: 0,
  }),
);

const seconds = (milliseconds: number) => Math.floor(milliseconds / 1000);

export function wish(
  list: WishList,
  platform: SongRequest['platform'],
  viewer: string,
  query: string,
  madeAt = Date.now(),
): void {
  list.lastId++;
  const created = seconds(madeAt);
  list.open.push({
    id: list.lastId,
    status: 'searching',
    platform,
    viewer,
    query,
    mode: 'end',
    madeAt,
    created,
    updated: created,
  });
}

function hearChats(account: Account, list: WishList): void {
  const chats = (['kick', 'twitch'] as const).filter(
    (chat) => connections(account).has(chat) && list.settings[`${chat}_on`] && list.listening[chat],
  );
  const isWild = shortName(account) === 'wild';
  for (; list.heardUntil + PACE <= Date.now(); list.heardUntil += PACE) {
    const turn = list.lastId;
    const chat = chats[turn % chats.length];
    if (!chat || !list.settings.open || list.open.length >= list.settings.max_open) continue;
    const [viewer, query] = wishes[turn % wishes.length] ?? wishes[0];
    const name = isWild ? hostileViewers[turn % hostileViewers.length] : viewer;
    wish(list, chat, name ?? viewer, query, list.heardUntil + PACE);
  }
}

const isSong = (track: Track, song: Song) => track.song === song.id;

/** Has the song in the account's library, where the player finds it. */
function prepare(account: Account, request: Wish, song: Song): void {
  const { library } = account.music;
  const own = [...library.values()].find((track) => isSong(track, song));
  request.from_library = Boolean(own);
  const track: Track = own ?? {
    name: `${song.artist} - ${song.title}.mp3`,
    modified: seconds(Date.now()),
    size_mb: null,
    duration_s: seconds(song.durationMs),
    song: song.id,
  };
  if (!own) library.set(track.name, track);
  request.filename = track.name;
}

function goOn(account: Account, request: Wish): void {
  const age = Date.now() - request.madeAt;
  if (request.status === 'searching' && age >= SEARCH_TIME) {
    const [song] = findSongs(request.query ?? '');
    if (!song) {
      assign(request, { status: 'failed', error: 'Nicht gefunden' });
      return;
    }
    const { artist, title, durationMs } = song;
    assign(request, { song, artist, title, duration: seconds(durationMs), status: 'loading' });
  }
  if (!request.song || request.filename || age < SEARCH_TIME + PREPARE_TIME) return;
  prepare(account, request, request.song);
  if (request.status === 'loading') request.status = 'ready';
}

/** The list as it has become by now. */
export function wishList(account: Account): WishList {
  const list = lists(account);
  hearChats(account, list);
  for (const request of list.open) goOn(account, request);
  return list;
}

/** Moves a wish into the history. */
export function finish(list: WishList, request: Wish, status: SongRequest['status']): void {
  list.open = list.open.filter((other) => other !== request);
  assign(request, { status, updated: seconds(Date.now()) });
  list.history = [request, ...list.history].slice(0, LONGEST_HISTORY);
}

/** Begins the search anew. */
export function retry(request: Wish): void {
  assign(request, { status: 'searching', madeAt: Date.now() });
  delete request.error;
}

/** What the client gets to know. */
export function shownWish({ song: _, madeAt: _madeAt, mode: _mode, ...request }: Wish): SongRequest {
  return request;
}
