/** What the server's import is asked, and what it answers. */
import type { TrackName } from '../../../shared/records';
import { type Reply, serverModule } from '../../core/request';

export const ask = serverModule('kavoron_import');

/** A list's name and text; the text is written as JSON already. */
export interface ListFile {
  filename: string;
  content: Blob;
}

export type ImportSource =
  | { source: 'link'; url: string }
  /** `name` is what the playlist is called unless the user changes it. */
  | { source: 'text'; text: string; name: string }
  /** `pick` chooses one of several playlists in the file. */
  | ({ source: 'file'; pick?: number } & ListFile)
  | { source: 'spotify_liked' }
  | { source: 'spotify_playlist'; id: string };

export interface FoundPlaylist {
  /** Its number in the file. */
  i: number;
  name: string;
  count: number;
}

/** What was found. While songs are still being recognised only `pending`, `done` and `total` are there. */
export interface ImportPreview {
  pending: string;
  done: number;
  total: number;
  /** The file holds several playlists, of which the user takes one. */
  choose: readonly FoundPlaylist[];
  /** By which the import is started. */
  code: string;
  name: string;
  sample: readonly string[];
  /** There are more songs than the server takes at once. */
  capped: boolean;
}

export interface ImportResult {
  likes: boolean;
  name: string;
  total: number;
  added: number;
  names: readonly TrackName[];
}

/** Takes a moment of the page's time. */
const PIECE = 2 ** 18;

/** Read and written piece by piece, so that a large file never holds up the page. */
export async function readListFile(file: File): Promise<ListFile> {
  const decoder = new TextDecoder();
  const parts: BlobPart[] = ['"'];
  const write = (text: string) => parts.push(new Blob([JSON.stringify(text).slice(1, -1)]));
  for (let start = 0; start < file.size; start += PIECE) {
    const bytes = await file.slice(start, start + PIECE).arrayBuffer();
    write(decoder.decode(bytes, { stream: true }));
  }
  write(decoder.decode());
  return { filename: file.name, content: new Blob([...parts, '"']) };
}

export function askForPreview(source: ImportSource): Promise<Reply<ImportPreview>> {
  const path = '/api/import/preview';
  if (source.source !== 'file') return ask(path, { json: source });
  const { content, ...fields } = source;
  const bytes = new Blob([JSON.stringify(fields).slice(0, -1), ',"content":', content, '}']);
  return ask(path, { bytes, headers: { 'Content-Type': 'application/json' } });
}
