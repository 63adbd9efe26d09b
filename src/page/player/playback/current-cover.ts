/** Finds the covers of tracks, and shows that of the current one on the player bars. */
import type { TrackName } from '../../../shared/records';
import { friendsCover, smallerCover } from '../../core/addresses';
import { API, provide, state } from '../../core/page';
import { authToken } from '../../core/session';
import { COVER_SIZE, hasPicture } from '../../ui/lists/covers';
import { askAgainLater } from '../../ui/lists/failed-pictures';
import { byId } from '../../ui/markup/elements';
import { setBackground } from '../../ui/markup/markup';
import { servedSource } from './sources';

declare module '../../core/page' {
  interface PageState {
    /** The track whose cover the player bars show; null has it drawn anew. */
    npArtTrack: TrackName | null;
  }
}
provide(state, { npArtTrack: null });

/** Addresses hold the sign-in token, and are worth nothing once that has changed. */
let token = authToken();

/** The address of a track's cover; null when there is none. */
export async function ensureQueueArt(name: TrackName): Promise<string | null> {
  const other = servedSource()?.now?.();
  if (other?.current === name) return other.art || null;
  if (token !== authToken()) {
    token = authToken();
    state.queueArtCache.clear();
  }
  const known = state.queueArtCache.get(name) ?? friendsCover(name);
  if (known) {
    state.queueArtCache.set(name, known);
    return known;
  }
  try {
    const { ok, art } = await API.getAlbumArt(name);
    if (!ok || !art) return null;
    state.queueArtCache.set(name, art);
    return art;
  } catch {
    return null;
  }
}

/** How long the former cover may stay while the next one loads; a change without a gap looks calmer. */
const PATIENCE = 250;

/** Has `show` put a cover in place of the former one, as long as it is the one that is wanted. */
export async function changePicture(
  address: string | null | Promise<string | null>,
  isWanted: () => boolean,
  show: (address: string | null) => void,
): Promise<void> {
  const change = (art: string | null) => {
    if (isWanted()) show(art);
  };
  const clearing = setTimeout(change, PATIENCE, null);
  const art = await address;
  const found = art && (await hasPicture(art));
  clearTimeout(clearing);
  change(found ? art : null);
  if (art && !found) showLater(art, isWanted, change);
}

/**
 * The same for a track's cover. `size` is the edge length to ask for; with null the picture comes whole, and such pictures
 * soon fill the memory.
 */
export async function changeCover(
  name: TrackName,
  isWanted: () => boolean,
  show: (address: string | null) => void,
  { size = COVER_SIZE }: { size?: number | null } = {},
): Promise<void> {
  const find = async () => {
    const whole = name ? await ensureQueueArt(name) : null;
    return whole && size ? smallerCover(whole, size) : whole;
  };
  await changePicture(find(), isWanted, show);
}

function showLater(art: string, isWanted: () => boolean, show: (address: string) => void): void {
  askAgainLater(isWanted, async () => {
    if (!isWanted()) return;
    if (await hasPicture(art)) show(art);
    else showLater(art, isWanted, show);
  });
}

export async function updateNpArtIfNeeded(name: TrackName): Promise<void> {
  if (state.npArtTrack === name) return;
  state.npArtTrack = name;
  await changeCover(
    name,
    () => state.npArtTrack === name,
    (art) => {
      for (const id of ['npArt', 'dtbArt']) setBackground(byId(id), art);
    },
  );
}
