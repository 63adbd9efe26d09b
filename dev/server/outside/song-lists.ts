/** Reads lists of songs as other services and their users write them: links, plain lines, tables, Spotify's exports. */

export interface ListedSong {
  artist: string;
  title: string;
  /** Its id at the service, where the list has only that. */
  id?: string;
}

export interface SongList {
  name: string;
  songs: ListedSong[];
}

const SONG_LINK = /(?:track[/:]|[?&]v=|youtu\.be\/)([\w-]+)/;

function readLine(line: string): ListedSong | undefined {
  const text = line.trim();
  const id = SONG_LINK.exec(text)?.[1];
  if (id) return { artist: '', title: '', id };
  const [artist = '', ...title] = text.split(/ [-–] /);
  return title.length > 0
    ? { artist, title: title.join(' - ') }
    : text
      ? { artist: '', title: text }
      : undefined;
}

export const readLines = (text: string): ListedSong[] =>
  text.split(/\r?\n/).flatMap((line) => readLine(line) ?? []);

/** The cells of a table's line; quoted ones may hold the separator. */
function readCells(line: string, separator: string): string[] {
  const cells = [''];
  let quoted = false;
  for (const character of line) {
    if (character === '"') quoted = !quoted;
    else if (character === separator && !quoted) cells.push('');
    else cells.push(cells.pop() + character);
  }
  return cells;
}

/** A table needs a head that names its columns; undefined without one. */
function readTable(text: string): ListedSong[] | undefined {
  const [head = '', ...lines] = text.split(/\r?\n/);
  const separator = ['\t', ';', ','].find((candidate) => head.includes(candidate));
  if (!separator) return undefined;
  const names = readCells(head, separator);
  const column = (pattern: RegExp) => names.findIndex((name) => pattern.test(name.trim()));
  const [artist, title] = [
    column(/^(artist|interpret|künstler)/i),
    column(/^(track name|title|titel|song|name)/i),
  ];
  if (title < 0) return undefined;
  return lines.filter(Boolean).map((line) => {
    const cells = readCells(line, separator);
    return { artist: cells[artist] ?? '', title: cells[title] ?? '' };
  });
}

interface ExportedTrack {
  artist?: string;
  track?: string;
  artistName?: string;
  trackName?: string;
}

const readTrack = ({ artist, track, artistName, trackName }: ExportedTrack): ListedSong => ({
  artist: artistName ?? artist ?? '',
  title: trackName ?? track ?? '',
});

/** "YourLibrary.json" has the liked songs, "Playlist1.json" several playlists. */
function readExport(text: string): SongList[] {
  const { tracks = [], playlists = [] } = JSON.parse(text) as {
    tracks?: ExportedTrack[];
    playlists?: { name: string; items: { track: ExportedTrack | null }[] }[];
  };
  if (tracks.length > 0) return [{ name: 'Lieblingssongs (Spotify)', songs: tracks.map(readTrack) }];
  return playlists.map(({ name, items }) => ({
    name,
    songs: items.flatMap(({ track }) => (track ? [readTrack(track)] : [])),
  }));
}

/** Empty when nothing in the file can be read. */
export function readFile(filename: string, content: string): SongList[] {
  try {
    if (/\.json$/i.test(filename)) return readExport(content);
  } catch {
    return [];
  }
  const songs = readTable(content) ?? readLines(content);
  // What isn't text has characters that no list holds.
  return content.includes('\0') ? [] : [{ name: filename.replace(/\.\w+$/, ''), songs }];
}
