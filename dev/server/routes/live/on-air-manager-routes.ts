/** Who an account is as a DJ, and whether the server has room for its broadcast. */
import type { DjProfile } from '../../../../src/page/live/on-air-manager/manager-state';
import type { Account } from '../../accounts';
import { djOf, followersOf } from '../../live/djs';
import { programBroadcast } from '../../live/ingest';
import { obs } from '../../live/obs';
import { personaOf } from '../../people/persona';
import { routes } from '../../routing';
import { keep, type World } from '../../world';

/** An admin looks at new websites after this time. */
const REVIEW_TIME = 60_000;

/**
 * The state of the review isn't stored. reviewOf works it out from websiteSince whenever the
 * profile is sent.
 */
interface Dj extends Pick<DjProfile, 'dj_name' | 'bio' | 'website'> {
  /** Since when the website is known, in Unix milliseconds. */
  websiteSince: number;
}

const djs = keep(
  (_: Account): Dj => ({
    dj_name: '',
    bio: '',
    website: '',
    websiteSince: 0,
  }),
);

/**
 * No website gives null, the first 60 seconds give 'pending', and then the form of the text
 * decides; nothing is fetched. At least one dot is needed, so 'meinseite' is rejected, as is a
 * host with a port.
 */
function reviewOf({ website, websiteSince }: Dj): Pick<DjProfile, 'website_status' | 'website_note'> {
  if (!website) return { website_status: null, website_note: null };
  if (Date.now() - websiteSince < REVIEW_TIME) return { website_status: 'pending', website_note: null };
  return /^(https?:\/\/)?[\w-]+(\.[\w-]+)+(\/\S*)?$/i.test(website)
    ? { website_status: 'approved', website_note: null }
    : { website_status: 'rejected', website_note: 'Diese Adresse führt nirgendwohin.' };
}

/**
 * OBS is asked first, so it wins if both kinds of broadcast are there. Null means not live.
 */
function liveOf(account: Account): { obs: boolean } | null {
  if (obs(account).stream) return { obs: true };
  return programBroadcast(account) ? { obs: false } : null;
}

function meOf(world: World, account: Account) {
  const dj = djs(account);
  const { dj_name, bio, website } = dj;
  // An account needn't have a DJ yet; it then has 0 followers.
  const known = djOf(world, account.id);
  return {
    id: account.id,
    user_name: account.name,
    avatar: personaOf(account).avatar,
    followers: known ? followersOf(world, known) : 0,
    encoder: true,
    slots_free: 8,
    live: liveOf(account),
    profile: { dj_name, bio, website, blocked: false, ...reviewOf(dj) },
  };
}

export const onAirManagerRoutes = routes({
  'GET /api/onair/me': ({ world, account }) => meOf(world, account),

  'POST /api/onair/me': ({ world, account, body }) => {
    // The title of an OBS broadcast comes alone.
    if (!('dj_name' in body.record)) return meOf(world, account);
    // This is the kept object itself, so changing its fields below is all the saving there is.
    const dj = djs(account);
    // Remembered before the loop overwrites it, for the comparison afterwards.
    const { website } = dj;
    for (const field of ['dj_name', 'bio', 'website'] as const) dj[field] = body.text(field).trim();
    // Only a changed website starts the review anew. Saving a new bio with the same address leaves
    // an approved website approved.
    if (dj.website !== website) dj.websiteSince = Date.now();
    return meOf(world, account);
  },
});
