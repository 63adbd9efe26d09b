/** Finds out artist and song from the title that somebody gave a video. */

const GROUP = /[([{][^)\]}]*[)\]}]/g;
/** What a group in brackets says of the video, not of the song. */
const NOISE =
  /official|offiziell|music ?video|musikvideo|lyric|songtext|visuali[sz]er|videoclip|premiere|remaster|explicit|prod|\d{4}|\b(?:video|audio|hd|hq|4k|clip)\b/i;
const END = /\s*[|｜]\s*(?:official|offiziell|music|musik|video|lyric|audio).*$/is;
const ARTIST_AND_SONG = /^(.+?)\s[-–—]\s(.*)$/s;
const GUESTS = /\s(?:feat|ft)\.?\s.*$/is;

interface CleanTitle {
  /** Empty when neither the title nor the hint tells. */
  artist: string;
  title: string;
}

/** `artist` is what the server takes for the artist; it counts more than the title. */
export function cleanTitle(raw: string, artist = ''): CleanTitle {
  const text = raw
    .replace(GROUP, (group) => (NOISE.test(group) ? ' ' : group))
    .replace(END, '')
    .replace(/\s{2,}/g, ' ')
    .trim();
  const [, first = '', rest = text] = ARTIST_AND_SONG.exec(text) ?? [];
  return { artist: artist || first.trim(), title: rest.replace(GUESTS, '').trim() || text };
}
