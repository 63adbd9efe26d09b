/** Looks up a song's 30-second preview, and remembers the answers for a while. */
import { messageOf } from '../../shared/message-of';
import { isFresh } from '../../shared/preview-address';
import type { SongPreview } from '../../shared/records';

const REMEMBERED = 300;
const LASTS = 8 * 60 * 1000;
const PATIENCE = 10_000;

export interface PreviewQuestion {
  id?: string;
  artist?: string;
  title?: string;
}
type Fetch = (address: string, options: RequestInit) => Promise<Response>;
type Found = Extract<SongPreview, { at: number }>;

/** What a title carries beside its name, such as "(Radio Edit)", only keeps the search from finding it. */
const clean = (text: string) =>
  text
    .replace(/[([].*?[)\]]/g, '')
    .replaceAll('"', '')
    .trim();

const previewOf = (track: unknown): string | undefined =>
  track instanceof Object && 'preview' in track && typeof track.preview === 'string'
    ? track.preview || undefined
    : undefined;

export function createPreviewLookup(base: string, fetch: Fetch) {
  /** The oldest first. */
  const previewCache = new Map<string, Found>();

  async function ask(path: string): Promise<unknown> {
    const headers = { Accept: 'application/json' };
    const response = await fetch(base + path, { headers, signal: AbortSignal.timeout(PATIENCE) });
    if (response.ok) return response.json();
    await response.body?.cancel();
    return undefined;
  }

  async function search(query: string): Promise<string | undefined> {
    const reply = await ask(`/search?limit=3&q=${encodeURIComponent(query)}`);
    const tracks = reply instanceof Object && 'data' in reply && Array.isArray(reply.data) ? reply.data : [];
    return tracks.map(previewOf).find((address) => address !== undefined);
  }

  async function find(id: string, artist: string, title: string): Promise<string | undefined> {
    const known = /^\d+$/.test(id) ? previewOf(await ask(`/track/${id}`)) : undefined;
    if (known || !(artist || title)) return known;
    const [by, name] = [clean(artist), clean(title)];
    const exact = artist && title ? await search(`artist:"${by}" track:"${name}"`) : undefined;
    return exact ?? search(`${by} ${name}`.trim());
  }

  return async function lookupSongPreview(song: PreviewQuestion = {}): Promise<SongPreview> {
    const [id, artist, title] = [song.id, song.artist, song.title].map((value) => String(value ?? ''));
    const key = JSON.stringify([id, artist, title]);
    const known = previewCache.get(key);
    if (known && Date.now() - known.at < LASTS && (!known.ok || isFresh(known.url))) return known;
    try {
      const url = await find(id ?? '', artist ?? '', title ?? '');
      const found: Found = url ? { ok: true, url, at: Date.now() } : { ok: false, at: Date.now() };
      previewCache.set(key, found);
      const [oldest] = previewCache.keys();
      if (previewCache.size > REMEMBERED && oldest !== undefined) previewCache.delete(oldest);
      return found;
    } catch (failure) {
      return { ok: false, error: messageOf(failure) };
    }
  };
}
