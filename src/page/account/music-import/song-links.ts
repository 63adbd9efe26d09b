/** Knows the links of the services from which music is taken over, in what people type, paste and drop. */

const PLAYER = 'https://open.spotify.com';

/** Something that the server can make songs of. */
const RECOGNISABLE =
  /spotify\.com\/|spotify:track:|music\.apple\.com\/|deezer\.com\/|(?:deezer|dzr)\.page\.link\/|youtube\.com\/|youtu\.be\/| - /i;

/** What is taken wherever in the window it is dropped. */
const DROPPED_LINK =
  /open\.spotify\.com\/|spotify:(?:track|playlist|album):|music\.apple\.com\/|deezer\.com\/|(?:deezer|dzr)\.page\.link\/|(?:youtube\.com|youtu\.be)\/\S*list=|music\.youtube\.com\//i;

const SPOTIFY_SONG = /open\.spotify\.com\/(?:intl-[a-z]+\/)?track\/|spotify:track:/g;

const SPOTIFY_URI = /^spotify:(track|playlist|album):([a-z\d]+)$/i;

export const isRecognisable = (text: string) => RECOGNISABLE.test(text);

export const countLines = (text: string) => text.match(/\S.*/g)?.length ?? 0;

export const countSpotifySongs = (text: string) => text.match(SPOTIFY_SONG)?.length ?? 0;

export const spotifyPlaylistLink = (id: string) => `${PLAYER}/playlist/${encodeURIComponent(id)}`;

/** The only link in a text that is a link rather than a list. */
export function onlyLink(text: string): string | undefined {
  const [link, ...others] = text.match(/https?:\/\/\S+/g) ?? [];
  return others.length === 0 && countLines(text) <= 2 ? link : undefined;
}

/** The dropped links, with what Spotify's program says of its songs as links too; undefined for any other text. */
export function readDroppedLinks(text: string): string | undefined {
  if (text.startsWith('#') || !DROPPED_LINK.test(text)) return undefined;
  return text
    .split(/\r?\n/)
    .map((line) => line.trim().replace(SPOTIFY_URI, `${PLAYER}/$1/$2`))
    .filter(Boolean)
    .join('\n');
}
